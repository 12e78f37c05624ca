import type { SelectOption } from '@/components/desktop/select/option';
import type { Fact } from '@/components/state/fact';

/** A field of a record's form, and what stands in its place while the record is only read. */
export interface FormField<F> {
  /** At the end of the label's line, such as a button that fills the field */
  action?: {
    label: string;
    /** Tells it from others of the same label. */
    name?: string;
    onClick: () => unknown;
  };
  /** What was chosen can be taken back. */
  clearable?: boolean;
  disabled?: boolean;
  /** What is wrong with the input */
  error?: string;
  /** Typing begins here, not in the first field. */
  first?: boolean;
  /** Given once and for all with the new record */
  fixed?: boolean;
  hint?: string;
  key: Extract<keyof F, string>;
  label: string;
  /** Its options are still on their way; greyed meanwhile, it would lose the focus. */
  loading?: boolean;
  /** Of a text; of a number its largest value */
  max?: number;
  /** Of a number, 1 unless given */
  min?: number;
  /** Puts what was chosen into the form, where other fields hang on it. */
  onChosen?: (value: string) => unknown;
  /** One of these is chosen, or several where the value is a list. */
  options?: readonly SelectOption[];
  /** Drawn by the page itself, in the slot `field` */
  own?: boolean;
  /** Stands in the empty field. */
  placeholder?: string;
  required?: boolean;
  /** Lines of a long text that are in view */
  rows?: number;
  /** Options are found by typing. */
  search?: boolean;
  /** Begins a section of this name in a long record. */
  section?: string;
  /** How the value is read; unless given, as it was typed or chosen */
  text?: string;
  /**
   * `amount`: a number that may have decimals, held as it was typed; `number`: a whole one;
   * `secret`: a password or key, which is never shown back; `tick`: yes or no
   */
  type?: 'amount' | 'date' | 'datetime' | 'lines' | 'number' | 'secret' | 'tick';
  /** Alone on its line */
  wide?: boolean;
}

export const isWide = ({ type, wide }: Pick<FormField<object>, 'type' | 'wide'>): boolean =>
  wide ?? (type === 'lines' || type === 'tick');

/** The facts of a record in the sections that its fields begin */
export function factSectionsOf<F extends object>(
  fields: readonly FormField<F>[],
  form: F,
  firstTitle: string,
): { facts: Fact[]; title: string }[] {
  const starts = fields.flatMap(({ section }, nth) => (nth === 0 || section ? [nth] : []));
  return starts.map((start, nth) => ({
    facts: factsOf(fields.slice(start, starts[nth + 1]), form),
    title: fields[start]?.section ?? firstTitle,
  }));
}

export function factsOf<F extends object>(fields: readonly FormField<F>[], form: F): Fact[] {
  return fields.map((field) => ({
    label: field.label,
    value: field.text ?? textIn(field, form[field.key]),
    wide: isWide(field),
  }));
}

function textIn<F>({ options, type }: FormField<F>, value: unknown): string {
  const text = value === undefined || value === null ? '' : String(value);
  if (type === 'datetime') return text.replace('T', ' ');
  if (type === 'tick') return value ? '是' : '否';
  return options?.find((option) => option.value === value)?.label ?? text;
}
