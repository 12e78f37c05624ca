/**
 * `label` is shown on the chip, `value` is what it emits.
 */
export interface ChipOption {
  disabled?: boolean;
  label: string;
  value: string;
}
