export { PhonePageOverList } from './phone-page';
export { providePagePanels, usePagePanels, type PagePanel } from './phone-panels';
export { default as PhoneFields } from './PhoneFields.vue';
