/*
 * Fits a workbench form to the controller that the phone's form shell expects. Model, dirty state
 * and saving stay with the workbench; what is added here is checking, field errors and the state
 * of the button. A press runs the shell's check first and saves once that has passed. The shell
 * has to hand in its check through checkWith for this to have an effect.
 */
import { computed, ref } from 'vue';
import type { Ref } from 'vue';

import { fieldElementId, readValidationErrors, useFieldErrors } from '@/components/mobile/form';
import type { FieldCheck, MobileFormController, MobileFormPhase } from '@/components/mobile/form';
import type { FormField } from '@/records/desktop/form-fields';
import { useMobileUnsaved } from '@/shell/mobile-unsaved';

import type { WorkbenchForm } from '../workbench/use-workbench-form';

/** A form of the workbench for the phone's form shell; what writes it stays as it is. */
export function phoneForm<F extends object>(options: {
  fields: () => readonly FormField<F>[];
  form: Pick<WorkbenchForm<F>, 'dirty' | 'form' | 'shut'>;
  pageErrorText: Readonly<Ref<string>>;
  save: () => Promise<unknown>;
  saving: { busy: Readonly<Ref<boolean>>; locked: Readonly<Ref<boolean>> };
  subject: () => string;
}): MobileFormController {
  const { pageErrorText, save, saving, subject } = options;
  const { dirty, form: model, shut } = options.form;
  const formName = 'crm-new-media';
  const errors = useFieldErrors({
    fields: Object.fromEntries(options.fields().map(({ key, label }) => [key, { label }])),
    model,
  });
  const checking = ref(false);
  // Passes until checkWith replaces it, so a press before that goes straight to saving.
  let checkFields: FieldCheck = async () => undefined;

  const registration = {
    discard: shut,
    isDirty: () => dirty.value,
    isSaving: () => saving.busy.value,
    kind: 'edit' as const,
    subject,
  };
  useMobileUnsaved(registration);

  // Busy is asked first: a locked form that is being sent again shows as 'saving' and returns to
  // 'unknown' if it is still locked afterwards.
  const phase = computed((): MobileFormPhase => {
    if (saving.busy.value) return 'saving';
    return saving.locked.value ? 'unknown' : 'editing';
  });

  return {
    alert: computed(() =>
      pageErrorText.value ? { message: pageErrorText.value, type: 'error' as const } : undefined,
    ),
    checkWith: (check) => (checkFields = check),
    // Nothing to do here, since the alert mirrors pageErrorText and goes when that is emptied.
    dismissAlert: () => undefined,
    fieldError: errors.fieldError,
    fieldId,
    fieldStatus: (field) => (errors.fieldError(field) ? 'error' : undefined),
    // Tells whether the element was found, not whether it took the focus.
    focusField(field) {
      const element = document.getElementById(fieldId(field));
      element?.focus();
      return element !== null;
    },
    formName,
    isDirty: () => dirty.value,
    locked: computed(() => checking.value || saving.busy.value),
    model,
    phase,
    registration,
    resetSnapshot: () => undefined,
    save: press,
    saving: saving.busy,
    // The very same request, under its id
    submitLabel: computed(() => (saving.locked.value ? '重新提交' : '')),
    summary: errors.summary,
    summaryDetail: errors.summaryDetail,
    summaryTitle: errors.summaryTitle,
    summaryTraceId: errors.summaryTraceId,
    verify: press,
  };

  function fieldId(field: string): string {
    return fieldElementId(field, formName);
  }

  async function press(): Promise<void> {
    // Stops a second press during the check or the save. The flag is set before the first await,
    // so two presses in quick succession can't both get through.
    if (checking.value || saving.busy.value) return;
    errors.clear();
    checking.value = true;
    try {
      await checkFields();
    } catch (rejection) {
      const failed = readValidationErrors(rejection);
      // Errors that are not about validation go on to the caller; the finally block has released
      // the form by then.
      if (!failed) throw rejection;
      errors.show(failed, { inline: false });
      return;
    } finally {
      checking.value = false;
    }
    // Reached only after a check that passed. A failing save is not caught here, so its rejection
    // goes to whoever pressed.
    await save();
  }
}
