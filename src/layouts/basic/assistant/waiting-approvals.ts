/*
 * Adds to an answer the approvals that wait for one user, by matching pending tasks with the step
 * at which each approval stands. The facts begin with a count for each kind asked for, followed by
 * the first approvals by title. A second function gives the reply for accounts without access.
 */
import type { BiApprovalType, BiAskAnswer } from '@/api/bi/data-questions';
import type { ApprovalInstance, ApprovalTask } from '@/api/workflow/approvals';

const TYPE_LABELS: Readonly<Record<string, string>> = {
  CONTRACT: '合同',
  INVOICE: '发票',
  PAYMENT: '回款',
};
/**
 * Limits the list but not the counts. The message below names the same number in its text, so both
 * must change together.
 */
const MOST_SHOWN = 20;

const labelOf = (type: string) => TYPE_LABELS[type] ?? type;

/** Nobody may ask about approvals without their page. */
export const withoutApprovals = (answer: BiAskAnswer): BiAskAnswer => ({
  ...answer,
  disposition: 'CLARIFY',
  followUpQuestion: null,
  message: '当前账号没有申请与审批入口权限。',
});

/** The answer with what waits for this user, of the kinds that were asked for. */
export function withWaitingApprovals(
  answer: BiAskAnswer,
  approvals: readonly ApprovalInstance[],
  tasks: readonly ApprovalTask[],
  userId: string,
): BiAskAnswer {
  const { approvalTypes, message } = answer;
  // Id and step form one key: a task for step 1 of an approval that stands at step 2 does not
  // match.
  const own = new Set(
    tasks
      .filter(({ approverUserId, status }) => status === 'PENDING' && approverUserId === userId)
      .map(({ approvalInstanceId, nodeOrder }) => `${approvalInstanceId} ${nodeOrder}`),
  );
  const waiting = approvals.filter(
    ({ businessType, currentNodeOrder, id, status }) =>
      status === 'PENDING' &&
      approvalTypes.includes(businessType as BiApprovalType) &&
      own.has(`${id} ${currentNodeOrder}`),
  );
  // Exactly 20 are shown in full and get no such note; it starts at 21.
  const more = waiting.length > MOST_SHOWN ? ' 此处展示前20条。' : '';
  return {
    ...answer,
    facts: [
      ...approvalTypes.map((type) => ({
        label: labelOf(type),
        value: String(waiting.filter(({ businessType }) => businessType === type).length),
      })),
      ...waiting.slice(0, MOST_SHOWN).map(({ businessType, title }) => ({
        label: title,
        note: labelOf(businessType),
        value: '待审批',
      })),
    ],
    message: `${message} 可前往「申请与审批」查看和处理。${more}`,
  };
}
