export { default as MobileDateTimeField } from './MobileDateTimeField.vue';
export { default as MobileDateRange } from './MobileDateRange.vue';
export { default as MobilePickField } from './MobilePickField.vue';
export { default as MobilePickList } from './MobilePickList.vue';
export { default as MobilePickSeveral } from './MobilePickSeveral.vue';
export { default as MobileTableScroll } from './MobileTableScroll.vue';
export { default as ObjectChoiceList } from './ObjectChoiceList.vue';
export * from './picker-types';
