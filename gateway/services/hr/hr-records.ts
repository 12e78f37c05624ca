/*
 * Serves the HR records of all kinds through one set of routes: listing, reading, creating,
 * editing, running actions and revealing confidential values. A call on an existing record first
 * has the book find it for this user, and for a change also for the action and the version
 * expected; only then is the input checked and the change written. Confidential values live in the
 * secret of a record, apart from its data, and come out through the reveal route. Steps with input
 * of their own share the helper command, which does the lookup and answers with nothing.
 */
import { HR_RECORD_KIND_LABELS } from '../../../src/api/hr/record-kinds';
import type { HrRecordKind } from '../../../src/api/hr/record-kinds';
import { hrDomainOf, mayCreateHrRecord } from '../../../src/api/hr/record-rights';
import type {
  HrActionInput,
  HrHistoryEntry,
  HrRecord,
  HrRecordPage,
  HrRecordWrite,
  HrSensitiveValues,
} from '../../../src/api/hr/records';
import { asked } from '../../core/asked';
import { forbidden } from '../../core/error';
import { pageOf } from '../../core/paging';
import { textOf } from '../../core/text-of';
import type { Gateway, GatewayUser } from '../../core/types';
import { attendanceBook } from './attendance-book';
import { holdsOn, hrAccess } from './hr-access';
import { hrActions } from './hr-actions';
import { hrBook } from './hr-book';
import { recordInput } from './record-input';
import { scoresOf } from './performance-score';
import { statementAmounts } from './statement-amounts';
import type { StoredHrRecord } from './stored-record';
import { refused } from './stored-record';

const root = '/crm-hr/v1/hr/records';

interface Versioned {
  expectedVersion?: number;
}

/**
 * Kinds that are not listed begin as DRAFT.
 */
const firstStatus: Partial<Record<HrRecordKind, string>> = {
  CANDIDATE: 'APPLIED',
  EMPLOYEE: 'ACTIVE',
  INTERVIEW: 'SCHEDULED',
};

/** The kind that a call names, for callers whose grant holds its page. */
export function kindFor(user: GatewayUser, kind: unknown): HrRecordKind {
  // Own keys only, so that a name every object inherits, such as 'toString', is refused like any
  // unknown kind. A kind that was not sent is null or undefined and fails the first test.
  if (typeof kind !== 'string' || !Object.hasOwn(HR_RECORD_KIND_LABELS, kind)) {
    throw refused('没有这类人事事项。');
  }
  const known = kind as HrRecordKind;
  if (!(hrDomainOf(known).path in user.pages)) throw forbidden();
  return known;
}

export function registerHrRecords(gateway: Gateway): void {
  const access = gateway.part(hrAccess);
  const actions = gateway.part(hrActions);
  const attendance = gateway.part(attendanceBook);
  const book = gateway.part(hrBook);
  const input = gateway.part(recordInput);
  const amountsOf = gateway.part(statementAmounts);

  gateway.get<never, HrRecordPage>(root, ({ query, user }) => {
    const kind = kindFor(user, query.get('kind'));
    // The contact data of applicants is for who may read it; nobody else learns who applied.
    if (kind === 'CANDIDATE' && !holdsOn(user, kind, 'CRM_HR_CANDIDATE_SENSITIVE')) {
      throw forbidden('候选人资料单独授权。');
    }
    const { is, names } = asked(query);
    // Empty for a user without a subject. Records may have an empty subjectUserId too, so without
    // the test for '' below such a user would get all of those as their own.
    const own = access.subjectOf(user.id);
    const inScope = (stored: StoredHrRecord) => {
      // What somebody enters for colleagues is theirs: hundreds of days, say, out of one file.
      if (query.get('scope') === 'SELF') return own !== '' && stored.subjectUserId === own;
      // Without a scope, or with an unknown one, everything stays in that seenBy allows. REVIEW
      // narrows it to what this user has yet to decide.
      if (query.get('scope') !== 'REVIEW') return true;
      return stored.reviewerUserId === user.id && stored.status === 'SUBMITTED';
    };
    // Found by what the user can read of it alone.
    const found = book
      .seenBy(user, kind)
      .filter((stored) => inScope(stored) && is('status', stored.status))
      .map((stored) => book.answerOf(stored, user))
      .filter(({ data, subjectName, title }) =>
        names(
          title,
          subjectName,
          ...Object.values(data).filter((value) => typeof value === 'string'),
        ),
      );
    // Paged only after all filters, so the total fits what was asked for.
    return pageOf(found, query);
  });

  gateway.get<never, HrRecord>(`${root}/:id`, ({ params, user }) =>
    book.answerOf(book.readable(params.id, user), user),
  );

  gateway.get<never, HrHistoryEntry[]>(`${root}/:id/history`, ({ params, user }) =>
    book.historyOf(book.readable(params.id, user), user),
  );

  gateway.post<HrRecordWrite, HrRecord>(root, ({ body, user }) => {
    const kind = kindFor(user, body.kind);
    const holds = (code: string) => holdsOn(user, kind, code);
    if (!mayCreateHrRecord(kind, holds, attendance.personalState(user))) throw forbidden();
    // The kind that kindFor has let through replaces the one in the body, so the input is checked
    // as the same kind the rights were checked for.
    const fresh = input.checked(user, { ...body, kind });
    const stored = book.add(user, fresh, firstStatus[kind] ?? 'DRAFT');
    if (kind === 'INTERVIEW') actions.tellEmployee({ stored, user }, '待您参加');
    return book.answerOf(stored, user);
  });

  gateway.put<HrRecordWrite, HrRecord>(`${root}/:id`, ({ body, params, user }) => {
    const stored = book.allowed(params.id, user, 'EDIT', body.expectedVersion);
    // The kind comes from the stored record: an edit can't turn a record into another kind,
    // whatever the body says.
    const changed = input.checked(user, { ...body, kind: stored.kind }, stored);
    book.change(stored, user, 'EDIT', changed);
    // These steps and the answer go on with the same object, so they rely on book.change having
    // updated it in place. Before the change they would pass on the old names and terms.
    actions.keepNames(stored);
    if (stored.kind === 'EMPLOYEE') actions.keepAgreed(stored);
    if (stored.kind === 'INTERVIEW') actions.tellEmployee({ stored, user }, '有调整');
    return book.answerOf(stored, user);
  });

  gateway.post<HrActionInput & Versioned, HrRecord>(
    `${root}/:id/actions/:action`,
    ({ body, params, user }) => {
      const { action = '' } = params;
      const stored = book.allowed(params.id, user, action, body.expectedVersion);
      actions.run({ input: body, stored, user }, action);
      return book.answerOf(stored, user);
    },
  );

  /** Looked up on each time; the values are never part of the record. */
  gateway.post<Versioned & { reason?: string }, HrSensitiveValues>(
    `${root}/:id/reveal`,
    ({ body, params, user }) => {
      const reason = textOf(body.reason);
      const stored = book.allowed(params.id, user, 'REVEAL', body.expectedVersion);
      if (!reason || reason.length > 1000) throw refused('请填写不超过1000字的查看原因。');
      // Noted before the values are handed out, so whoever gets them has left an entry with their
      // reason in the history.
      book.note(stored, user, 'SENSITIVE_READ', reason);
      // A draft is looked at as it would be confirmed.
      const isOpen = stored.kind === 'SOCIAL_STATEMENT' && stored.status === 'DRAFT';
      // A draft statement has its amounts worked out at this moment; once it is confirmed, the
      // stored ones are shown.
      return isOpen ? amountsOf(stored) : stored.secret;
    },
  );

  command<{ reason?: string }>('handover', 'HANDOVER', (stored, user, { reason }) => {
    const text = textOf(reason);
    if (!text) throw refused('请填写办理结果。');
    const data = { ...stored.data, platformAccessHandover: 'RECORDED_BY_HR' };
    book.change(stored, user, 'PLATFORM_HANDOVER_RECORDED', { data }, text);
    actions.keepAgreed(stored);
  });

  command<{ notes?: string; score?: number }>(
    'feedback',
    'FEEDBACK',
    (stored, user, { notes, score }) => {
      // 0 and 100 both pass, 80.5 does not. The text '80' fails as well, since Number.isInteger
      // takes numbers alone; Number() is there for the type.
      const fits = Number.isInteger(score) && Number(score) >= 0 && Number(score) <= 100;
      if (!fits || !textOf(notes)) throw refused('请填写0到100的整数评分和反馈。');
      // Replaces the whole secret, unlike the steps below, which spread the stored one first to
      // keep what others have entered.
      const secret = { notes: textOf(notes), score };
      book.change(stored, user, 'INTERVIEW_FEEDBACK', { secret, status: 'COMPLETE' });
    },
  );

  command<{ summary?: string }>('self-evaluate', 'SELF_EVALUATE', (stored, user, { summary }) => {
    const text = textOf(summary);
    if (!text || text.length > 3000) throw refused('请填写不超过3000字的自评。');
    const secret = { ...stored.secret, selfSummary: text };
    book.change(stored, user, 'SELF_EVALUATE', { secret });
  });

  command<{ comment?: string; scores?: Record<string, string> }>(
    'evaluate',
    'EVALUATE',
    (stored, user, { comment, scores = {} }) => {
      if (!textOf(comment)) throw refused('请填写评分意见。');
      const { method, metrics } = stored.data;
      // With KPI and OKR the caller sends what was achieved and scoresOf derives the points, so
      // the sent values are kept as actualValues. With other methods that field stays as it was.
      const byHand = method !== 'KPI' && method !== 'OKR';
      const result = scoresOf(method, metrics as Parameters<typeof scoresOf>[1], scores);
      const secret = {
        ...stored.secret,
        ...result,
        ...(!byHand && { actualValues: scores }),
        reviewComment: textOf(comment),
      };
      book.change(stored, user, 'PERFORMANCE_EVALUATE', { secret });
    },
  );

  command<{ evidence?: string; values?: Record<string, string> }>(
    'progress',
    'UPDATE_PROGRESS',
    (stored, user, { evidence, values = {} }) => {
      const text = textOf(evidence);
      if (!text) throw refused('请填写实际值依据 / 进展说明。');
      const own = access.editableMetricNames(stored, user);
      // '12' and '12.5' pass; '-1', '1.' and '0.12345' do not. Empty text fails too, so a value is
      // needed for each metric this user may update.
      const faulty = own.find((name) => !/^\d{1,15}(?:\.\d{1,4})?$/.test(textOf(values[name])));
      if (faulty) throw refused(`${faulty}须为非负数，最多4位小数。`);
      const { actualValues, progressHistory = [] } = stored.secret as HrSensitiveValues;
      // Built from the user's own metric names, so values sent for other metrics are dropped
      // without an error.
      const given = Object.fromEntries(own.map((name) => [name, textOf(values[name])]));
      const entry = {
        actorName: user.name,
        at: gateway.clock.iso(),
        evidence: text,
        values: given,
      };
      // Values of other metrics stay: with a '5' and b '7' stored, a user of b who sends '9'
      // leaves a '5' and b '9'. The newest entry goes to the front of the history.
      const secret = {
        ...stored.secret,
        actualValues: { ...actualValues, ...given },
        progressHistory: [entry, ...progressHistory],
      };
      book.change(stored, user, 'UPDATE_PROGRESS', { secret });
    },
  );

  // Registers a step under its own path. The record is looked up for the action and version before
  // run gets it, so the handlers above check nothing but their input. They write through the book
  // themselves.
  function command<Body>(
    path: string,
    action: string,
    run: (stored: StoredHrRecord, user: GatewayUser, body: Body) => void,
  ): void {
    gateway.post<Body & Versioned, undefined>(`${root}/:id/${path}`, ({ body, params, user }) => {
      run(book.allowed(params.id, user, action, body.expectedVersion), user, body);
      return undefined;
    });
  }
}
