export { laterPanels } from './later-panels';
export { default as RecordListPage } from './RecordListPage.vue';
export { default as RecordPanels } from './RecordPanels.vue';
export { useCardFocus } from './use-card-focus';
export { useCreateRight } from './use-create-right';
export { useEntryNotice } from './use-entry-notice';
export { useRecordLinks } from './use-record-links';
export { useRecordList, type RecordList } from './use-record-list';
export { useRecordPanels, type RecordPanelStack } from './use-record-panels';
