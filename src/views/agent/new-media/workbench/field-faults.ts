import { computed, ref, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import type { FormField } from '@/records/desktop/form-fields';
import { sameContent } from '@/shared/same-content';

import { missingText, STAR } from '@/shared/field-labels';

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

/** The fields of a form, marked where they were refused or, once its button was pressed, left empty */
export function useMarkedFields<F extends object>(
  fields: () => readonly FormField<F>[],
  dialog: {
    form: () => F;
    open: Readonly<Ref<boolean>>;
    saving: { busy: Readonly<Ref<boolean>>; faults: Readonly<Ref<FieldFaults>> };
  },
) {
  const { form, open, saving } = dialog;
  const judged = useFieldFaults(saving.faults, form);
  const { missing, press } = useMissingFields(form, { busy: saving.busy, open });
  return { marked: computed(() => fields().map((field) => missing(judged(field)))), press };
}

/** Marks what has to be filled in and is empty, once somebody has pressed the button. */
function useMissingFields<F extends object>(
  form: () => F,
  { busy, open }: { busy: Readonly<Ref<boolean>>; open: Readonly<Ref<boolean>> },
) {
  const pressed = ref(false);
  watch(open, () => {
    pressed.value = false;
  });

  return {
    missing(field: FormField<F>): FormField<F> {
      const { error, key, label, options, required } = field;
      const value: unknown = form()[key];
      const empty = Array.isArray(value) ? value.length === 0 : !String(value ?? '').trim();
      const wanted = required || STAR.test(label);
      return error || busy.value || !pressed.value || !wanted || !empty
        ? field
        : { ...field, error: missingText(label, options !== undefined) };
    },
    press: () => {
      pressed.value = true;
    },
  };
}
