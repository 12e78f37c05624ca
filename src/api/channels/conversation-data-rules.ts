/*
 * Holds the display labels and pure rules for executing data requests on a conversation. One rule
 * turns a request's kind and last execution status into the modes still open; another accepts a
 * preview when it echoes the tenant, conversation, revision and scope asked for and stays within
 * fixed limits. Nothing here sends requests or keeps state.
 */
import type {
  DataExecutionMode,
  DataExecutionPreview,
  DataExecutionScope,
  DataExecutionStatus,
  ExecutableRequest,
} from './conversation-data';

/**
 * The `Record` type makes a new mode fail to compile until it has a label.
 */
export const DATA_EXECUTION_MODE_LABELS: Readonly<Record<DataExecutionMode, string>> = {
  DELETE: '删除消息正文',
  DOWNLOAD: '重新下载原导出',
  EXPORT: '导出文本消息',
  PURGE: '清理到期恢复材料',
  RESTORE: '恢复原批次正文',
  REVIEW: '完成保留审查',
};

export const DATA_EXECUTION_STATUS_LABELS: Readonly<Record<DataExecutionStatus, string>> = {
  BODIES_DELETED: '正文已删除，可在期限内恢复',
  EXPORT_PREPARED: '导出响应已准备',
  EXPORT_REBUILT: '原导出响应已重建',
  MATERIAL_PURGED: '恢复材料已清理',
  RESTORED: '正文已恢复',
  REVIEW_COMPLETED: '保留审查已完成',
};

/** What one execution takes */
const MOST_MESSAGES = 500;
/**
 * 2,097,152 bytes; a preview of exactly that size still passes, one byte more does not.
 */
const MOST_BYTES = 2 * 1024 * 1024;

/** What an accepted request still allows; the first is the usual one. */
export function dataExecutionModes({
  executionStatus,
  kind,
}: Pick<ExecutableRequest, 'executionStatus' | 'kind'>): DataExecutionMode[] {
  // The status checks must precede the kind checks, otherwise an executed request would be offered
  // its first execution again. Without a status, control falls through to the kind.
  if (executionStatus?.startsWith('EXPORT_')) return ['DOWNLOAD'];
  if (executionStatus === 'BODIES_DELETED') return ['RESTORE', 'PURGE'];
  // Reached by `RESTORED`, `MATERIAL_PURGED` and `REVIEW_COMPLETED`, which leave nothing to do.
  if (executionStatus) return [];
  if (kind === 'DELETE') return ['DELETE'];
  return kind === 'EXPORT' ? ['EXPORT'] : ['REVIEW'];
}

/** These work on what was executed before, whatever the form says. */
export const isBatchFixed = (mode: DataExecutionMode): boolean =>
  ['DOWNLOAD', 'PURGE', 'RESTORE'].includes(mode);

/** The preview is the answer to this very question, and within what one execution takes. */
export function isDataPreviewInScope(
  preview: DataExecutionPreview,
  tenantId: string,
  conversationId: string,
  revision: number,
  scope: DataExecutionScope,
): boolean {
  const { bytes, count, fingerprint, policy, scope: echoed } = preview;
  // Both bounds are inclusive, and `isSafeInteger` turns away NaN, fractions and numbers sent as
  // strings.
  const isWithin = (value: number, least: number, most: number) =>
    Number.isSafeInteger(value) && value >= least && value <= most;
  // Compares instants, so another offset or precision in the echoed text does not matter; an
  // unparsable date gives NaN and never matches, not even itself.
  const isSameMoment = (one: string, other: string) => Date.parse(one) === Date.parse(other);
  return (
    preview.tenantId === tenantId &&
    policy.tenantId === tenantId &&
    preview.conversationId === conversationId &&
    preview.revision === revision &&
    isWithin(policy.version, 0, Number.MAX_SAFE_INTEGER) &&
    isWithin(policy.messageRetentionDays, 30, 3650) &&
    isWithin(policy.recoveryDays, 1, 365) &&
    echoed.targetRequestId === scope.targetRequestId &&
    echoed.mode === scope.mode &&
    echoed.expiredOnly === scope.expiredOnly &&
    isSameMoment(echoed.from, scope.from) &&
    isSameMoment(echoed.to, scope.to) &&
    isWithin(count, 0, MOST_MESSAGES) &&
    isWithin(bytes, 0, MOST_BYTES) &&
    /^[\da-f]{64}$/.test(fingerprint)
  );
}
