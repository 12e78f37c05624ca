export { laterPanels } from './later-panels';
export { default as ListWithPanels } from './ListWithPanels.vue';
export { default as ReadonlyCards } from './ReadonlyCards.vue';
export { default as RecordCards } from './RecordCards.vue';
export { default as RecordListPage } from './RecordListPage.vue';
export { default as RecordPanels } from './RecordPanels.vue';
export {
  conditionChips,
  customerCondition,
  type ListCondition,
  recordCondition,
} from './list-conditions';
export { useCardFocus } from './use-card-focus';
export { useCreateRight } from './use-create-right';
export { useEntryNotice } from './use-entry-notice';
export { useListPanels } from './use-list-panels';
export { isRecordId, useRecordLinks } from './use-record-links';
export { useRecordList } from './use-record-list';
export { useRecordPanels, type WorkPanel } from './use-record-panels';
