export type SelectValue = number | string;

/** An entry of a `CrmSelect`. */
export interface SelectOption {
  disabled?: boolean;
  label: string;
  value: SelectValue;
}
