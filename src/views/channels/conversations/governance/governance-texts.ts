/*
 * Turns the codes of consents, data requests and history entries into the texts shown for them,
 * and decides which buttons a data request offers. The label tables are typed by their code
 * unions, so a new code without a text fails type checking. Two lookups join the governance labels
 * with the execution labels of the data rules: one for where a request stands, one for the result
 * of a history entry. Nothing here keeps state or calls a service.
 */
import { DATA_EXECUTION_STATUS_LABELS } from '@/api/channels/conversation-data-rules';
import type { DataRequestKind } from '@/api/channels/conversation-data';
import type {
  ConsentPurpose,
  ConversationConsentState,
  ConversationDataRequest,
  DataRequestState,
  GovernanceAction,
  GovernanceHistoryEntry,
} from '@/api/channels/conversation-governance';

/** Those that are chosen stand in the order in which they are offered. */
export const CONSENT_PURPOSE_LABELS: Readonly<Record<ConsentPurpose, string>> = {
  SERVICE_COMMUNICATION: '服务沟通',
  MARKETING: '营销',
};

export const CONSENT_STATE_LABELS: Readonly<Record<ConversationConsentState, string>> = {
  GRANTED: '已同意',
  NOT_RECORDED: '未记录',
  WITHDRAWN: '已撤回',
};

export const DATA_REQUEST_KIND_LABELS: Readonly<Record<DataRequestKind, string>> = {
  EXPORT: '资料导出',
  DELETE: '资料删除',
  RETENTION_REVIEW: '保留审查',
};

const GOVERNANCE_REQUEST_STATE_LABELS: Readonly<Record<DataRequestState, string>> = {
  ACCEPTED: '已受理，待执行',
  CANCELLED: '已撤销',
  REJECTED: '已驳回',
  REQUESTED: '待受理',
};

export const GOVERNANCE_ACTION_LABELS: Readonly<Record<GovernanceAction, string>> = {
  ACCEPT_REQUEST: '受理资料申请',
  CANCEL_REQUEST: '撤销本人申请',
  EXECUTE_DATA: '执行资料申请',
  OPEN_REQUEST: '登记资料办理申请',
  RECORD_CONSENT: '登记客户同意',
  REJECT_REQUEST: '驳回资料申请',
};

/**
 * Keyed by plain string, since a history result can come from either table. For a code in both,
 * the execution text would win, being spread last.
 */
const RESULT_LABELS: Readonly<Record<string, string>> = {
  ...GOVERNANCE_REQUEST_STATE_LABELS,
  ...DATA_EXECUTION_STATUS_LABELS,
};

/**
 * Execution outranks the review state: an ACCEPTED request reads 已受理，待执行 until it has an execution
 * status with a label, which then replaces it.
 */
export const requestStateText = ({ executionStatus, state }: ConversationDataRequest): string =>
  (executionStatus && DATA_EXECUTION_STATUS_LABELS[executionStatus]) ||
  GOVERNANCE_REQUEST_STATE_LABELS[state];

export function historyResultText({ consent, result }: GovernanceHistoryEntry): string {
  // A code that neither table knows is shown as it came.
  if (!consent) return RESULT_LABELS[result] ?? result;
  return `${CONSENT_PURPOSE_LABELS[consent.purpose]}：${CONSENT_STATE_LABELS[consent.state]}`;
}

export function historyEvidenceText({ consent }: GovernanceHistoryEntry): string {
  if (!consent) return '无';
  // Fixed order, notice version before evidence: version v2 without a reference gives "v2 / 无".
  return [consent.noticeVersion, consent.evidenceReference].map((text) => text || '无').join(' / ');
}

interface RowAction {
  key: GovernanceAction;
  label: string;
}

/** What can be done with a request now. Whoever registered it may withdraw it. */
export function requestActions(request: ConversationDataRequest, userId: string): RowAction[] {
  const { actorId, executionStatus, state } = request;
  const actions: RowAction[] = [];
  if (state === 'REQUESTED') {
    actions.push(
      { key: 'ACCEPT_REQUEST', label: '受理' },
      { key: 'REJECT_REQUEST', label: '驳回' },
    );
  }
  if (state === 'ACCEPTED') {
    // One action under three labels, by how far the execution has got. Any other status offers
    // none.
    if (!executionStatus) actions.push({ key: 'EXECUTE_DATA', label: '执行' });
    else if (executionStatus.startsWith('EXPORT_')) {
      actions.push({ key: 'EXECUTE_DATA', label: '下载原导出' });
    } else if (executionStatus === 'BODIES_DELETED') {
      actions.push({ key: 'EXECUTE_DATA', label: '恢复/清理' });
    }
  }
  const open = state === 'REQUESTED' || state === 'ACCEPTED';
  // Once an execution status exists, even the person who registered the request can't withdraw it.
  if (open && !executionStatus && actorId === userId) {
    actions.push({ key: 'CANCEL_REQUEST', label: '撤销' });
  }
  return actions;
}
