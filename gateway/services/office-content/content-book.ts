/*
 * Keeps a gateway's office documents in one map, filled from the seed when the book is made, and
 * hands out functions that close over it. Reading goes through one visibility test, so what a user
 * may not see is left out of lists and answers as not found. Writing runs in a fixed order: check
 * the text, check the period, change the stored object, then raise its version and log it. Lookups
 * return the stored objects themselves, so a caller that changes one changes the book. What
 * clients get is a separate answer built for one user.
 */
import type {
  ContentDraft,
  ContentRecord,
  ContentRecordKind,
  ContentRecordStatus,
} from '../../../src/api/office/office-content';
import { CONTENT_ROUTE_PATHS } from '../../../src/api/office/office-content-rules';
import { PERIOD_TAKEN_TEXT, takesPeriod } from '../../../src/api/office/report-rules';
import { directory } from '../../core/directory';
import { conflict, notFound } from '../../core/error';
import { reaches } from '../../core/page-rights';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { moveVersion } from '../../core/version';
import { notificationBook } from '../notifications';
import { contentText } from './content-text';
import { seedContent } from './content-seed';
import type { StoredContent, StoredRecipient } from './stored-content';

const open: readonly ContentRecordStatus[] = ['PUBLISHED', 'REVIEWED', 'SUBMITTED'];

/**
 * The one book of work logs, announcements and staff reports. Until it is published, and once it is
 * withdrawn, a document exists for its author alone. Its version moves with its text and status, not
 * with what others say about it: else readers would refuse each other's work.
 */
export function contentBook(gateway: Gateway) {
  const people = gateway.part(directory);
  const documents = new Map(seedContent(gateway).map((document) => [document.id, document]));
  // The callback looks in the map when a text is checked, so logs added later can be referred to
  // as well. It hands over the visibility rule without `contentText` having to know the book.
  const checkedText = contentText(gateway, (id, user) => exists(documents.get(id), user));

  return {
    add,
    answerOf,
    change,
    expectFreePeriod,
    isExpired,
    isOpen,
    log,
    move,
    of,
    own,
    reviews,
    tellOfLeaver,
  };

  // The tenant comes first, so no later rule can open a document across tenants. The author sees
  // it in every status, even when deleted; a recipient sees it just while it is open.
  function exists(document: StoredContent | undefined, user: GatewayUser): boolean {
    if (document?.tenantId !== user.tenantId) return false;
    if (document?.ownerUserId === user.id || isLeftTo(document, user)) return true;
    return isOpen(document) && isRecipient(document, user.id);
  }

  /** What somebody announced who has left since is withdrawn by the administrators. */
  function isLeftTo({ kind, ownerUserId, status }: StoredContent, user: GatewayUser): boolean {
    // WITHDRAWN is included so that the administrator who withdrew the announcement can still read
    // it afterwards.
    const announced = kind === 'ANNOUNCEMENT' && ['PUBLISHED', 'WITHDRAWN'].includes(status);
    // Comparing with `false` leaves out an owner whom the directory does not know: an unknown
    // account does not count as one that has left.
    return announced && isAdministrator(user) && people.member(ownerUserId)?.active === false;
  }

  /** The documents that a user may read, the last changed ones first */
  function of(user: GatewayUser): StoredContent[] {
    return [...documents.values()]
      .filter((document) => exists(document, user))
      .sort((one, other) => other.updatedAt.localeCompare(one.updatedAt));
  }

  function own(id: string | undefined, user: GatewayUser): StoredContent {
    const document = documents.get(id ?? '');
    if (document && exists(document, user)) return document;
    // Their notification still leads here.
    if (isWithdrawnFrom(document, user)) {
      throw notFound('内容已撤回，不能再查看。', 'CONTENT_WITHDRAWN');
    }
    throw notFound();
  }

  // Goes by the audit trail and not by the status, so an earlier withdrawal still counts after the
  // status has moved on. Somebody who is not a recipient gets the plain not found and learns
  // nothing of the withdrawal.
  function isWithdrawnFrom(document: StoredContent | undefined, user: GatewayUser): boolean {
    const withdrawn = document?.audits.some(({ action }) => action === 'withdraw') ?? false;
    return withdrawn && document !== undefined && isRecipient(document, user.id);
  }

  function add(kind: ContentRecordKind, user: GatewayUser, draft: ContentDraft): StoredContent {
    // The checked text is spread first, so that the owner, status, tenant and version set below
    // win over it.
    const document: StoredContent = {
      ...checkedText(kind, user, draft),
      audits: [],
      comments: [],
      deleted: null,
      id: crypto.randomUUID(),
      kind,
      likes: [],
      ownerUserId: user.id,
      status: 'DRAFT',
      tenantId: user.tenantId ?? '',
      updatedAt: gateway.clock.iso(),
      version: 1,
    };
    // Runs before the document enters the map: a refused report leaves nothing behind, and a new
    // one is not compared with itself.
    expectFreePeriod(document);
    log(document, user, 'create');
    documents.set(document.id, document);
    return document;
  }

  function change(document: StoredContent, user: GatewayUser, draft: ContentDraft): void {
    if (!answerOf(document, user).canEdit) throw conflict('只有草稿可以修改。');
    // The references held so far are passed along, so an edit does not fail because a log chosen
    // earlier has been withdrawn since.
    const text = checkedText(document.kind, user, draft, document.references);
    // Checks a merged copy, so that a conflict leaves the stored draft as it was.
    expectFreePeriod({ ...document, ...text });
    Object.assign(document, text);
    move(document, user, 'edit');
  }

  /** Everybody reports once on a period. */
  function expectFreePeriod(report: StoredContent): void {
    // Looks through the author's own reports and leaves it to `takesPeriod` whether one of them
    // occupies the period. Other kinds pass, whatever is found.
    const taken = [...documents.values()].some(
      (other) =>
        other.kind === 'REPORT' &&
        other.ownerUserId === report.ownerUserId &&
        takesPeriod(other, report),
    );
    if (report.kind === 'REPORT' && taken) throw conflict(PERIOD_TAKEN_TEXT);
  }

  /** After a change of the text or the status */
  function move(document: StoredContent, user: GatewayUser, action: string, comment = ''): void {
    // Clients send back the version they saw, and the routes compare it through `expectVersion`.
    // Submitting a new report takes it from 1 to 2, so a second request that still carries 1 no
    // longer matches.
    document.version += 1;
    moveVersion(gateway, document);
    log(document, user, action, comment);
  }

  function log({ audits }: StoredContent, user: GatewayUser, action: string, comment = ''): void {
    // The newest entry stands first; the seed builds its trails in the same order.
    audits.unshift({ action, actorUserId: user.id, comment, createdAt: gateway.clock.iso() });
  }

  function isExpired({ deleted }: StoredContent): boolean {
    // The end of the retention itself counts as expired, and a document that was not deleted does
    // not expire.
    return deleted !== null && Date.parse(deleted.retainUntil) <= gateway.clock.now();
  }

  /** Whether a recipient may review reports, and still works here. */
  function reviews({ userId }: Pick<StoredRecipient, 'userId'>): boolean {
    const granted = reaches(gateway, userId, CONTENT_ROUTE_PATHS.REPORT, 'CRM_REPORT_REVIEW');
    return granted && people.member(userId)?.active === true;
  }

  /** The author hears of a report that nobody reviews once somebody has left. */
  function tellOfLeaver(userId: string): void {
    for (const document of documents.values()) {
      const { id, ownerUserId, recipients, status, title } = document;
      if (status !== 'SUBMITTED' || !isRecipient(document, userId)) continue;
      // One remaining recipient who can review is enough to keep quiet.
      if (recipients.some(reviews)) continue;
      gateway.part(notificationBook).tell(userId, [ownerUserId], {
        category: 'TASK',
        targetPath: `${CONTENT_ROUTE_PATHS.REPORT}?entityId=${id}`,
        title: `${nameOf(userId)}已离职，请撤回员工报告后另选批阅人：${title}`,
      });
    }
  }

  function nameOf(userId: string): string {
    return people.nameOf(userId) ?? '';
  }

  function answerOf(document: StoredContent, user: GatewayUser): ContentRecord {
    const { id: userId } = user;
    // Takes out what must not reach the client as it is stored: the tenant is dropped, and the ids
    // behind audits, remarks and likes become names, a count and a flag. A new field of
    // `StoredContent` goes out through `rest` unless it is taken out here too.
    const { audits, comments, deleted, likes, recipients, tenantId: _, ...rest } = document;
    const { ownerUserId, status } = document;
    const mine = ownerUserId === userId;
    return {
      ...rest,
      audits: audits.map(({ actorUserId, ...audit }) => ({
        ...audit,
        actorName: nameOf(actorUserId),
      })),
      canEdit: mine && status === 'DRAFT',
      canInteract: isOpen(document),
      canRestore: mine && status === 'DELETED' && !isExpired(document),
      canReview: status === 'SUBMITTED' && isRecipient(document, userId),
      canWithdraw:
        (mine || isLeftTo(document, user)) && (status === 'PUBLISHED' || status === 'SUBMITTED'),
      comments: comments.map(({ userId: author, ...comment }) => ({
        ...comment,
        canDelete: author === userId && isOpen(document),
        name: nameOf(author),
      })),
      deletedAt: deleted?.at,
      deletedBy: deleted?.by,
      liked: likes.includes(userId),
      likes: likes.length,
      ownerName: nameOf(ownerUserId),
      recipients: recipients.map((recipient) => ({
        ...recipient,
        name: nameOf(recipient.userId),
        ...(document.kind === 'REPORT' && { reviews: reviews(recipient) }),
      })),
      restoreExpired: isExpired(document),
      retainUntil: deleted?.retainUntil,
    };
  }
}

/** Those who received it may read it, and talk about it. */
const isOpen = ({ status }: StoredContent): boolean => open.includes(status);

const isRecipient = ({ recipients }: StoredContent, userId: string): boolean =>
  recipients.some((recipient) => recipient.userId === userId);
