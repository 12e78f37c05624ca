export {
  actionConfirmFacts,
  DELETE_RETENTION_TEXT,
  describeActionFailure,
  isOffline,
  NOT_RECOVERABLE_TEXT,
  summarizeNames,
} from './action-feedback';
export type * from './command-types';
export { default as SheetAlert } from './SheetAlert.vue';
export { useSheetLeave } from './sheet-leave';
export { useAskedAction } from './use-asked-action';
export { useSheetCommand } from './use-sheet-command';
