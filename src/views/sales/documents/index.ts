export { default as ContractOfficeDrawers } from './tools/ContractOfficeDrawers.vue';
export { default as ContractScanComplianceModal } from './scans/ContractScanComplianceModal.vue';
export { default as CrmOfficePreviewModal } from './contract/CrmOfficePreviewModal.vue';
export { default as DocumentPreviewDialog } from './DocumentPreviewDialog.vue';
export { useDocumentPreview } from './use-document-preview';
export { default as OpportunityOfficeWorkspace } from './opportunity/OpportunityOfficeWorkspace.vue';
