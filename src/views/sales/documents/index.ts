export { default as DocumentPreviewDialog } from './DocumentPreviewDialog.vue';
export { useDocumentPreview, type DocumentPreviewState } from './use-document-preview';
export { default as OpportunityOfficeWorkspace } from './opportunity/OpportunityOfficeWorkspace.vue';
