import { message } from 'ant-design-vue';
import {
  computed,
  getCurrentInstance,
  nextTick,
  onBeforeUnmount,
  readonly,
  ref,
  shallowRef,
} from 'vue';

import { describeMobileSubmitFailure } from '@/api/mobile-failure';
import type { MobileSubmitFailure } from '@/api/mobile-failure';
import { businessReasonOf, describeRequestFailure } from '@/api/request-failure';
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';
import { MOBILE_COPY, newRequestId } from '@/shared/mobile-copy';
import { useMobileUnsaved } from '@/shell/mobile-unsaved';
import type { UnsavedRegistration } from '@/shell/mobile-unsaved';

import { readValidationErrors, useFieldErrors } from './field-errors';
import { dropFocus, fieldElementId, focusFieldElement } from './form-focus';
import { createFormSnapshot } from './form-snapshot';
import type {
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
 * The write protocol of phone forms. An attempt has one request id, made when it is first sent and
 * kept until the server has said what became of it, so that no form is ever saved twice.
 */
export function useMobileForm<Result = unknown>(
  options: MobileFormOptions<Result>,
): MobileFormController {
  const { formName, kind = 'edit', model, versioned = kind === 'edit' } = options;
  const verifyCopy = { ...VERIFY_COPY, ...options.verifyCopy };
  const phase = ref<MobileFormPhase>('editing');
  const alert = shallowRef<FormAlert>();
  /** Covers one whole save, from the validation to the last callback. */
  const busy = ref(false);
  const errors = useFieldErrors(options);
  const snapshot = createFormSnapshot(model);
  let pendingId: string | undefined;
  /** The pending request was sent before and may have been saved. */
  let doubtful = false;
  let closed = false;

  const registration: UnsavedRegistration = {
    discard: snapshot.restore,
    isDirty,
    isSaving: () => phase.value === 'saving' || phase.value === 'verifying',
    kind,
    subject: options.subject,
  };
  useMobileUnsaved(registration);
  if (getCurrentInstance()) onBeforeUnmount(close);

  const locked = computed(() => busy.value || FROZEN.has(phase.value));

  return {
    alert: readonly(alert),
    dismissAlert() {
      if (phase.value !== 'unknown' && phase.value !== 'verifying') alert.value = undefined;
    },
    fieldError: errors.fieldError,
    fieldId,
    fieldStatus: (field) => (errors.fieldError(field) ? 'error' : undefined),
    focusField,
    isDirty,
    locked,
    phase: readonly(phase),
    registration,
    resetSnapshot: snapshot.take,
    save,
    saving: computed(() => phase.value === 'saving'),
    submitLabel: computed(() => (phase.value === 'verified-unsaved' ? '重新提交' : '')),
    summary: errors.summary,
    summaryDetail: errors.summaryDetail,
    summaryTitle: errors.summaryTitle,
    summaryTraceId: errors.summaryTraceId,
    verify,
  };

  async function save() {
    if (locked.value || closed) return;
    busy.value = true;
    try {
      dropFocus();
      errors.clear();
      alert.value = undefined;
      if (await isValid()) await send();
    } finally {
      busy.value = false;
    }
  }

  async function isValid(): Promise<boolean> {
    try {
      await options.validate();
      return !closed;
    } catch (rejection) {
      const failed = readValidationErrors(rejection);
      if (!closed && failed) showFieldErrors(failed, { inline: false });
      return false;
    }
  }

  async function send() {
    if (!isOnline()) {
      alert.value = { message: MOBILE_COPY.networkUnreachable, type: 'error' };
      return;
    }
    try {
      if (pendingId === undefined) doubtful = false;
      pendingId ??= newRequestId();
    } catch {
      alert.value = { message: MOBILE_COPY.browserUnsupported, type: 'error' };
      return;
    }
    phase.value = 'saving';
    let result: Result;
    try {
      result = await options.submit({ requestId: pendingId });
    } catch (error) {
      if (!closed) await settleFailure(error);
      return;
    }
    if (closed) return;
    phase.value = 'editing';
    pendingId = undefined;
    snapshot.take();
    await options.onSaved?.(result);
  }

  async function settleFailure(error: unknown) {
    const failure = describeFailure(error);
    const reused =
      options.reusedRequestIsUnknown && businessReasonOf(error) === 'POOL_REQUEST_REUSED';
    if (reused || failure.kind === 'unknown') {
      doubtful = true;
      showUnknownOutcome(failure);
      return;
    }
    phase.value = 'editing';
    if (mayHaveBeenSaved(error)) doubtful = true;
    // A refused sign-in tells nothing of an earlier try.
    else if (failure.kind !== 'session-expired' || !doubtful) pendingId = undefined;
    if (failure.kind === 'conflict') {
      await rereadAfterConflict(failure.detail);
    } else if (failure.kind === 'fields') {
      const { errors: failed, traceId, unmatched } = failure;
      showFieldErrors(failed, { inline: true, traceId, unmatched });
    } else if (failure.kind === 'rejected') {
      const { detail, message: text, traceId } = failure;
      // A cancelled call has nothing to say.
      if (text) alert.value = { detail, message: text, traceId, type: 'error' };
    }
  }

  /** A failing service may have saved before it failed, so the next save repeats the same request. */
  function mayHaveBeenSaved(error: unknown): boolean {
    const context = { action: 'submit', surface: 'mobile-page' } as const;
    return describeRequestFailure(error, context, { versioned }).situation === 'unavailable';
  }

  async function rereadAfterConflict(detail?: string) {
    let text: string = MOBILE_COPY.conflict;
    try {
      await options.onConflict?.();
      if (!closed) snapshot.take();
    } catch {
      text = REQUEST_FAILURE_TEXTS.conflict;
    }
    if (!closed) alert.value = { detail, message: text, type: 'warning' };
  }

  async function verify() {
    if (phase.value !== 'unknown' || pendingId === undefined || closed) return;
    phase.value = 'verifying';
    alert.value = { detail: verifyCopy.verifying, message: MOBILE_COPY.verifying, type: 'info' };
    let saved: boolean;
    try {
      saved = (await options.verify({ requestId: pendingId })) === 'saved';
    } catch (error) {
      if (!closed) showUnknownOutcome(describeFailure(error));
      return;
    }
    if (closed) return;
    if (!saved) {
      phase.value = 'verified-unsaved';
      alert.value = { message: verifyCopy.notSaved, type: 'info' };
      return;
    }
    phase.value = 'verified-saved';
    pendingId = undefined;
    snapshot.take();
    alert.value = { message: verifyCopy.saved, type: 'success' };
    await options.onVerifiedSaved?.();
  }

  function showUnknownOutcome(failure: MobileSubmitFailure) {
    phase.value = 'unknown';
    alert.value = {
      action: 'verify',
      message: MOBILE_COPY.unknownOutcome,
      traceId: 'traceId' in failure ? failure.traceId : undefined,
      type: 'warning',
    };
  }

  function showFieldErrors(...shown: Parameters<typeof errors.show>) {
    const rest = errors.show(...shown);
    const first = errors.summary.value[0];
    // The form takes no focus before it is drawn as editable again.
    if (first) void nextTick(() => focusField(first.field));
    else if (rest) alert.value = { message: rest, traceId: shown[1].traceId, type: 'error' };
  }

  function describeFailure(error: unknown): MobileSubmitFailure {
    return options.describeFailure?.(error) ?? describeMobileSubmitFailure(error, { versioned });
  }

  function isOnline(): boolean {
    return options.online ? options.online() : navigator.onLine !== false;
  }

  function isDirty(): boolean {
    const settled = ['unknown', 'verified-saved', 'verifying'].includes(phase.value);
    return !settled && snapshot.differs();
  }

  function fieldId(field: string): string {
    return fieldElementId(field, formName);
  }

  function focusField(field: string): boolean {
    return focusFieldElement(fieldId(field));
  }

  function close() {
    closed = true;
    if (phase.value === 'unknown' || phase.value === 'verifying') {
      message.warning(MOBILE_COPY.unknownLeave);
    }
  }
}
