import type { RetentionPolicy } from '@/shared/retention-policy';

import { encodePathSegment } from '../path-segment';
import { CRM_CREATION_CONFIG, requestClient } from '../request';

/** The retention rules in force. */
export interface GovernanceRecord {
  policy: RetentionPolicy;
  /** Empty for the rules that every tenant starts with. */
  publishedAt: string;
  tenantId: string;
  version: number;
}

export interface RetentionPolicyWrite {
  expectedVersion: number;
  policy: RetentionPolicy;
  reason: string;
  requestId: string;
}

/** A download, an export or a change of attachments by the user. */
export interface GovernanceAuditEntry {
  action_type: string;
  entity_kind: string;
  happened_at: string;
  item_count: number;
  reason?: null | string;
}

/** Some of the user's expired audit entries; all but the cursor is only saved. */
export interface GovernanceArchiveBatch {
  nextCursor?: null | string;
}

const PATH = '/v1/tenant-configuration/governance';

export const getGovernanceApi = () => requestClient.get<GovernanceRecord>(PATH);

export const publishGovernanceApi = (write: RetentionPolicyWrite) =>
  requestClient.put<GovernanceRecord>(`${PATH}/publish`, write, CRM_CREATION_CONFIG);

export const getGovernanceReceiptApi = (requestId: string) =>
  requestClient.get<{ found: boolean }>(`${PATH}/requests/${encodePathSegment(requestId)}`);

export const listGovernanceAuditApi = () =>
  requestClient.get<GovernanceAuditEntry[]>('/v1/governance-audit');

export const archiveExpiredAuditApi = (reason: string, cursor: null | string) =>
  requestClient.post<GovernanceArchiveBatch>('/v1/governance-audit/archive-expired', {
    cursor,
    reason,
  });
