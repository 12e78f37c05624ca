/*
 * Turns what a client sent into the text that the book stores, or throws at the first thing that
 * is wrong. The input is brought into a fixed shape, then its content, date, recipients and
 * references are checked in that order, and at last the period is worked out. Nothing is stored
 * here, so a refusal has no effect on the book.
 */
import type {
  ContentDraft,
  ContentRecordKind,
  ContentReference,
} from '../../../src/api/office/office-content';
import {
  CONTENT_ROUTE_PATHS,
  MOST_REFERENCES,
  validateContentDraft,
} from '../../../src/api/office/office-content-rules';
import { reportPeriod } from '../../../src/api/office/report-rules';
import { isDateText } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import { invalid } from '../../core/error';
import { reaches } from '../../core/page-rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { followUpBook } from '../follow-ups';
import type { StoredText } from './stored-content';

/** Checks what an author sends: only colleagues receive it, and it refers to what he may read. */
export function contentText(
  gateway: Gateway,
  mayRead: (documentId: string, user: GatewayUser) => boolean,
) {
  const people = gateway.part(directory);
  // A log must be readable for this user; for other references it is enough that the follow-up
  // book holds the record.
  const refersTo = ({ id, kind }: ContentReference, user: GatewayUser): boolean =>
    kind === 'LOG' ? mayRead(id, user) : gateway.part(followUpBook).records.has(id);

  return (
    kind: ContentRecordKind,
    user: GatewayUser,
    sent: Partial<ContentDraft>,
    /** Referred to already; they may have been withdrawn since. */
    held: readonly ContentReference[] = [],
  ): StoredText => {
    // Values that are not text become empty, so the checks below can rely on strings. References
    // are dropped for kinds other than reports.
    const draft = {
      businessDate: text(sent.businessDate),
      content: text(sent.content),
      nextPlan: text(sent.nextPlan),
      periodType: sent.periodType ?? 'DAILY',
      recipients: sent.recipients ?? [],
      references: kind === 'REPORT' ? (sent.references ?? []) : [],
      title: text(sent.title).trim(),
    };
    const fault = validateContentDraft(kind, draft);
    if (fault) throw invalid({}, fault);
    // Has to come before `reportPeriod`, which works from this date.
    if (!isDateText(draft.businessDate)) throw invalid({ businessDate: '业务日期无效。' });
    const colleagues = new Set(people.membersOf(user.tenantId ?? '').map(({ userId }) => userId));
    const receives = (userId: string) =>
      colleagues.has(userId) &&
      userId !== user.id &&
      reaches(gateway, userId, CONTENT_ROUTE_PATHS[kind]);
    if (!draft.recipients.every(receives)) {
      throw invalid({ recipients: '有接收人已离职，或没有查看权限。' });
    }
    if (draft.references.length > MOST_REFERENCES) {
      throw invalid({ references: '引用资料不能超过50条。' });
    }
    // Just the references that are new to the document are checked for access, while the limit
    // above counts all of them.
    const added = draft.references.filter(({ id }) => !held.some((other) => other.id === id));
    if (!added.every((reference) => refersTo(reference, user))) {
      throw invalid({ references: '引用的资料不存在，或您没有权限。' });
    }
    // Any day of a period leads to the same two ends: weekly, 2026-12-16 becomes 2026-12-14 to
    // 2026-12-20. Logs and announcements keep the day that was sent.
    const [first, last] = reportPeriod(draft.periodType, draft.businessDate);
    return {
      ...draft,
      businessDate: kind === 'REPORT' ? first : draft.businessDate,
      periodEnd: kind === 'REPORT' ? last : null,
      recipients: draft.recipients.map((userId) => ({
        readAt: null,
        reviewComment: null,
        reviewedAt: null,
        userId,
      })),
    };
  };
}

const text = (value: unknown): string => (typeof value === 'string' ? value : '');
