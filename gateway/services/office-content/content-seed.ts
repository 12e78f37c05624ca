/*
 * Builds the documents a gateway starts with, dated backwards from its clock so that they look
 * equally recent whenever it is opened. Samples are kept if their author is a user of this
 * gateway, and each tenant gets its own announcements. Both take their defaults from one base
 * document and then add audit entries at the front, so those calls have to run from the oldest
 * event to the newest. The book puts the result into its map.
 */
import { CONTENT_ROUTE_PATHS } from '../../../src/api/office/office-content-rules';
import { reportPeriod } from '../../../src/api/office/report-rules';
import { shanghaiToday } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import { holdsPage } from '../../core/page-rights';
import { staff } from '../../core/people';
import { isAdministrator } from '../../core/rights';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { ANNOUNCEMENTS, CONTENT_SAMPLES } from './content-samples';
import type { ContentSample, Who } from './content-samples';
import type { StoredContent, StoredRecipient } from './stored-content';

const hour = 60 * 60 * 1000;
const day = 24 * hour;
/**
 * The action that takes each kind out of its draft, as it is written in the audit trail.
 */
const steps = { ANNOUNCEMENT: 'publish', LOG: 'publish', REPORT: 'submit' } as const;

/** The id of a sample of `CONTENT_SAMPLES`, by its place there */
export const contentSample = (index: number): string => seedId('office content', index);

/** The documents that stand at the start */
export function seedContent(gateway: Gateway): StoredContent[] {
  const people = gateway.part(directory);
  const now = gateway.clock.now();
  const iso = (at: number) => new Date(at).toISOString();
  const known = ({ who }: ContentSample) => gateway.users.some(({ id }) => id === staff[who].id);
  // A user without a tenant yields an empty array, which `flatMap` drops; the set then leaves one
  // entry for each tenant.
  const tenants = new Set(gateway.users.flatMap(({ tenantId }) => tenantId ?? []));

  // Samples are dropped after they got their index, so the ids from `contentSample` and the
  // `source` places hold even if some authors are unknown here.
  return [
    ...CONTENT_SAMPLES.flatMap((sample, index) => (known(sample) ? document(sample, index) : [])),
    ...[...tenants].flatMap(announcements),
  ];

  function document(sample: ContentSample, index: number): StoredContent {
    const { daysAgo, kind, period = 'DAILY', sentTo = {}, source, status, who } = sample;
    const at = now - daysAgo * day;
    const [first, last] = reportPeriod(period, shanghaiToday(at));
    // The first recipient whose entry is a text is the reviewer; `true` and `false` tell merely
    // whether somebody has read it.
    const reviewer = Object.entries(sentTo).find(([, read]) => typeof read === 'string')?.[0];
    // Remarks follow at intervals of an hour after `at`, and those who read it did so two hours
    // after.
    const written = base(staff[who], at, {
      comments: (sample.comments ?? []).map(([author, content], nth) => ({
        content,
        createdAt: iso(at + (nth + 1) * hour),
        id: seedId(`remark ${index}`, nth),
        userId: staff[author].id,
      })),
      content: sample.content,
      id: contentSample(index),
      kind,
      likes: (sample.likes ?? []).map((fan) => staff[fan].id),
      nextPlan: sample.nextPlan ?? '',
      periodType: period,
      recipients: Object.entries(sentTo).map(([to, read]) =>
        recipient(staff[to as Who].id, read ? iso(at + 2 * hour) : null, read),
      ),
      references: source === undefined ? [] : [{ id: contentSample(source), kind: 'LOG' }],
      status,
      title: sample.title,
    });
    // The base document holds the single day that suits a log. A report covers a whole period
    // instead, so both of its ends are set.
    if (kind === 'REPORT') Object.assign(written, { businessDate: first, periodEnd: last });
    if (sample.toFormer) {
      // Takes the first inactive account of the author's tenant; without one the sample keeps its
      // other recipients.
      const former = people.accountsOf(staff[who].tenantId ?? '').find(({ active }) => !active);
      if (former) written.recipients.push(recipient(former.userId, null, false));
    }
    if (sample.retainedDays !== undefined) {
      // Counted from now and not from the deletion. Deleted 6 days ago with 24 left, or 41 days
      // ago with -11 left, both come to 30 days after the deletion; the second has expired.
      const retainUntil = iso(now + sample.retainedDays * day);
      written.deleted = { at: iso(at), by: staff[who].id, retainUntil };
      audit(written, 'delete', staff[who].id, at);
    }
    // A draft was not sent, and a deleted sample was still a draft, so neither has this step.
    if (status !== 'DRAFT' && status !== 'DELETED') audit(written, steps[kind], staff[who].id, at);
    if (status === 'WITHDRAWN') {
      audit(written, 'withdraw', staff[who].id, at + hour, '参观日期有变化，重新核对。');
    }
    if (reviewer) audit(written, 'review', staff[reviewer as Who].id, at + 2 * hour);
    return written;
  }

  /** By an administrator, for everybody whose bell told of them */
  function announcements(tenantId: string): StoredContent[] {
    const readers = gateway.users.filter(
      (user) => user.tenantId === tenantId && holdsPage(user, [CONTENT_ROUTE_PATHS.ANNOUNCEMENT]),
    );
    // Without an administrator the first reader is the author, and a tenant in which nobody holds
    // the page gets no announcements.
    const author = readers.find(isAdministrator) ?? readers[0];
    if (!author) return [];
    // The first announcement, 120 hours old, was read an hour later by all its recipients; the
    // second, 18 hours old, is still unread. The tenant is part of the id, as the same texts are
    // used for each tenant.
    return ANNOUNCEMENTS.map(({ content, hoursAgo, title }, index) => {
      const at = now - hoursAgo * hour;
      const written = base(author, at, {
        content,
        id: seedId(`announcement ${tenantId}`, index),
        kind: 'ANNOUNCEMENT',
        recipients: readers
          .filter((reader) => reader !== author)
          .map(({ id }) => recipient(id, index === 0 ? iso(at + hour) : null, false)),
        status: 'PUBLISHED',
        title,
      });
      audit(written, 'publish', author.id, at);
      return written;
    });
  }

  // `rest` is spread last and replaces the defaults. The fields that the type requires there have
  // no default. Creation is dated an hour before `at`, which leaves room for the step that follows
  // it.
  function base(
    author: GatewayUser,
    at: number,
    rest: Pick<StoredContent, 'content' | 'id' | 'kind' | 'recipients' | 'status' | 'title'> &
      Partial<StoredContent>,
  ): StoredContent {
    return {
      audits: [
        { action: 'create', actorUserId: author.id, comment: '', createdAt: iso(at - hour) },
      ],
      businessDate: shanghaiToday(at),
      comments: [],
      deleted: null,
      likes: [],
      nextPlan: '',
      ownerUserId: author.id,
      periodEnd: null,
      periodType: 'DAILY',
      references: [],
      tenantId: author.tenantId ?? '',
      updatedAt: iso(at),
      version: 1,
      ...rest,
    };
  }

  function audit(
    { audits }: StoredContent,
    action: string,
    actorUserId: string,
    at: number,
    comment = '',
  ): void {
    audits.unshift({ action, actorUserId, comment, createdAt: iso(at) });
  }
}

function recipient(
  userId: string,
  readAt: null | string,
  opinion: boolean | string | undefined,
): StoredRecipient {
  const reviewComment = typeof opinion === 'string' ? opinion : null;
  // A text counts as a review given at the time of reading; with `true` or `false` both review
  // fields stay null.
  return { readAt, reviewComment, reviewedAt: reviewComment && readAt, userId };
}
