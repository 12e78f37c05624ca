export { default as DocumentPreviewDialog } from './DocumentPreviewDialog.vue';
export { useDocumentPreview, type DocumentPreviewState } from './use-document-preview';
