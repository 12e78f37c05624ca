export { default as MobileChoice } from './MobileChoice.vue';
export { default as MobileFilterChoice } from './MobileFilterChoice.vue';
export { default as MobileFilterSection } from './MobileFilterSection.vue';
export { default as MobileFilterSheet } from './MobileFilterSheet.vue';
export { default as MobileKinds } from './MobileKinds.vue';
export { default as MobileOptionChips } from './MobileOptionChips.vue';
export { default as MobileSearchBar } from './MobileSearchBar.vue';
export { default as MobileSegments } from './MobileSegments.vue';
