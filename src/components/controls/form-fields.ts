import { computed, inject, onScopeDispose, provide, ref } from 'vue';
import type { InjectionKey } from 'vue';

/** What a form asks of a field; the fault is looked for at the time of the check. */
export interface FieldRule {
  fault: () => string;
  required: boolean;
}

interface Form {
  name?: string;
  rules?: Readonly<Record<string, FieldRule>>;
}

const FORM: InjectionKey<{ fields: Map<string, () => string>; form: Form }> = Symbol('form');
const FIELD: InjectionKey<() => void> = Symbol('field');

/** The id of the control of a field. */
export function fieldElementId(field: string, formName?: string): string {
  return `${formName || 'form_item'}_${field.replaceAll('.', '_')}`;
}

/** Called by a form; the answer checks the fields that are shown and rejects with the faulty ones. */
export function provideForm(form: Form): () => Promise<void> {
  const fields = new Map<string, () => string>();
  provide(FORM, { fields, form });
  return async () => {
    const errorFields = [...fields].flatMap(([name, check]) => {
      const fault = check();
      return fault ? [{ errors: [fault], name }] : [];
    });
    if (errorFields.length > 0) throw Object.assign(new Error('Not valid'), { errorFields });
  };
}

/** Called by a field, which tells its fault once something was entered or the form was checked. */
export function useFormField(name: string | undefined) {
  const { fields, form } = inject(FORM, undefined) ?? {};
  /** Each looks anew: a fault may come and go with the time. */
  const checks = ref(0);
  const rule = computed(() => (name === undefined ? undefined : form?.rules?.[name]));
  const fault = computed(() => (checks.value > 0 && rule.value?.fault()) || '');

  provide(FIELD, judge);
  if (name !== undefined) {
    fields?.set(name, () => {
      judge();
      return fault.value;
    });
    onScopeDispose(() => fields?.delete(name));
  }
  return {
    fault,
    id: name === undefined ? undefined : fieldElementId(name, form?.name),
    judge,
    required: computed(() => rule.value?.required ?? false),
  };

  function judge() {
    checks.value += 1;
  }
}

/** For a control that is not typed into: the answer tells its field that something was chosen. */
export function useFieldChoice(): () => void {
  return inject(FIELD, () => undefined);
}
