export { default as SalesApprovalPanel } from './SalesApprovalPanel.vue';
