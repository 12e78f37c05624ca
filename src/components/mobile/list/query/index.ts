export { listFooterState, listTotalsText, type ListFooterState } from './list-texts';
export type { ListMemory } from './list-memory';
export { createRepeatGuard, listQuerySignature } from './repeat-guard';
export { useListConditions, type ListChip, type ListConditions } from './use-list-conditions';
export {
  LIST_BATCH_SIZE,
  useListQuery,
  type ListBatchAnswer,
  type ListBatchRequest,
  type ListFailure,
  type ListItemKey,
  type ListQuery,
  type ListReload,
} from './use-list-query';
