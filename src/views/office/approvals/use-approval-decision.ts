import { computed, reactive, ref, shallowRef } from 'vue';

import { decideApprovalTaskApi, withdrawApprovalApi } from '@/api/workflow/approvals';
import type { ApprovalTask } from '@/api/workflow/approvals';
import { message } from '@/components/controls';

import { decidedText, DECISION_LIMIT } from './decision-texts';
import type { DecisionKind } from './decision-texts';
import type { ApprovalDetail } from './use-approval-detail';
import { useWorkflowCommand } from './use-workflow-command';

export type ApprovalDecision = ReturnType<typeof useApprovalDecision>;

/** Approving, rejecting or withdrawing the application in the drawer. */
export function useApprovalDecision(context: {
  detail: ApprovalDetail;
  /** Resolves when page and drawer show the application as it is stored. */
  reread: (instanceId: string) => Promise<unknown>;
}) {
  const { detail, reread } = context;
  const command = useWorkflowCommand();
  const open = ref(false);
  const target = shallowRef<{ id: string; kind: DecisionKind; title: string }>();
  const form = reactive({ comment: '', error: '' });

  const kind = computed(() => target.value?.kind ?? 'approve');

  return { ...command, ask, close, form, kind, open, submit, target };

  function ask(wanted: DecisionKind, task?: ApprovalTask) {
    const instance = detail.reading.value?.instance;
    const id = wanted === 'withdraw' ? instance?.id : task?.id;
    if (!instance || !id || command.busy.value || !detail.rights.value[wanted]) return;
    // A comment stays for the same decision, also after a look at something else.
    if (target.value?.id !== id || target.value.kind !== wanted) form.comment = '';
    form.error = '';
    command.reset();
    target.value = { id, kind: wanted, title: instance.title };
    open.value = true;
  }

  function close() {
    if (command.busy.value || !open.value) return;
    open.value = false;
    // A failed decision may have taken effect, or the application has changed.
    if (command.failed.value && detail.openId.value) void reread(detail.openId.value);
  }

  async function submit(): Promise<void> {
    const decided = target.value;
    const comment = form.comment.trim();
    if (!decided || !open.value || !detail.rights.value[decided.kind]) return;
    const missing = decided.kind === 'reject' && !comment;
    if (missing || comment.length > DECISION_LIMIT) {
      form.error = decided.kind === 'reject' ? '请填写不超过500字的驳回理由' : '意见最多500字';
      return;
    }
    form.error = '';
    const { id } = decided;
    const answer =
      decided.kind === 'withdraw'
        ? await command.run(`withdraw:${id}`, comment ? { reason: comment } : {}, (requestId) =>
            withdrawApprovalApi(id, { requestId, ...(comment && { reason: comment }) }),
          )
        : await command.run(`${decided.kind}:${id}`, comment ? { comment } : {}, (requestId) =>
            decideApprovalTaskApi(id, decided.kind === 'approve', {
              requestId,
              ...(comment && { comment }),
            }),
          );
    if (!answer) return;
    open.value = false;
    target.value = undefined;
    form.comment = '';
    await reread(answer.id);
    message.success(decidedText(answer));
  }
}
