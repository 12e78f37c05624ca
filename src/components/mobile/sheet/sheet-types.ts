/** Why a sheet closed; `select` also stands for a sheet dismissed by its owner. */
export type SheetCloseReason = 'back' | 'cancel' | 'escape' | 'mask' | 'select';

export type ActionSheetGroup =
  'business' | 'danger' | 'history' | 'outside' | 'personal' | 'related';

export interface ActionSheetItem {
  /** Red; without it what belongs to the group `danger` is. */
  danger?: boolean;
  disabled?: boolean;
  group?: ActionSheetGroup;
  /** Shown under the label, and the reason given when a disabled action is tapped. */
  hint?: string;
  key: string;
  label: string;
}

/** One row of a confirmation. */
export interface ConfirmFact {
  label: string;
  value: string;
}
