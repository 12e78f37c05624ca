import type { SelectOption } from '@/components/desktop/select/option';
import type { Fact } from '@/components/state/fact';

/** A field of a record's form, and what stands in its place while the record is only read. */
export interface FormField<F> {
  /** At the end of the label's line, such as a button that fills the field */
  action?: { label: string; onClick: () => unknown };
  disabled?: boolean;
  /** Given once and for all with the new record */
  fixed?: boolean;
  hint?: string;
  key: Extract<keyof F, string>;
  label: string;
  /** Of a text; of a number its largest value */
  max?: number;
  /** One of these is chosen. */
  options?: readonly SelectOption[];
  /** Drawn by the page itself, in the slot `field` */
  own?: boolean;
  required?: boolean;
  /** Lines of a long text that are in view */
  rows?: number;
  /** Options are found by typing. */
  search?: boolean;
  /** How the value is read; unless given, as it was typed or chosen */
  text?: string;
  type?: 'date' | 'datetime' | 'lines' | 'number';
  /** Alone on its line */
  wide?: boolean;
}

const isWide = ({ type, wide }: FormField<object>) => wide ?? type === 'lines';

export function factsOf<F extends object>(fields: readonly FormField<F>[], form: F): Fact[] {
  return fields.map((field) => ({
    label: field.label,
    value: field.text ?? textIn(field, form[field.key]),
    wide: isWide(field as FormField<object>),
  }));
}

function textIn<F>({ options, type }: FormField<F>, value: unknown): string {
  const text = value === undefined || value === null ? '' : String(value);
  if (type === 'datetime') return text.replace('T', ' ');
  return options?.find((option) => option.value === value)?.label ?? text;
}
