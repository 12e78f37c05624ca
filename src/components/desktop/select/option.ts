export type SelectValue = number | string;

/** An entry of a `CrmSelect`. */
export interface SelectOption {
  disabled?: boolean;
  /** Named above the first of those that stand together */
  group?: string;
  label: string;
  value: SelectValue;
}

/** As a function they are looked up by the select itself: late ones have nothing else drawn again. */
export type SelectOptions = (() => readonly SelectOption[]) | readonly SelectOption[];
