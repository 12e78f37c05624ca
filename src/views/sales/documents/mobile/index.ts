export { default as ContractPaperSheet } from './ContractPaperSheet.vue';
