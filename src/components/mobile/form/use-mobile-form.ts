/*
 * Runs one phone form from typing to a settled outcome: a save validates, sends through the
 * attempt and ends as saved, refused or unknown. The phase tells where the form stands and,
 * together with `busy`, what is locked. From an unknown outcome the way on is `verify`, which
 * finds the write saved, offers the form again or leaves the outcome unknown. The snapshot holds
 * the values that count as clean, and the attempt is asked what became of an earlier write. After
 * awaited calls the code looks at `closed`, since the form may be gone by then.
 */
import {
  computed,
  getCurrentInstance,
  nextTick,
  onBeforeUnmount,
  readonly,
  ref,
  shallowRef,
} from 'vue';

import { describeMobileSubmitFailure } from '@/api/failures/mobile-failure';
import type { MobileSubmitFailure } from '@/api/failures/mobile-failure';
import { businessReasonOf } from '@/api/failures/request-failure';
import { definiteFailureStatus, isClosedNow } from '@/api/failures/write-outcome';
import { message } from '@/components/controls';
import { fieldElementId } from '@/components/controls/form-fields';
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';
import { MOBILE_COPY } from '@/shared/mobile-copy';
import { useMobileUnsaved } from '@/shell/mobile-unsaved';
import type { UnsavedRegistration } from '@/shell/mobile-unsaved';

import { readValidationErrors, useFieldErrors } from './field-errors';
import { contestedText, labelsOf, laterTextAlert } from './form-alerts';
import { createFormAttempt, rereadKeepingTyped } from './form-attempt';
import { dropFocus, focusFieldElement, isTextField } from './form-focus';
import { createFormSnapshot } from './form-snapshot';
import type {
  FieldCheck,
  FormAlert,
  FormVerifyCopy,
  MobileFormController,
  MobileFormOptions,
  MobileFormPhase,
} from './form-types';

const VERIFY_COPY: FormVerifyCopy = {
  notSaved: '已核对：修改没有保存。已填写的内容仍在，确认后可以重新提交。',
  saved: '已核对：修改已保存。无需重新提交，即将返回详情。',
  verifying: '正在读取这条记录的最新资料。',
};

/** Phases in which the outcome of a write is open or settled for good: nothing may be changed. */
const FROZEN: ReadonlySet<MobileFormPhase> = new Set([
  'saving',
  'unknown',
  'verified-saved',
  'verifying',
]);

/**
 * The write protocol of phone forms: no form is ever saved twice, and neither a refusal nor an
 * answer that got lost costs what was typed.
 */
export function useMobileForm<Result = unknown>(
  options: MobileFormOptions<Result>,
): MobileFormController {
  // Without an explicit `versioned`, an edit counts as versioned and a creation does not.
  const { formName, kind = 'edit', model, versioned = kind === 'edit' } = options;
  // Merged text by text, so a form can replace one of them and keep the others.
  const verifyCopy = { ...VERIFY_COPY, ...options.verifyCopy };
  const phase = ref<MobileFormPhase>('editing');
  // A shallow ref notices only a new object, so an alert is always replaced as a whole.
  const alert = shallowRef<FormAlert>();
  /** Covers one whole save, from the validation to the last callback. */
  const busy = ref(false);
  const errors = useFieldErrors(options);
  const snapshot = createFormSnapshot(model);
  const attempt = createFormAttempt(options, { clean: snapshot, versioned });
  const againLabel = ref('');
  const labelled = (names: readonly string[]) => labelsOf(options.fields, names);
  // Stands in until `checkWith` brings the real check; without it and without `validate`, a save
  // passes unchecked.
  let checkFields: FieldCheck = async () => undefined;
  // Set on unmount and never taken back; answers that arrive later read it and leave the form
  // alone.
  let closed = false;

  const registration: UnsavedRegistration = {
    discard: snapshot.restore,
    isDirty,
    // Verifying counts as saving here, because a request is under way in both phases.
    isSaving: () => phase.value === 'saving' || phase.value === 'verifying',
    kind,
    subject: options.subject,
  };
  useMobileUnsaved(registration);
  // Outside of a component there is no unmount to wait for, so the hook is left out.
  if (getCurrentInstance()) onBeforeUnmount(close);

  // `busy` covers what the phases leave out: the validation before 'saving' and the `onSaved`
  // callback after the phase is back at 'editing'.
  const locked = computed(() => busy.value || FROZEN.has(phase.value));

  return {
    alert: readonly(alert),
    checkWith: (check) => (checkFields = check),
    dismissAlert() {
      // While the outcome is open the alert has to stay: the one for an unknown outcome carries
      // the action that verifies it.
      if (phase.value !== 'unknown' && phase.value !== 'verifying') alert.value = undefined;
    },
    fieldError: errors.fieldError,
    fieldId,
    fieldStatus: (field) => (errors.fieldError(field) ? 'error' : undefined),
    focusField,
    formName,
    isDirty,
    locked,
    model,
    phase: readonly(phase),
    registration,
    resetSnapshot: snapshot.take,
    save,
    saving: computed(() => phase.value === 'saving'),
    submitLabel: computed(() => (phase.value === 'verified-unsaved' ? againLabel.value : '')),
    summary: errors.summary,
    summaryDetail: errors.summaryDetail,
    summaryTitle: errors.summaryTitle,
    summaryTraceId: errors.summaryTraceId,
    verify,
  };

  async function save() {
    // Both the check and the flag come before the first await, so a second tap finds the form
    // locked.
    if (locked.value || closed) return;
    busy.value = true;
    try {
      dropFocus();
      errors.clear();
      alert.value = undefined;
      if (await isValid()) await send();
    } finally {
      // Frees the form only as far as the phase allows: after a lost answer 'unknown' keeps it
      // locked.
      busy.value = false;
    }
  }

  async function isValid(): Promise<boolean> {
    try {
      // A validation of the form's own is handed the field checks and has to run them itself.
      if (options.validate) await options.validate(checkFields);
      else await checkFields();
      return !closed;
    } catch (rejection) {
      const failed = readValidationErrors(rejection);
      if (!closed && failed) showFieldErrors(failed, { inline: false });
      return false;
    }
  }

  async function send() {
    // Checked before the attempt begins, so the phase stays as it was and the same button can try
    // again.
    if (!isOnline()) {
      alert.value = { message: MOBILE_COPY.networkUnreachable, type: 'error' };
      return;
    }
    try {
      attempt.begin();
    } catch {
      // Nothing has been sent at this point, so the form stays open with its values.
      alert.value = { message: MOBILE_COPY.browserUnsupported, type: 'error' };
      return;
    }
    phase.value = 'saving';
    // When an earlier try may have got through, the record is looked at first; sending at once
    // could save the same form twice.
    if (attempt.needsLook() && !(await isLeftToSend())) return;
    let result: Result;
    try {
      result = await attempt.send();
    } catch (error) {
      if (!closed) await settleFailure(error);
      return;
    }
    if (closed) return;
    // Fields whose changes did not go along are only named in a warning; the save itself counts as
    // done.
    const left = attempt.beyondAmendment();
    if (left.length > 0) message.warning(`已保存，但${labelled(left)}的修改没有保存，请核对。`, 8);
    phase.value = 'editing';
    attempt.settle();
    // Taken before the callback, so that a page which `onSaved` leaves no longer holds unsaved
    // changes.
    snapshot.take();
    await options.onSaved?.(result);
  }

  /** An earlier try may have saved all of it, or a text that was changed since. */
  async function isLeftToSend(): Promise<boolean> {
    let saved: boolean;
    try {
      saved = await attempt.verify();
      if (closed) return false;
      if (saved && attempt.laterFields().length > 0) {
        // With false, the text could only go to a new record, so nothing is sent until the user
        // presses the newly labelled button.
        if (!(await keepLaterText())) return false;
        // The later text goes out as a new attempt within the same save. `keepLaterText` has just
        // set 'verified-unsaved' and an alert, so both are put back.
        attempt.begin();
        phase.value = 'saving';
        alert.value = undefined;
        return true;
      }
    } catch (error) {
      if (!closed) await settleFailure(error);
      return false;
    }
    if (saved) await leaveAsSaved();
    return !saved;
  }

  // Sorts a failure by what it says about the write. An unknown outcome freezes the form until it
  // is verified; a definite refusal is told to the attempt, shown, and leads back to 'editing'
  // with the typed values kept.
  async function settleFailure(error: unknown) {
    const failure = describeFailure(error);
    // With this option, an answer that the request was used before counts as an unknown outcome
    // and not as a refusal, so the form asks what became of it.
    const reused =
      options.reusedRequestIsUnknown && businessReasonOf(error) === 'POOL_REQUEST_REUSED';
    if (reused || failure.kind === 'unknown') {
      attempt.open();
      showUnknownOutcome(failure);
      return;
    }
    const unavailable = attempt.refused(error, {
      sessionLost: failure.kind === 'session-expired',
    });
    if (unavailable && options.unknownOnUnavailable) {
      showUnknownOutcome(failure);
      return;
    }
    if (failure.kind === 'conflict') {
      const shown: FormAlert = { message: MOBILE_COPY.conflict, type: 'warning' };
      await showReread({ ...shown, detail: failure.detail }, REQUEST_FAILURE_TEXTS.conflict);
      // A cancelled call has nothing to say.
    } else if (failure.kind === 'rejected' && failure.message) {
      const { detail, message: text, traceId } = failure;
      const shown: FormAlert = { detail, message: text, traceId, type: 'error' };
      // The right to change a record, or to see it, goes with its owner, who may be another by now.
      if ([403, 404].includes(definiteFailureStatus(error) ?? 0)) await showReread(shown, text);
      else alert.value = shown;
    }
    // Comes after the reread, so until then `saving` and `isSaving` go on reporting that the form
    // is at work.
    phase.value = 'editing';
    if (failure.kind !== 'fields') return;
    const { errors: failed, traceId, unmatched } = failure;
    showFieldErrors(failed, { inline: true, traceId, unmatched });
  }

  /** Takes the record as it is now, and adds to the alert what others changed in it. */
  async function showReread(about: FormAlert, unread: string) {
    // Stays as given when nothing is contested. A failed reread replaces only the message: by
    // `unread`, or by the text for a record that can no longer be edited.
    let shown = about;
    try {
      const contested = await rereadKeepingTyped(options, { base: snapshot, clean: snapshot });
      const kept = Object.entries(contested).map(([name, value]) =>
        // Behind any other control stands a key that nobody knows.
        contestedText(labelled([name]), isTextField(fieldId(name)) ? String(value ?? '') : ''),
      );
      if (kept.length > 0) shown = { ...shown, detail: [about.detail ?? '', ...kept].join('') };
    } catch (cause) {
      const text = isClosedNow(cause) ? REQUEST_FAILURE_TEXTS.noLongerEditable : unread;
      shown = { ...shown, message: text };
    }
    if (!closed) alert.value = shown;
  }

  // Asks what became of the pending write without sending it again. A failed look returns to
  // 'unknown', so verifying can be repeated as often as needed.
  async function verify() {
    if (phase.value !== 'unknown' || !attempt.pending() || closed) return;
    // Leaving 'unknown' before the first await also turns away a second call.
    phase.value = 'verifying';
    alert.value = { detail: verifyCopy.verifying, message: MOBILE_COPY.verifying, type: 'info' };
    let saved: boolean;
    try {
      saved = await attempt.verify();
      if (closed) return;
      if (saved && attempt.laterFields().length > 0) {
        // Unlike within a save, nothing is sent here: the result is dropped and the user decides
        // with the button.
        await keepLaterText();
        return;
      }
    } catch (error) {
      if (!closed) showUnknownOutcome(describeFailure(error));
      return;
    }
    if (saved) await leaveAsSaved();
    else offerAgain('重新提交', { message: verifyCopy.notSaved, type: 'info' });
  }

  // Ends the form in a frozen phase that nothing here leaves again. When `found` yields a result,
  // `onSaved` runs as after an ordinary save; otherwise `onVerifiedSaved` has to do without one.
  async function leaveAsSaved() {
    phase.value = 'verified-saved';
    attempt.settle();
    snapshot.take();
    alert.value = { message: verifyCopy.saved, type: 'success' };
    const found = options.found?.();
    if (found) await options.onSaved?.(found);
    else await options.onVerifiedSaved?.();
  }

  /** An earlier text was saved: that of now stays. True when it can go to the same record. */
  async function keepLaterText(): Promise<boolean> {
    const later = labelled(attempt.laterFields());
    const continues = await attempt.takeUpLater();
    if (closed) return false;
    offerAgain(continues ? '保存修改' : '另存为新记录', laterTextAlert(later, continues));
    return continues;
  }

  // 'verified-unsaved' is not frozen, so `save` works again, and it is the one phase in which
  // `submitLabel` returns this label.
  function offerAgain(label: string, shown: FormAlert) {
    againLabel.value = label;
    phase.value = 'verified-unsaved';
    alert.value = shown;
  }

  // `save` returns at once in this phase, which is why the alert itself has to offer the way on.
  function showUnknownOutcome(failure: MobileSubmitFailure) {
    phase.value = 'unknown';
    alert.value = {
      action: 'verify',
      message: MOBILE_COPY.unknownOutcome,
      traceId: 'traceId' in failure ? failure.traceId : undefined,
      type: 'warning',
    };
  }

  // Focus goes to the first field of the summary. What `errors.show` hands back becomes an alert
  // only when the summary names no field.
  function showFieldErrors(...shown: Parameters<typeof errors.show>) {
    const rest = errors.show(...shown);
    const first = errors.summary.value[0];
    // The form takes no focus before it is drawn as editable again.
    if (first) void nextTick(() => focusField(first.field));
    else if (rest) alert.value = { message: rest, traceId: shown[1].traceId, type: 'error' };
  }

  function describeFailure(error: unknown): MobileSubmitFailure {
    // The form's own description comes first; null or undefined from it falls back to the general
    // one.
    return options.describeFailure?.(error) ?? describeMobileSubmitFailure(error, { versioned });
  }

  function isOnline(): boolean {
    // Only a definite false counts as offline, so a browser that doesn't tell is taken as online.
    return options.online ? options.online() : navigator.onLine !== false;
  }

  function isDirty(): boolean {
    // In these phases the typed values are no longer simply unsaved, so they don't count as
    // changes. 'saving' is not among them: a form that differs stays dirty while it is sent.
    const settled = ['unknown', 'verified-saved', 'verifying'].includes(phase.value);
    return !settled && snapshot.differs();
  }

  function fieldId(field: string): string {
    return fieldElementId(field, formName);
  }

  function focusField(field: string): boolean {
    return focusFieldElement(fieldId(field));
  }

  // Later answers no longer reach the form, so leaving it with an open outcome is the last chance
  // to tell the user.
  function close() {
    closed = true;
    if (phase.value === 'unknown' || phase.value === 'verifying') {
      message.warning(MOBILE_COPY.unknownLeave);
    }
  }
}
