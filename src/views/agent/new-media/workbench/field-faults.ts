import { shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import type { FormField } from '@/records/desktop/form-fields';
import { sameContent } from '@/shared/same-content';

/** What is wrong with single fields, by their keys */
export type FieldFaults = Readonly<Record<string, string>>;

/** Marks fields whose value was refused, until something else stands there. */
export function useFieldFaults<F extends object>(
  faults: Readonly<Ref<FieldFaults>>,
  form: () => F,
): (field: FormField<F>) => FormField<F> {
  const refused = shallowRef<F>();
  watch(
    faults,
    () => {
      refused.value = { ...form() };
    },
    { flush: 'sync', immediate: true },
  );
  return (field) => {
    const error = faults.value[field.key];
    const stands = sameContent(form()[field.key], refused.value?.[field.key]);
    return error && stands ? { ...field, error } : field;
  };
}
