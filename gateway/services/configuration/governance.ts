/*
 * Serves a tenant's retention rules and the caller's own audit entries. Publishing checks the
 * reason, the allowed range and the expected version before it replaces the rules with the next
 * version. Those rules then decide which entries the archive route hands out, page by page, and
 * that route writes an audit entry about itself.
 */
import type {
  GovernanceArchiveBatch,
  GovernanceAuditEntry,
  GovernanceRecord,
  RetentionPolicyWrite,
} from '../../../src/api/configuration/governance';
import { isValidRetention } from '../../../src/shared/retention-policy';
import { checkedReason } from '../../core/checked-reason';
import { conflict, invalid } from '../../core/error';
import { cursorPageOf } from '../../core/paging';
import { findReceipt } from '../../core/receipt-answer';
import type { Gateway } from '../../core/types';
import { governanceAudit } from './governance-audit';
import { governanceBook } from './governance-book';

const base = '/crm-api/v1/tenant-configuration/governance';
const auditPath = '/crm-api/v1/governance-audit';
const pages = ['/settings/business'];
const publishers = { buttons: ['CRM_CONFIG_PUBLISH'], pages };
const day = 24 * 60 * 60 * 1000;

export function registerGovernance(gateway: Gateway): void {
  const book = gateway.part(governanceBook);
  const audit = gateway.part(governanceAudit);

  gateway.get<never, GovernanceRecord>(base, ({ tenantId }) => book.of(tenantId), { pages });

  gateway.put<RetentionPolicyWrite, GovernanceRecord>(
    `${base}/publish`,
    ({ body, tenantId }) => {
      checkedReason(body.reason);
      if (!isValidRetention(body.policy)) throw invalid({}, '保留期超出允许的范围。');
      const { version } = book.of(tenantId);
      // A tenant that never published is at version 1, so its first publication expects 1 and
      // creates 2.
      if (body.expectedVersion !== version) throw conflict('保留规则已更新，请刷新核对后再发布。');
      const { policy } = body;
      const next = { policy, publishedAt: gateway.clock.iso(), tenantId, version: version + 1 };
      book.publish(next);
      return next;
    },
    publishers,
  );

  gateway.get<never, { found: boolean }>(
    `${base}/requests/:requestId`,
    ({ params, user }) => {
      // The path is part of the search, so only a publication counts as found.
      const wanted = { path: `${base}/publish`, requestId: params.requestId };
      return { found: Boolean(findReceipt(gateway, user, wanted)) };
    },
    { pages },
  );

  // Takes the last 200 entries and turns them round, newest first; id and userId are left out of
  // the answer.
  gateway.get<never, GovernanceAuditEntry[]>(
    auditPath,
    ({ user }) =>
      audit
        .of(user.id)
        .slice(-200)
        .reverse()
        .map(({ id, userId, ...entry }) => entry),
    { pages },
  );

  /** Copies the caller's expired entries; they stay. */
  gateway.post<{ cursor: null | string; reason: string }, GovernanceArchiveBatch>(
    `${auditPath}/archive-expired`,
    ({ body, tenantId, user }) => {
      const reason = checkedReason(body.reason);
      const { auditRetentionDays } = book.of(tenantId).policy;
      const expiredBefore = new Date(gateway.clock.now() - auditRetentionDays * day).toISOString();
      // ISO texts in UTC sort like the times they stand for, so comparing them as text is enough.
      // With 1095 days of retention, samples from 1260 to 1120 days ago count as expired for the
      // first user, and the one from 1085 days ago does not.
      const expired = audit.of(user.id).filter((entry) => entry.happened_at < expiredBefore);
      // Up to 1000 entries per call; a null cursor is left out, which asks for the first page.
      const query = new URLSearchParams({
        limit: '1000',
        ...(body.cursor && { cursor: body.cursor }),
      });
      const { items, nextCursor } = cursorPageOf(expired, query, ({ id }) => String(id));
      const kind = { action_type: 'AUDIT_ARCHIVE_PREPARED', entity_kind: '审计', reason };
      // Noted after the page is cut and once per call, so an archive of three pages leaves three
      // entries, each with its own count.
      audit.note(user, kind, items.length);
      return { entries: items, expiredBefore, nextCursor };
    },
    publishers,
  );
}
