/*
 * Holds the audit entries of all users in one list in memory, filled with samples at the start and
 * extended by each note. Ids rise in the order in which entries were added, and a single counter
 * serves both samples and later notes.
 */
import type { GovernanceAuditEntry } from '../../../src/api/configuration/governance';
import type { Gateway, GatewayUser } from '../../core/types';

interface NotedEntry extends GovernanceAuditEntry {
  id: number;
  userId: string;
}

const day = 24 * 60 * 60 * 1000;

/** What people downloaded, exported and did with attachments. Services write it down here. */
export function governanceAudit(gateway: Gateway) {
  // Entries are added user by user, so the list as a whole is not in order of time; only the
  // entries of one user are.
  const entries = gateway.users.flatMap((user, index) =>
    user.tenantId === gateway.users[0]?.tenantId ? seedEntries(user, index) : [],
  );
  let lastId = 0;
  // Samples arrive with id 0 and get 1, 2, 3 and so on here, so the first note continues after the
  // last sample.
  entries.forEach((entry) => (entry.id = lastId += 1));

  function note(
    user: GatewayUser,
    entry: Pick<GovernanceAuditEntry, 'action_type' | 'entity_kind' | 'reason'>,
    itemCount = 1,
  ) {
    lastId += 1;
    entries.push({
      ...entry,
      happened_at: gateway.clock.iso(),
      id: lastId,
      item_count: itemCount,
      userId: user.id,
    });
  }

  function seedEntries({ id: userId }: GatewayUser, index: number): NotedEntry[] {
    return Array.from({ length: 36 }, (_, nth) => {
      // Adding the user's index makes each user start at a different sample.
      const sample = samples[(nth + index) % samples.length] ?? samples[0];
      // Every five weeks, the oldest three and a half years ago.
      const at = gateway.clock.now() - ((36 - nth) * 35 + index) * day;
      return { ...sample, happened_at: new Date(at).toISOString(), id: 0, userId };
    });
  }

  /** Oldest first. */
  const of = (userId: string) => entries.filter((entry) => entry.userId === userId);

  return { note, of };
}

const samples = [
  {
    action_type: 'DOWNLOAD_PREPARED',
    entity_kind: '客户',
    item_count: 1,
    reason: '核对设备技术参数',
  },
  { action_type: 'UPLOAD', entity_kind: '客户', item_count: 1, reason: '补充年度采购数量' },
  {
    action_type: 'LEAD_EXPORT_DOWNLOAD',
    entity_kind: '线索',
    item_count: 128,
    reason: '季度线索复盘',
  },
  { action_type: 'DELETE', entity_kind: '跟进记录', item_count: 1, reason: '重复上传' },
  {
    action_type: 'BI_EXPORT_PREPARED',
    entity_kind: '经营驾驶舱',
    item_count: 1,
    reason: '月度经营会材料',
  },
  {
    action_type: 'IMPORT_REPORT_DOWNLOAD',
    entity_kind: '线索导入',
    item_count: 1,
    reason: '核对未通过的导入行',
  },
  { action_type: 'RESTORE', entity_kind: '客户', item_count: 1, reason: '误删，仍需使用' },
] as const;
