export { useDelayedBusy } from './delayed-busy';
export { default as MobileEmptyState } from './MobileEmptyState.vue';
export { default as MobileSkeleton } from './MobileSkeleton.vue';
