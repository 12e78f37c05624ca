import { computed, reactive, ref, shallowRef } from 'vue';

import { composeFailureText, withDiagnosticId } from '@/api/failure-text';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { normalizeRequestError } from '@/api/request-error';
import { describeRequestFailure, refusalDetail } from '@/api/request-failure';
import { getHandoffRequestApi } from '@/api/workflow/approvals';
import type { ApprovalTask, HandoffCandidateList, HandoffKind } from '@/api/workflow/approvals';
import { useStep } from '@/records/use-step';
import { createUuid } from '@/shared/random';

import { handoffDoneText } from './approval-labels';
import {
  handoffForbiddenText,
  readHandoffCandidates,
  sendHandoff,
  validateHandoffReason,
  validateHandoffTarget,
} from './handoff-rules';

export type ApprovalHandoffForm = ReturnType<typeof useApprovalHandoff>;

const surface = 'desktop-overlay';

function describeRead(error: unknown): string {
  const { message, traceId } = describeRequestFailure(error, { action: 'read-block', surface });
  return withDiagnosticId(message, traceId);
}

/** Hands one task to somebody else, once, and finds out what became of it when the answer is lost. */
export function useApprovalHandoff(context: {
  onDone: (text: string) => unknown;
  /** The task changed meanwhile: the page tells how. */
  onStale: (task: ApprovalTask) => unknown;
  selfId: () => string;
}) {
  const { onDone, onStale, selfId } = context;
  const open = ref(false);
  const kind = ref<HandoffKind>('TRANSFER');
  const task = shallowRef<ApprovalTask>();
  const list = shallowRef<HandoffCandidateList>();
  const form = reactive({ reason: '', target: '' });
  const checked = ref(false);
  /** Whom it can go to could not be read; another try may. */
  const unread = ref(false);
  const working = ref<'sending' | 'verifying'>();
  /** `unknown`: nobody knows whether it took effect; `missed`: it did not. */
  const outcome = ref<'missed' | 'unknown'>();
  const { busy: loading, failure, start, stop } = useStep({ describe: describeRead });
  let requestId: string | undefined;
  let chosenName: null | string | undefined;

  const faults = computed(() =>
    checked.value
      ? {
          reason: validateHandoffReason(form.reason),
          target: validateHandoffTarget(form.target, list.value),
        }
      : { reason: '', target: '' },
  );

  return {
    ask,
    checkOutcome,
    close,
    failure,
    faults,
    form,
    kind,
    list,
    loading,
    open,
    outcome,
    readAgain: () => task.value && load(task.value),
    submit,
    task,
    unread,
    working,
  };

  function ask(wanted: ApprovalTask, how: HandoffKind) {
    if (working.value) return;
    // A reason that a refusal left behind serves again for the same task.
    if (task.value?.id !== wanted.id) form.reason = '';
    form.target = '';
    checked.value = false;
    outcome.value = undefined;
    requestId = undefined;
    task.value = wanted;
    kind.value = how;
    open.value = true;
    void load(wanted);
  }

  function close() {
    if (working.value) return;
    stop();
    open.value = false;
  }

  function load(wanted: ApprovalTask) {
    unread.value = false;
    list.value = undefined;
    return start(
      async (isCurrent) => {
        const answer = await readHandoffCandidates(wanted.id, kind.value);
        if (isCurrent()) list.value = answer;
      },
      (error) => {
        const { status } = normalizeRequestError(error);
        unread.value = status !== 403 && status !== 409;
        if (status === 409) leaveStale(wanted);
        else failure.value = status === 403 ? forbiddenText(wanted) : describeRead(error);
      },
    );
  }

  async function submit(): Promise<void> {
    const [handed, candidates] = [task.value, list.value];
    if (!open.value || working.value || outcome.value === 'unknown') return;
    if (!handed || !candidates?.currentApproverUserId) return;
    checked.value = true;
    if (faults.value.reason || faults.value.target) return;
    working.value = 'sending';
    failure.value = '';
    requestId ??= createUuid();
    chosenName = candidates.candidates.find(({ userId }) => userId === form.target)?.displayName;
    try {
      await sendHandoff(kind.value, handed.id, {
        expectedApproverUserId: candidates.currentApproverUserId,
        reason: form.reason.trim(),
        requestId,
        targetUserId: form.target,
      });
      finish();
    } catch (error) {
      settleFailure(error, handed);
    } finally {
      working.value = undefined;
    }
  }

  function settleFailure(error: unknown, handed: ApprovalTask) {
    const description = describeRequestFailure(
      error,
      { action: 'submit', surface },
      { versioned: true },
    );
    const { message, reason, situation, status, traceId } = description;
    const why = (!reason && refusalDetail(description)) || '';
    outcome.value = situation === 'unknown-outcome' ? 'unknown' : undefined;
    if (outcome.value !== 'unknown') requestId = undefined;
    if (status === 409 && !reason) leaveStale(handed);
    else if (status === 403 && !reason) failure.value = forbiddenText(handed);
    else failure.value = composeFailureText(message, { reason: why, traceId }, '');
  }

  async function checkOutcome(): Promise<void> {
    if (!requestId || working.value) return;
    working.value = 'verifying';
    try {
      const { found } = await getHandoffRequestApi(requestId, CRM_TAKEOVER_CONFIG);
      if (found) {
        finish();
        return;
      }
      outcome.value = 'missed';
      failure.value = '';
    } catch (error) {
      failure.value = describeRequestFailure(error, { action: 'read-block', surface }).message;
    } finally {
      working.value = undefined;
    }
  }

  function finish() {
    open.value = false;
    form.reason = '';
    onDone(handoffDoneText(kind.value, chosenName));
  }

  function leaveStale(handed: ApprovalTask) {
    open.value = false;
    onStale(handed);
  }

  function forbiddenText(handed: ApprovalTask): string {
    return handoffForbiddenText(kind.value, handed, selfId());
  }
}
