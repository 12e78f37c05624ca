/*
 * Holds the wording, the checks and the requests for passing an approval task on, either as a
 * transfer or as a reassignment by an administrator. The kind picks the copy, the refusal text and
 * the endpoint, so a caller passes the same kind throughout. The two validators return an error
 * text, or the empty text when the input is fine.
 */
import {
  listHandoffCandidatesApi,
  reassignApprovalTaskApi,
  transferApprovalTaskApi,
} from '@/api/workflow/approvals';
import type {
  ApprovalTask,
  HandoffCandidateList,
  HandoffCommand,
  HandoffKind,
} from '@/api/workflow/approvals';
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';

const TRANSFER = {
  candidateHint:
    '只列与您同部门、符合本节点审批规则的有效员工，名单由服务端给出；您本人不在候选中。',
  empty: '您所在部门没有其他符合本节点审批规则的员工，可请租户管理员改派。',
  reasonLabel: '转交原因',
  submit: '确认转交',
  title: '转交审批任务',
  trace:
    '转交会记录您本人、时间、新审批人与原因。转交后您不能再处理，新审批人在“待我审批”中看到这条任务。',
};
/**
 * Typed by the other copy, so a text added to one kind must be added to both.
 */
const REASSIGN: typeof TRANSFER = {
  candidateHint: '只列符合本节点审批规则的有效员工，名单由服务端给出；当前审批人不在候选中。',
  empty: '本节点审批规则下没有其他有效员工，暂不能改派。',
  reasonLabel: '改派原因',
  submit: '确认改派',
  title: '改派审批任务',
  trace:
    '改派会记录操作人、时间、原审批人、新审批人与原因。改派后原审批人不能再处理，新审批人在“待我审批”中看到这条任务。',
};

export const handoffCopy = (kind: HandoffKind) => (kind === 'REASSIGN' ? REASSIGN : TRANSFER);

export const HANDOFF_REASON_HINT = '必填，2–500 字；能查看本申请的人都能在审批节点中看到';
export const HANDOFF_REASON_LIMIT = 500;

export function validateHandoffReason(reason: string): string {
  // Spreading counts code points, so a character outside the basic plane counts as one and not
  // two. Blanks at the ends don't count: " 好 " has length 1 and is refused.
  const { length } = [...reason.trim()];
  return length >= 2 && length <= HANDOFF_REASON_LIMIT ? '' : '请填写 2–500 字的原因。';
}

/**
 * Without a loaded list no target is valid.
 */
export const validateHandoffTarget = (target: string, list?: HandoffCandidateList): string =>
  list?.candidates.some(({ userId }) => userId === target) ? '' : '请选择新的审批人。';

/** Why the user may not hand the task on; administrators leave their own applications alone. */
export function handoffForbiddenText(
  kind: HandoffKind,
  { applicantUserId }: Pick<ApprovalTask, 'applicantUserId'>,
  selfId: string,
): string {
  // An empty user id never counts as the applicant.
  const own = kind === 'REASSIGN' && selfId !== '' && applicantUserId === selfId;
  return own ? '不能改派本人发起的申请。' : REQUEST_FAILURE_TEXTS.forbidden;
}

export async function readHandoffCandidates(
  taskId: string,
  kind: HandoffKind,
): Promise<HandoffCandidateList> {
  const list = await listHandoffCandidatesApi(taskId, kind);
  // An answer about another task is turned into a failure with status 503, so its candidates are
  // never offered for this one.
  if (list.taskId !== taskId) throw Object.assign(new Error('Another task'), { status: 503 });
  return list;
}

export function sendHandoff(
  kind: HandoffKind,
  taskId: string,
  command: HandoffCommand,
): Promise<unknown> {
  const send = kind === 'REASSIGN' ? reassignApprovalTaskApi : transferApprovalTaskApi;
  return send(taskId, command);
}
