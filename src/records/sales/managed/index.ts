export { default as ChosenCustomer } from './ChosenCustomer.vue';
export { default as CustomerChooser } from './CustomerChooser.vue';
export * from './managed-filters';
export { default as ManagedRecordsPage } from './ManagedRecordsPage.vue';
export { useManagedList, type ManagedList } from './use-managed-list';
export { chooseCandidate, useManagedSurface } from './use-managed-surface';
