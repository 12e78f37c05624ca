export { default as TradeApprovalBlock } from './TradeApprovalBlock.vue';
