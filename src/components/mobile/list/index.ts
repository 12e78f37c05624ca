export {
  BATCH_SELECTION_NOTE,
  batchAllSelectedText,
  batchSelectAllButton,
  useBatchSelection,
  type BatchSelection,
} from './batch-selection';
export { refreshKeepingScroll, useFocusRefresh } from './focus-refresh';
export { default as MobileListShell } from './MobileListShell.vue';
export { default as MobileLoadMoreFooter } from './MobileLoadMoreFooter.vue';
export type { BatchAction } from './use-list-batch';
export {
  useMobileList,
  type MobileListController,
  type MobileListOptions,
  type MobileListView,
} from './use-mobile-list';
