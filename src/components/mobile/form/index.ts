export { fieldRule } from './field-rule';
export type * from './form-types';
export { default as MobileFormField } from './MobileFormField.vue';
export { default as MobileFormFields } from './MobileFormFields.vue';
export { default as MobileFormSection } from './MobileFormSection.vue';
export { default as MobileFormShell } from './MobileFormShell.vue';
export { default as MobileFormText } from './MobileFormText.vue';
export { useMobileForm } from './use-mobile-form';
