import { computed } from 'vue';
import type { Ref } from 'vue';

import type { FormField } from './desktop/form-fields';

/** What stands in the fields of a form, and how it gets there, on either face */
export function useFieldValues<F extends object>(
  form: Ref<F>,
  /** `set`: puts a value where others hang on it. */
  options: { set?: (key: string, value: string) => unknown } = {},
) {
  return {
    choose,
    put,
    /** Texts, but for those of ticks and lists, which know what they hold */
    values: computed(() => form.value as Readonly<Record<string, string>>),
  };

  function put(key: string, value: unknown): void {
    if (options.set) options.set(key, String(value ?? ''));
    else Object.assign(form.value, { [key]: value ?? '' });
  }

  function choose({ key, onChosen }: FormField<F>, value: unknown): void {
    if (onChosen) onChosen(String(value ?? ''));
    else put(key, value);
  }
}
