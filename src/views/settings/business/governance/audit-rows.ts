/*
 * Gives audit actions their display names and filters audit entries by keyword. The two are
 * separate: the filter sees the raw codes, so a displayed label finds nothing unless kind or
 * reason holds it too.
 */
import type { GovernanceAuditEntry } from '@/api/configuration/governance';
import { matchesKeyword } from '@/shared/search-text';

const GOVERNANCE_AUDIT_ACTION_LABELS: ReadonlyMap<string, string> = new Map([
  ['AUDIT_ARCHIVE_PREPARED', '本人到期审计归档响应生成'],
  ['UPLOAD', '上传'],
  ['DOWNLOAD_PREPARED', '下载响应生成'],
  ['DELETE', '软删除'],
  ['RESTORE', '恢复'],
  ['PURGE', '到期清理'],
  ['BI_EXPORT_PREPARED', 'BI导出响应生成'],
  ['LEAD_EXPORT_DOWNLOAD', '线索导出下载'],
  ['IMPORT_REPORT_DOWNLOAD', '导入报告下载'],
]);

/**
 * A code without a label is shown as it stands.
 */
export const auditActionLabel = (action: string) =>
  GOVERNANCE_AUDIT_ACTION_LABELS.get(action) ?? action;

/** Looks into the codes of the actions, not into their labels. */
export function matchingAudit(
  entries: readonly GovernanceAuditEntry[],
  filter: string,
): GovernanceAuditEntry[] {
  return entries.filter(({ action_type: action, entity_kind: kind, reason }) =>
    matchesKeyword([`${kind} ${action} ${reason ?? ''}`], filter),
  );
}
