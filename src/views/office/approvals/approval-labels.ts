/*
 * Turns approval codes, names and times into the texts and status entries that are shown. Codes go
 * through fixed tables; names and titles are trimmed first, so that one made of blanks counts as
 * missing. Unknown codes and missing names get a fallback chosen by each function. Both status
 * lookups come from the same builder, which prepares its entries once per table.
 */
import type {
  ApprovalBusinessType,
  ApprovalHandoff,
  ApprovalTask,
  HandoffCandidate,
  HandoffKind,
} from '@/api/workflow/approvals';
import { UNKNOWN_STATUS_ENTRY } from '@/shared/crm-enum';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';
import {
  APPROVAL_INSTANCE_STATUS_LABELS,
  APPROVAL_TASK_STATUS_LABELS,
} from '@/shared/approval-states';

type Text = null | string | undefined;

const BUSINESS_TYPE_LABELS: Readonly<Record<ApprovalBusinessType, string>> = {
  CONTRACT: '合同审批',
  INVOICE: '发票审批',
  OFFICE_REQUEST: '办公申请',
  PAYMENT: '回款审批',
};
const HANDOFF_LABELS: Readonly<Record<HandoffKind, string>> = {
  REASSIGN: '改派',
  TRANSFER: '转交',
};
const OPERATOR_LABELS: Readonly<Record<string, string>> = {
  APPROVER: '审批人',
  SYSTEM_ADMIN: '系统管理员',
  TENANT_ADMIN: '租户管理员',
};
const TONES: Readonly<Record<string, SemanticTone>> = {
  APPROVED: 'success',
  PENDING: 'warning',
  REJECTED: 'danger',
};

/**
 * Own keys only: a plain lookup of the code `toString` would find the method inherited from
 * `Object.prototype`.
 */
const labelIn = (labels: Readonly<Record<string, string>>, code: unknown): string | undefined =>
  typeof code === 'string' && Object.hasOwn(labels, code) ? labels[code] : undefined;

const statusEntries = (labels: Readonly<Record<string, string>>) => {
  // Entries are made once and shared by all callers, hence frozen. The map accepts a status of any
  // type, and one it does not hold ends in the common unknown entry.
  const entries = new Map(
    Object.entries(labels).map(([code, label]): [unknown, CrmEnumEntry] => {
      // A status without a tone of its own is neutral, so a new label needs no entry in `TONES`.
      const semantic = TONES[code] ?? 'neutral';
      const description = `状态为“${label}”。`;
      return [code, Object.freeze({ description, known: true, label, semantic })];
    }),
  );
  return (status: unknown): CrmEnumEntry => entries.get(status) ?? UNKNOWN_STATUS_ENTRY;
};

export const approvalStatusEntry = statusEntries(APPROVAL_INSTANCE_STATUS_LABELS);
export const approvalTaskStatusEntry = statusEntries(APPROVAL_TASK_STATUS_LABELS);

/**
 * `||` and not `??`: blanks trim to an empty string, which has to fall back as well.
 */
export const textOrUnavailable = (text: Text): string => text?.trim() || '暂不可用';

/** The name, marked when it is the reader's own. */
export function personLabel(name: Text, userId: Text, selfId: string): string {
  // The id is checked first, because two empty ids would otherwise count as the same person.
  return `${textOrUnavailable(name)}${userId && userId === selfId ? ' · 本人' : ''}`;
}

export const approvalBusinessTypeLabel = (type: unknown): string =>
  labelIn(BUSINESS_TYPE_LABELS, type) ?? '审批申请';

export const approvalTitleText = (title: Text): string =>
  title?.trim() || '审批申请（标题暂不可用）';

export const approvalNodeLabel = (node: Pick<ApprovalTask, 'nodeName' | 'nodeOrder'>): string =>
  `第 ${node.nodeOrder} 节点 · ${node.nodeName}`;

export const handoffKindLabel = (kind: unknown): string => labelIn(HANDOFF_LABELS, kind) ?? '';
export const handoffDoneLabel = (kind: HandoffKind): string => `已${HANDOFF_LABELS[kind]}`;

export const handoffDoneText = (kind: HandoffKind, name: Text): string =>
  `${handoffDoneLabel(kind)}给${textOrUnavailable(name)}`;

/** Who handed a task on; an administrator by name and role. */
export function handoffOperatorLabel(
  handoff: Pick<ApprovalHandoff, 'operatorDisplayName' | 'operatorRole'>,
): string {
  const name = handoff.operatorDisplayName?.trim() ?? '';
  const role = labelIn(OPERATOR_LABELS, handoff.operatorRole) ?? '';
  // With a name, an approver appears by name alone and an administrator as `name（系统管理员）`. Without
  // one the role stands by itself, and with neither the text is `暂不可用`.
  if (!name) return role || '暂不可用';
  return role && handoff.operatorRole !== 'APPROVER' ? `${name}（${role}）` : name;
}

export function approvalTaskTimeText(task: ApprovalTask, selfId: string): string {
  // A time of decision settles the text, whatever the status says.
  if (task.decidedAt) return `${formatShanghaiDateTime(task.decidedAt)} 处理`;
  const own = task.status === 'PENDING' && task.approverUserId === selfId;
  return `${formatShanghaiDateTime(task.createdAt)} 生成${own ? '，等待您处理' : ''}`;
}

const hour = 60 * 60 * 1000;

export function waitingTimeText(since: Text, now = Date.now()): string {
  const start = Date.parse(since ?? '');
  // A missing time is parsed as an empty string, which gives `NaN` just as an unreadable one does.
  if (Number.isNaN(start)) return '—';
  // A start that lies after `now` counts as no wait instead of a negative one.
  const hours = Math.floor(Math.max(0, now - start) / hour);
  // Rounded down to whole units: 50 hours give `2 天`, 90 minutes `1 小时`, and 59 minutes `不足 1 小时`.
  const waited =
    hours >= 24 ? `${Math.floor(hours / 24)} 天` : hours >= 1 ? `${hours} 小时` : '不足 1 小时';
  return `${waited}（${formatShanghaiDateTime(since)} 提交）`;
}

const candidateName = ({ displayName }: HandoffCandidate) => displayName?.trim() || '姓名暂不可用';

export function handoffCandidateLabel(candidate: HandoffCandidate): string {
  return [candidateName(candidate), candidate.departmentName?.trim()].filter(Boolean).join(' · ');
}

export function handoffCandidateOptions(candidates: readonly HandoffCandidate[]) {
  return candidates.map((candidate) => {
    const description = candidate.departmentName?.trim();
    // Spreading the name splits it by code points, so a first character made of two UTF-16 units
    // is not cut in half; a blank name gives `—`. Without a department the `description` key is
    // absent altogether.
    return {
      avatar: [...(candidate.displayName?.trim() ?? '')][0] ?? '—',
      label: candidateName(candidate),
      value: candidate.userId,
      ...(description && { description }),
    };
  });
}
