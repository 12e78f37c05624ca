/*
 * Guides one decision from the question to the stored result. ask checks the right and fills
 * target, decide checks the comment and submits, and finish clears the dialog and has page and
 * drawer read again. close also rereads after a failure, since what is on screen may no longer
 * hold. The id in target is an application's for a withdrawal and a task's for the other two
 * kinds, and send picks the call accordingly.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import { describeWriteFailure } from '@/api/failures/write-outcome';
import { decideApprovalTaskApi, withdrawApprovalApi } from '@/api/workflow/approvals';
import type { ApprovalInstance, ApprovalTask } from '@/api/workflow/approvals';
import { message } from '@/components/controls';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import type { Identified } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';

import { decidedText, DECISION_LIMIT, finalWarning } from './decision-texts';
import type { DecisionKind } from './decision-texts';
import type { ApprovalDetail } from './use-approval-detail';

interface Decision {
  comment: string;
  id: string;
  kind: DecisionKind;
}

export type ApprovalDecision = ReturnType<typeof useApprovalDecision>;

/** Approving, rejecting or withdrawing the application in the drawer. */
export function useApprovalDecision(context: {
  detail: ApprovalDetail;
  /** Resolves when page and drawer show the application as it is stored, and why a task was refused. */
  reread: (instanceId: string, refusedTaskId?: string) => Promise<unknown>;
}) {
  const { detail, reread } = context;
  const step = useStep({ describe: (error) => describeWriteFailure(error, '本次操作没有生效。') });
  const { busy, failure } = step;
  const { release, submit, unconfirmed } = usePendingWrite({
    onSaved: (answer: ApprovalInstance) => void finish(answer),
    send,
    step,
  });
  const open = ref(false);
  const target = shallowRef<{
    id: string;
    kind: DecisionKind;
    title: string;
    /** What can't be undone */
    warning: string;
  }>();
  const form = reactive({ comment: '', error: '' });

  const kind = computed(() => target.value?.kind ?? 'approve');

  return { ask, busy, close, decide, failure, form, kind, open, target, unconfirmed };

  function ask(wanted: DecisionKind, task?: ApprovalTask) {
    const instance = detail.reading.value?.instance;
    const id = wanted === 'withdraw' ? instance?.id : task?.id;
    if (!instance || !id || busy.value || !detail.rights.value[wanted]) return;
    // A comment stays for the same decision, also after a look at something else.
    if (target.value?.id !== id || target.value.kind !== wanted) form.comment = '';
    // Errors of an earlier question are cleared even when the comment is kept.
    form.error = '';
    failure.value = '';
    const warning = finalWarning(wanted, instance);
    target.value = { id, kind: wanted, title: instance.title, warning };
    open.value = true;
  }

  function close() {
    // While a write is under way the dialog stays, so its target is still there when the answer
    // comes.
    if (busy.value || !open.value) return;
    open.value = false;
    // A failed decision may have taken effect, or the application has changed.
    if (failure.value && detail.openId.value) {
      // Only a definite failure of a task names that task to reread. A withdrawal holds an
      // application's id, and an unconfirmed write may well have succeeded.
      const refused = !unconfirmed.value && kind.value !== 'withdraw';
      void reread(detail.openId.value, refused ? target.value?.id : undefined);
    }
    // Comes last because unconfirmed has to be read before the write is let go.
    release();
  }

  async function decide(): Promise<void> {
    const decided = target.value;
    const comment = form.comment.trim();
    // Rights are asked again: a reread since the dialog opened may have taken them away.
    if (!decided || !open.value || !detail.rights.value[decided.kind]) return;
    // A comment of blanks counts as none after trimming, which stops a rejection but not an
    // approval or withdrawal.
    const missing = decided.kind === 'reject' && !comment;
    if (missing || comment.length > DECISION_LIMIT) {
      form.error = decided.kind === 'reject' ? '请填写不超过500字的驳回理由' : '意见最多500字';
      return;
    }
    form.error = '';
    await submit({ comment, id: decided.id, kind: decided.kind });
  }

  async function finish(answer: ApprovalInstance): Promise<void> {
    open.value = false;
    target.value = undefined;
    form.comment = '';
    // Awaited before the message, so success is announced once the reread has ended.
    await reread(answer.id);
    message.success(decidedText(answer));
  }
}

function send({ comment, id, kind, requestId }: Identified<Decision>): Promise<ApprovalInstance> {
  if (kind === 'withdraw') {
    // An empty comment spreads nothing, so the field is left out rather than sent empty.
    return withdrawApprovalApi(id, { requestId, ...(comment && { reason: comment }) });
  }
  return decideApprovalTaskApi(id, kind === 'approve', { requestId, ...(comment && { comment }) });
}
