export { default as CustomerChooser } from './CustomerChooser.vue';
export * from './subrecord-filters';
export { default as SubrecordsPage } from './SubrecordsPage.vue';
export { useSubrecordList, type SubrecordList } from './use-subrecord-list';
export { useSubrecordSurface } from './use-subrecord-surface';
