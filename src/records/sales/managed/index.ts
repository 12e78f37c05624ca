export { default as ChosenCustomer } from './ChosenCustomer.vue';
export { default as CustomerChooser } from './CustomerChooser.vue';
export * from './managed-filters';
export { RefusedHere, useManagedWork } from './managed-work';
export { default as ManagedRecordsPage } from './ManagedRecordsPage.vue';
export { useManagedAction } from './use-managed-action';
export { useManagedDrawer, type ManagedDrawer } from './use-managed-drawer';
export { useManagedList, type ManagedList } from './use-managed-list';
export { chooseCandidate, useManagedSurface } from './use-managed-surface';
