export { default as MobileChipBar, type MobileChipItem } from './MobileChipBar.vue';
export { default as MobileHeaderTabs } from './MobileHeaderTabs.vue';
