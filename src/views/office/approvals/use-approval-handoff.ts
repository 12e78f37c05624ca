/*
 * Runs the dialog that passes a task on. ask opens it and loads the candidates, handOver validates
 * the form and submits, and finish or leaveStale closes it with a text or a hint that the task has
 * changed. Reading candidates and writing the handoff are separate steps that share one failure
 * text. When an answer is lost, the request id is used to look up whether the handoff took place.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import { composeFailureText, withDiagnosticId } from '@/api/failures/failure-text';
import { normalizeRequestError } from '@/api/failures/request-error';
import { describeRequestFailure, refusalDetail } from '@/api/failures/request-failure';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { getHandoffRequestApi } from '@/api/workflow/approvals';
import type {
  ApprovalTask,
  HandoffCandidateList,
  HandoffCommand,
  HandoffKind,
} from '@/api/workflow/approvals';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import type { Identified } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';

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

/**
 * The request id is missing here because usePendingWrite adds it on sending.
 */
interface Handoff extends Omit<HandoffCommand, 'requestId'> {
  kind: HandoffKind;
  taskId: string;
}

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
  const { busy: loading, failure, start, stop } = useStep({ describe: describeRead });
  // Takes over the failure of the reading step, so the dialog has one place for errors while
  // loading and busy stay apart.
  const step = useStep({ describe: describeRead, failure });
  const { busy } = step;
  const { check, discard, receiptMissing, submit, unconfirmed } = usePendingWrite({
    describe: describeWrite,
    // Asks by the id that was sent, so a found handoff ends the same way as a confirmed one.
    lookUp: ({ requestId }) => getHandoffRequestApi(requestId),
    onFound: finish,
    // Only a conflict without a reason closes the dialog. With a reason it stays open and shows
    // it, and what was typed is kept.
    onRefused: (error) => isStale(describeSubmit(error)) && leaveStale(),
    onSaved: finish,
    send: ({ kind: how, taskId, ...command }: Identified<Handoff>) =>
      sendHandoff(how, taskId, command),
    step,
  });

  // Empty until the first try, so nobody is told about missing fields on opening. Afterwards the
  // texts follow each change of form or list.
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
    busy,
    check,
    close,
    failure,
    faults,
    form,
    handOver,
    kind,
    list,
    loading,
    open,
    readAgain: () => task.value && load(task.value),
    receiptMissing,
    task,
    unconfirmed,
    unread,
  };

  function ask(wanted: ApprovalTask, how: HandoffKind) {
    if (busy.value) return;
    // A reason that a refusal left behind serves again for the same task.
    if (task.value?.id !== wanted.id) form.reason = '';
    // The target is always chosen anew, because the candidates are read again and may differ.
    form.target = '';
    checked.value = false;
    // Drops what is left of an earlier write before the dialog serves a new question.
    discard();
    task.value = wanted;
    kind.value = how;
    open.value = true;
    void load(wanted);
  }

  function close() {
    if (busy.value) return;
    // Ends a running read of candidates, which would otherwise report into a closed dialog.
    stop();
    open.value = false;
  }

  function load(wanted: ApprovalTask) {
    unread.value = false;
    // Without a list handOver returns at once, so nothing can be sent while candidates are being
    // read.
    list.value = undefined;
    return start(
      async (isCurrent) => {
        const answer = await readHandoffCandidates(wanted.id, kind.value);
        if (isCurrent()) list.value = answer;
      },
      (error) => {
        const { status } = normalizeRequestError(error);
        // Another try is offered for failures that may pass: a 503 sets this to true, while 403
        // and 409 leave it false because asking again would not help.
        unread.value = status !== 403 && status !== 409;
        // The conflict means the task has changed, so the dialog gives way to the page instead of
        // showing a text.
        if (status === 409) leaveStale();
        else failure.value = status === 403 ? forbiddenText() : describeRead(error);
      },
    );
  }

  async function handOver(): Promise<void> {
    const [handed, candidates] = [task.value, list.value];
    // The current approver is sent along as the expected one, so without it there is nothing to
    // submit.
    if (!open.value || !handed || !candidates?.currentApproverUserId) return;
    // Must come before faults is read: until checked is true, both texts are empty and everything
    // would pass.
    checked.value = true;
    if (faults.value.reason || faults.value.target) return;
    await submit({
      expectedApproverUserId: candidates.currentApproverUserId,
      kind: kind.value,
      reason: form.reason.trim(),
      targetUserId: form.target,
      taskId: handed.id,
    });
  }

  function describeWrite(error: unknown): string {
    const description = describeSubmit(error);
    const { reason, status, traceId } = description;
    // A reason given by the service is more precise, so the general text for 403 is used only
    // without one.
    if (status === 403 && !reason) return forbiddenText();
    // No definite status means that the handoff may have happened, so the text must not call it
    // failed.
    const isOpen = definiteFailureStatus(error) === undefined;
    const message = isOpen ? REQUEST_FAILURE_TEXTS.unknownOutcome : description.message;
    // Details are added only when there is no reason.
    const why = (!reason && refusalDetail(description)) || '';
    return composeFailureText(message, { reason: why, traceId }, '');
  }

  function finish() {
    // The name is looked up while target and list still stand. If the candidate isn't found, the
    // text is made without a name.
    const chosen = list.value?.candidates.find(({ userId }) => userId === form.target);
    open.value = false;
    form.reason = '';
    onDone(handoffDoneText(kind.value, chosen?.displayName));
  }

  function leaveStale() {
    open.value = false;
    // The reason stays in the form, so it is there again if the same task is asked about once
    // more.
    if (task.value) onStale(task.value);
  }

  function forbiddenText(): string {
    return task.value ? handoffForbiddenText(kind.value, task.value, selfId()) : '';
  }
}

const describeSubmit = (error: unknown) =>
  describeRequestFailure(error, { action: 'submit', surface }, { versioned: true });

/**
 * A 409 with a reason is a refusal to be read by the user; a bare 409 says that the task was
 * changed by someone else.
 */
const isStale = ({ reason, status }: ReturnType<typeof describeSubmit>) =>
  status === 409 && !reason;
