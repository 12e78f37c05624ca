export { default as MobileActionSheet } from './MobileActionSheet.vue';
export { default as MobileConfirmSheet } from './MobileConfirmSheet.vue';
export { default as MobileSheet } from './MobileSheet.vue';
export type { ActionSheetItem, ConfirmFact, SheetCloseReason } from './sheet-types';
