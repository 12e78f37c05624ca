export { refreshKeepingScroll, useFocusRefresh } from './focus-refresh';
export { default as MobileListShell } from './MobileListShell.vue';
export { default as MobileLoadMoreFooter } from './MobileLoadMoreFooter.vue';
export type { BatchAction } from './use-list-batch';
export {
  useMobileList,
  type MobileListController,
  type MobileListOptions,
} from './use-mobile-list';
