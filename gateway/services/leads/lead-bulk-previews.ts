/*
 * Deletes leads in bulk in two steps: one request sorts the asked leads into deletable and blocked
 * and keeps the outcome as a preview, another executes that preview once. Execution goes by the
 * stored preview, not by a new list of ids, and deletes a lead only if it is unchanged since and
 * the user may still delete it. Previews are kept in a map, belong to the user who made them and
 * can be executed for fifteen minutes.
 */
import type { LeadBulkPreview } from '../../../src/api/sales/leads';
import { conflict, notFound } from '../../core/error';
import type { Gateway } from '../../core/types';
import { notificationBook } from '../notifications';
import { leadBook } from './lead-book';

const root = '/crm-api/v1/lead-bulk-previews';
const writers = { buttons: ['CRM_LEAD_WRITE'] };
const lifetime = 15 * 60 * 1000;

interface StoredPreview extends LeadBulkPreview {
  blockedIds: string[];
  userId: string;
  /** Of the leads that may be deleted, as they were previewed. */
  versions: Map<string, string>;
}

/** A preview fixes what its one execution may delete. */
export function registerLeadBulkPreviews(gateway: Gateway): void {
  const book = gateway.part(leadBook);
  const previews = new Map<string, StoredPreview>();

  // Takes the three internal fields out, so clients see the counts but not the ids behind them
  // until results are filled in.
  const answer = ({ blockedIds, userId, versions, ...preview }: StoredPreview): LeadBulkPreview =>
    preview;

  function own(id: string | undefined, userId: string): StoredPreview {
    const preview = previews.get(id ?? '');
    // Somebody else's preview is answered like one that does not exist.
    if (preview?.userId !== userId) throw notFound();
    return preview;
  }

  gateway.post<{ ids: string[] }, LeadBulkPreview>(
    root,
    ({ body, user }) => {
      // The set drops repeated ids. Ids that are unknown or not readable are left out of matched
      // without a word: of five asked with one unreadable, matched is 4.
      const asked = new Set(body.ids);
      const found = book
        .ofTenant(user.tenantId ?? '')
        .filter((stored) => asked.has(stored.lead.id) && book.accessOf(stored, user).canRead);
      const eligible = found.filter((stored) => book.actionsOf(stored, user).delete);
      const blocked = found.filter((stored) => !eligible.includes(stored));
      const preview: StoredPreview = {
        blocked: blocked.length,
        blockedIds: blocked.map(({ lead }) => lead.id),
        eligible: eligible.length,
        expiresAt: new Date(gateway.clock.now() + lifetime).toISOString(),
        id: crypto.randomUUID(),
        matched: found.length,
        processed: 0,
        results: {},
        state: 'READY',
        userId: user.id,
        versions: new Map(eligible.map(({ lead }) => [lead.id, lead.updatedAt])),
      };
      previews.set(preview.id, preview);
      return answer(preview);
    },
    writers,
  );

  gateway.get<never, LeadBulkPreview>(`${root}/:id`, ({ params, user }) =>
    answer(own(params.id, user.id)),
  );

  gateway.post<never, LeadBulkPreview>(
    `${root}/:id/execute`,
    ({ params, user }) => {
      const preview = own(params.id, user.id);
      // Asked before the expiry, so a second attempt is answered as already executed even after
      // the fifteen minutes.
      if (preview.state === 'DONE') throw conflict('该批量任务已执行。');
      if (Date.parse(preview.expiresAt) <= gateway.clock.now())
        throw conflict('预览已过期，请重新预览。');
      // Counts deletions per owner, so that an owner gets one message with a number instead of one
      // for each lead.
      const deleted = new Map<null | string, number>();
      for (const [id, version] of preview.versions) {
        const stored = book.leads.get(id);
        const unchanged = stored?.lead.updatedAt === version;
        // Version and permission are both asked again, because a user's rights can change without
        // the lead being touched.
        const deletable = stored && unchanged && book.actionsOf(stored, user).delete;
        if (deletable) {
          book.remove(stored, user);
          const { ownerUserId } = stored.lead;
          deleted.set(ownerUserId, (deleted.get(ownerUserId) ?? 0) + 1);
        }
        // A lead that fails the check is noted and skipped; the others are still deleted.
        preview.results[id] = deletable ? 'DELETED' : '资料已变化，未删除';
      }
      for (const [ownerUserId, count] of deleted) {
        gateway.part(notificationBook).tell(user.id, [ownerUserId], {
          category: 'TASK',
          targetPath: '/sales/leads',
          title: `您的 ${count} 条线索已由${user.name}删除，保留期内可以恢复`,
        });
      }
      for (const id of preview.blockedIds) preview.results[id] = '状态或权限不允许，未删除';
      // Every matched lead was either eligible or blocked, and both groups have a result by now.
      preview.processed = preview.matched;
      preview.state = 'DONE';
      return answer(preview);
    },
    writers,
  );
}
