/*
 * Carries out one action on a document for one user. Actions that lead to a new status are checked
 * against what the book allows and against the user's page codes, prepared, and then recorded as a
 * move. The others, such as reading, commenting and liking, need an open document, leave its
 * status alone and are only logged. Authors and recipients are told through the shared
 * notification book. The document is changed in place, so checks have to come before the changes
 * they guard.
 */
import type { SiteNotification } from '../../../src/api/notifications';
import type {
  ContentRecordAction,
  ContentRecordStatus,
} from '../../../src/api/office/office-content';
import {
  CONTENT_ROUTE_PATHS,
  CONTENT_WRITE_CODES,
} from '../../../src/api/office/office-content-rules';
import { releaseFault } from '../../../src/api/office/report-rules';
import { directory } from '../../core/directory';
import { conflict, forbidden, invalid, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { notificationBook } from '../notifications';
import { contentBook } from './content-book';
import type { StoredContent } from './stored-content';

const day = 24 * 60 * 60 * 1000;
const DRAFT_RETENTION_DAYS = 30;

/**
 * Decides the path as well: an action listed here changes the status, any other is treated as
 * interaction.
 */
const nextStatus: Partial<Record<ContentRecordAction, ContentRecordStatus>> = {
  delete: 'DELETED',
  publish: 'PUBLISHED',
  reopen: 'DRAFT',
  restore: 'DRAFT',
  review: 'REVIEWED',
  submit: 'SUBMITTED',
  withdraw: 'WITHDRAWN',
};

/** What is done to a document: the steps of its author, and what its readers say. */
export function contentActions(gateway: Gateway) {
  const book = gateway.part(contentBook);
  const bell = gateway.part(notificationBook);
  const people = gateway.part(directory);

  return (
    document: StoredContent,
    user: GatewayUser,
    action: ContentRecordAction,
    { comment = '', commentId = '' }: { comment?: string; commentId?: string },
  ): void => {
    // Trimmed before it is measured, so blanks alone count as no text, and the trimmed form is
    // what gets stored.
    const said = String(comment).trim();
    if (['comment', 'review', 'withdraw'].includes(action) && (!said || said.length > 2000)) {
      throw invalid({ comment: '请填写1至2000字的说明。' });
    }
    // Leaves before the check for an open document, which would not suit a draft or a deleted one.
    // That path records the step itself and doesn't reach the log below.
    if (nextStatus[action]) return moveOn(document, user, action, said);
    if (!book.isOpen(document)) throw conflict('当前状态不能互动。');
    if (action === 'read') confirmRead(document, user);
    else if (action === 'comment') {
      const createdAt = gateway.clock.iso();
      const id = crypto.randomUUID();
      // Who received an earlier version alone can't open it any more.
      const talking = document.recipients
        .map(({ userId }) => userId)
        .filter((id) => document.comments.some(({ userId }) => userId === id));
      document.comments.push({ content: said, createdAt, id, userId: user.id });
      const title = `${people.nameOf(user.id)}评论了“${document.title}”`;
      // The owner may also be among those talking, and the commenter is often one of them; the
      // notification book drops duplicates and the one who acts.
      tell(document, user, [document.ownerUserId, ...talking], { category: 'MENTION', title });
    } else if (action === 'delete-comment') {
      const found = document.comments.find(({ id }) => id === commentId);
      // Covers both cases at once: an unknown comment and one written by somebody else are
      // answered alike.
      if (found?.userId !== user.id) throw notFound();
      document.comments = document.comments.filter((other) => other !== found);
    } else if (action === 'like' || action === 'unlike') {
      // The user's like is taken out first in both cases, so liking twice still counts once.
      const others = document.likes.filter((userId) => userId !== user.id);
      document.likes = action === 'like' ? [...others, user.id] : others;
    } else throw notFound();
    book.log(document, user, action);
  };

  function moveOn(
    document: StoredContent,
    user: GatewayUser,
    action: ContentRecordAction,
    said: string,
  ): void {
    expectAllowed(document, user, action);
    if (action === 'publish' || action === 'submit') release(document, user);
    if (action === 'delete') {
      // Read once so that both times fit together: `retainUntil` lies exactly 30 days, or
      // 2,592,000,000 ms, after `at`.
      const now = gateway.clock.now();
      const retainUntil = new Date(now + DRAFT_RETENTION_DAYS * day).toISOString();
      document.deleted = { at: new Date(now).toISOString(), by: user.id, retainUntil };
    }
    if (action === 'restore') {
      // Has to pass before the deletion mark is cleared; if it throws, the document is still
      // deleted.
      book.expectFreePeriod(document);
      document.deleted = null;
    }
    if (action === 'review') {
      const own = document.recipients.find(({ userId }) => userId === user.id);
      const at = gateway.clock.iso();
      // A reviewer who never confirmed reading gets the time of the review as `readAt`; an earlier
      // reading time is kept.
      Object.assign(own ?? {}, { readAt: own?.readAt ?? at, reviewComment: said, reviewedAt: at });
      const title = `${people.nameOf(user.id)}已批阅您的员工报告：${document.title}`;
      tell(document, user, [document.ownerUserId], { category: 'TASK', title });
    }
    document.status = nextStatus[action] ?? document.status;
    book.move(document, user, action, said);
  }

  function expectAllowed(
    document: StoredContent,
    user: GatewayUser,
    action: ContentRecordAction,
  ): void {
    const { kind, ownerUserId, status } = document;
    const { canEdit, canReview, canWithdraw } = book.answerOf(document, user);
    const mine = ownerUserId === user.id;
    // Asked first, because the table below would allow restoring any deleted document of one's
    // own, expired or not.
    if (action === 'restore' && mine && book.isExpired(document)) {
      throw conflict('已超过保留期，不能恢复。', 'RESTORE_RETENTION_EXPIRED');
    }
    // An action missing here counts as not allowed. Publishing and submitting exclude each other:
    // reports are submitted, the other kinds published.
    const allowed: Partial<Record<ContentRecordAction, boolean>> = {
      delete: canEdit,
      publish: canEdit && kind !== 'REPORT',
      reopen: mine && status === 'WITHDRAWN',
      restore: mine && status === 'DELETED',
      review: canReview,
      submit: canEdit && kind === 'REPORT',
      withdraw: canWithdraw,
    };
    if (!allowed[action]) throw conflict('状态已变化，请刷新后重试。');
    const code = action === 'review' ? 'CRM_REPORT_REVIEW' : CONTENT_WRITE_CODES[kind];
    // The state is judged before the permission, so an action that fails both is answered as a
    // conflict. A page the user lacks has no codes and is refused too.
    if (!user.pages[CONTENT_ROUTE_PATHS[kind]]?.includes(code)) throw forbidden();
  }

  /** From now on its recipients are fixed, and each of them is told. */
  function release(document: StoredContent, user: GatewayUser): void {
    const { kind, recipients, title } = document;
    // Unknown members count as gone, just like inactive ones. All checks here precede the loop, so
    // nobody is told of a release that fails.
    const gone = recipients.filter(({ userId }) => !people.member(userId)?.active);
    if (gone.length > 0) throw invalid({ recipients: '有接收人已离职，请移除后再提交。' });
    const fault = releaseFault(
      kind,
      recipients.map((recipient) => ({ reviews: book.reviews(recipient) })),
    );
    if (fault) throw invalid({ recipients: fault });
    const author = people.nameOf(user.id);
    for (const recipient of recipients) {
      // Clears the marks of an earlier round, as a document withdrawn and reopened can be released
      // again and must then be read and reviewed anew.
      Object.assign(recipient, { readAt: null, reviewComment: null, reviewedAt: null });
      const waits = book.reviews(recipient) ? '，等待您批阅' : '';
      const news = {
        ANNOUNCEMENT: { category: 'ANNOUNCEMENT', title },
        LOG: { category: 'MENTION', title: `${author}发布了工作日志：${title}` },
        REPORT: { category: 'TASK', title: `${author}提交了员工报告${waits}：${title}` },
      } as const;
      // Told one by one because the text differs: only recipients who review a report read that it
      // waits for them.
      tell(document, user, [recipient.userId], news[kind]);
    }
  }

  function tell(
    { id, kind }: StoredContent,
    user: GatewayUser,
    concerned: readonly string[],
    news: Pick<SiteNotification, 'category' | 'title'>,
  ): void {
    // Leads to the page of the document's kind with the document itself named in the query.
    const targetPath = `${CONTENT_ROUTE_PATHS[kind]}?entityId=${id}`;
    bell.tell(user.id, concerned, { ...news, targetPath });
  }

  function confirmRead({ recipients }: StoredContent, user: GatewayUser): void {
    const own = recipients.find(({ userId }) => userId === user.id);
    if (!own) throw forbidden();
    // Only the first confirmation sets the time; later ones keep it.
    own.readAt ??= gateway.clock.iso();
  }
}
