/*
 * Moves an HR record to its next status. An action is looked up in a status table, its effect may
 * add changes or refuse by throwing, the book writes both in one change, and then the people
 * concerned are told. Rights and versions are not checked on this path; the book's allowed does
 * that. Dependent records follow: interviews are called off when a candidate drops out, and names
 * or profile versions are copied on after a change elsewhere.
 */
import { HR_RECORD_KIND_LABELS } from '../../../src/api/hr/record-kinds';
import { HR_ACTION_LABELS } from '../../../src/api/hr/record-labels';
import { hrDomainOf, hrReviewCode, hrSensitiveCode } from '../../../src/api/hr/record-rights';
import type { HrActionInput, HrSensitiveValues } from '../../../src/api/hr/records';
import { directory } from '../../core/directory';
import { reaches } from '../../core/page-rights';
import { textOf } from '../../core/text-of';
import type { Gateway, GatewayUser } from '../../core/types';
import { notificationBook } from '../notifications';
import { correctionEffect } from './correction-effect';
import { employmentEffect } from './employment-effect';
import { holdsOn, hrAccess } from './hr-access';
import { hrBook } from './hr-book';
import { linkedRecord } from './linked-record';
import { valuesOf } from './performance-score';
import { expectSingle } from './single-record';
import { statementAmounts } from './statement-amounts';
import type { StoredHrRecord } from './stored-record';
import { interviewTitle, refused } from './stored-record';

/**
 * The record is the book's own object, not a copy. A change alters it in place, so code that runs
 * afterwards reads the new values.
 */
interface Doing {
  stored: StoredHrRecord;
  user: GatewayUser;
}

interface ActionCall extends Doing {
  input: HrActionInput;
}

/** What an action changes besides the status; a refusal leaves everything as it is. */
type Effect = (call: ActionCall) => Partial<StoredHrRecord> | undefined;

/**
 * The target depends on the action alone, not on the kind or present status of the record. CANCEL
 * and CANCEL_APPROVED both end in CANCELLED but stay apart because the second also informs the
 * reviewer.
 */
const nextStatus: Readonly<Record<string, string>> = {
  ACTIVATE: 'ACTIVE',
  ANONYMIZE: 'ANONYMIZED',
  APPLY: 'APPLIED',
  APPROVE: 'APPROVED',
  ARCHIVE: 'ARCHIVED',
  CANCEL: 'CANCELLED',
  CANCEL_APPROVED: 'CANCELLED',
  CLOSE: 'CLOSED',
  CONFIRM: 'CONFIRMED',
  DISABLE: 'DISABLED',
  HIRE: 'HIRED',
  INTERVIEW: 'INTERVIEW',
  OFFER: 'OFFERED',
  OPEN: 'OPEN',
  PUBLISH: 'PUBLISHED',
  REJECT: 'REJECTED',
  REOPEN: 'DRAFT',
  RESTORE: 'CLOSED',
  SCREEN: 'SCREENING',
  SUBMIT: 'SUBMITTED',
  WITHDRAW: 'WITHDRAWN',
};

/** Steps of others that the employee has to know of. */
const newsOf: Readonly<Record<string, string>> = {
  APPLY: '已生效',
  CANCEL: '已取消',
  CANCEL_APPROVED: '已取消',
  PUBLISH: '已发布',
};

/**
 * These steps are refused without a reason, also when the code itself starts them, so the
 * automatic cancelling of interviews has to bring its own text.
 */
const explained = [
  'ANONYMIZE',
  'ARCHIVE',
  'CANCEL',
  'CANCEL_APPROVED',
  'CLOSE',
  'REJECT',
  'WITHDRAW',
];

/** The steps of a record from one status to the next. */
export function hrActions(gateway: Gateway) {
  const { subjectOf } = gateway.part(hrAccess);
  const book = gateway.part(hrBook);
  const linked = gateway.part(linkedRecord);
  const people = gateway.part(directory);
  const told = gateway.part(notificationBook);
  const applyCorrection = gateway.part(correctionEffect);
  const applyEmployment = gateway.part(employmentEffect);
  const expectRoom = gateway.part(expectSingle);
  const amountsOf = gateway.part(statementAmounts);

  // Effects run before the record is written, so one that throws stops the step with status,
  // version and history of that record untouched. An action without an entry changes just the
  // status.
  const effects: Record<string, Effect> = {
    ANONYMIZE: anonymize,
    APPLY: (call) =>
      call.stored.kind === 'CORRECTION' ? applyCorrection(call) : applyEmployment(call),
    CONFIRM: ({ stored }) => ({ secret: amountsOf(stored) }),
    // Ties the candidate to the person of the chosen profile. Anonymizing empties this link again.
    HIRE({ input, stored }) {
      const profile = linked(stored, 'EMPLOYEE', input.targetId, '员工档案');
      return { subjectUserId: profile.subjectUserId };
    },
    REOPEN({ stored }) {
      // The result is not used, so this check can stop the reopening just by throwing.
      if (stored.kind === 'LEAVE') expectRoom(stored);
      const secret = stored.kind === 'PERFORMANCE' ? unreviewed(stored) : stored.secret;
      // Without a reviewer the draft needs a new choice on the next submit, and the former
      // reviewer no longer counts as one who decides when the book shows the reasons in the
      // history.
      return { reviewerUserId: '', secret };
    },
    SUBMIT({ input, stored, user }) {
      // The choice is looked up among those who may review at this moment, so somebody offered
      // earlier who has lost the right since is refused.
      const reviewer = reviewersOf(stored, user).find(({ id }) => id === input.reviewerUserId);
      if (!reviewer) throw refused('所选审核人已不能审核此事项，请重新选择。');
      return { reviewerUserId: reviewer.id };
    },
  };

  return { keepAgreed, keepNames, reviewersOf, run, tellEmployee };

  function run(call: ActionCall, action: string): void {
    const { input, stored, user } = call;
    const reason = textOf(input.reason);
    const status = nextStatus[action];
    // An action missing from the table, such as REQUEST_CORRECTION, ends here before any effect
    // has run.
    if (!status) throw refused(`${HR_ACTION_LABELS[action] ?? '此操作'}不能这样办理。`);
    if (!reason && explained.includes(action)) throw refused('请填写本次操作说明。');
    if (reason.length > 2000) throw refused('操作说明最多2000字。');
    const changes = effects[action]?.(call);
    // Has to be read before the change, which overwrites the status: afterwards a submitted record
    // would already be APPROVED or REJECTED and its owner would not hear of the decision.
    const wasReviewed = stored.status === 'SUBMITTED' && stored.reviewerUserId === user.id;
    // The status comes last in the spread, so no effect can replace it.
    book.change(stored, user, action, { ...changes, status }, reason);
    // The reviewer is read after the change and is therefore the one that the SUBMIT effect has
    // just set.
    if (action === 'SUBMIT') tell(call, [stored.reviewerUserId], '待您审核');
    else if (wasReviewed) {
      tell(call, [stored.ownerUserId], action === 'APPROVE' ? '已通过' : '已驳回');
    } else if (newsOf[action]) {
      tellEmployee(call, newsOf[action]);
      // Whoever agreed to it still counts with it.
      if (action === 'CANCEL_APPROVED') tell(call, [stored.reviewerUserId], newsOf[action]);
    }
    if (action === 'APPLY' && stored.data.changeType === 'EXIT') tellOfLeaver(stored);
    // ANONYMIZED is not in this list because anonymize calls the interviews off itself, before it
    // removes the name.
    if (stored.kind === 'CANDIDATE' && ['HIRED', 'REJECTED', 'WITHDRAWN'].includes(status)) {
      callOffInterviews(call);
    }
  }

  /** Nobody prepares for who does not come. */
  function callOffInterviews({ stored, user }: ActionCall): void {
    for (const interview of interviewsOf(stored)) {
      if (interview.status !== 'SCHEDULED') continue;
      // Goes through run so that the cancelled interview gets its own history entry and version,
      // and its interviewer is told. It cannot loop, as an interview is no CANDIDATE.
      run({ input: { reason: '候选人不再参加面试' }, stored: interview, user }, 'CANCEL');
    }
  }

  /** Nobody else decides on what was submitted to somebody who leaves, or holds their interviews. */
  function tellOfLeaver({ subjectUserId, tenantId }: StoredHrRecord): void {
    // Some have several accounts.
    for (const { userId: id } of people.accountsOf(tenantId)) {
      if (subjectOf(id) !== subjectUserId) continue;
      // The owner has to act here, since the record stays SUBMITTED to the account of the leaver.
      // The message is sent in the name of that account.
      for (const stored of book.awaiting(id)) {
        const news = '的审核人已离职，请撤回后另选审核人';
        tell({ stored, user: { id } }, [stored.ownerUserId], news);
      }
    }
    // The subject of an interview is the employee who holds it, so this finds the scheduled ones
    // that have lost their interviewer.
    for (const stored of book.ofKind(tenantId, 'INTERVIEW')) {
      if (stored.status !== 'SCHEDULED' || stored.subjectUserId !== subjectUserId) continue;
      const user = { id: String(stored.data.interviewerUserId) };
      tell({ stored, user }, [stored.ownerUserId], '的面试员工已离职，请取消后另行安排');
    }
  }

  /** Whoever decides, and then whoever asked, opens the very record from there, where they may. */
  function tell(
    { stored, user }: { stored: StoredHrRecord; user: Pick<GatewayUser, 'id'> },
    concerned: readonly string[],
    news: string,
  ): void {
    const { id, kind, subjectUserId } = stored;
    // An interview names nobody: what was told would outlive the data of the candidate.
    const whose = kind === 'INTERVIEW' ? '' : book.nameOfSubject(subjectUserId);
    const { path } = hrDomainOf(kind);
    // Whoever cannot reach the page is left out, as the link in the message would lead them
    // nowhere.
    const readers = concerned.filter((userId) => reaches(gateway, userId, path));
    told.tell(user.id, readers, {
      category: 'TASK',
      targetPath: `${path}?kind=${kind}&entityId=${id}`,
      title: `${whose && `${whose}的`}${HR_RECORD_KIND_LABELS[kind]}${news}`,
    });
  }

  /** Those whom the record is about: the employee, or who holds the interview */
  function tellEmployee(doing: Doing, news: string): void {
    const { subjectUserId, tenantId } = doing.stored;
    const accounts = people.membersOf(tenantId).map(({ userId }) => userId);
    // The test for an empty subject keeps a record that is about nobody from matching an account.
    // With several accounts, each one that is a member is told.
    const own = accounts.filter((userId) => subjectUserId && subjectOf(userId) === subjectUserId);
    tell(doing, own, news);
  }

  /** Neither the applicant nor the employee concerned decides. */
  function reviewersOf(stored: StoredHrRecord, applicant: GatewayUser): GatewayUser[] {
    const { kind, ownerUserId, subjectUserId, tenantId } = stored;
    const codes = [hrReviewCode(kind), hrSensitiveCode(kind)].filter((code) => code !== undefined);
    // Where a kind has both a review and a sensitive code, a reviewer needs both. Applicant and
    // owner are excluded by account, the employee concerned by subject, which also rules out a
    // second account of the same person.
    return gateway.users.filter(
      (user) =>
        user.tenantId === tenantId &&
        people.member(user.id)?.active &&
        codes.every((code) => holdsOn(user, kind, code)) &&
        ![applicant.id, ownerUserId].includes(user.id) &&
        subjectOf(user.id) !== subjectUserId,
    );
  }

  function interviewsOf({
    id,
    tenantId,
  }: Pick<StoredHrRecord, 'id' | 'tenantId'>): StoredHrRecord[] {
    return book.ofKind(tenantId, 'INTERVIEW').filter(({ data }) => data.candidateId === id);
  }

  /** What was agreed on for an employee still holds after a change of the profile that moves nobody. */
  function keepAgreed({ data, id, tenantId, version }: StoredHrRecord): void {
    if (data.employmentState === 'PRE_ENTRY') return;
    for (const change of book.ofKind(tenantId, 'EMPLOYMENT')) {
      const { expectedProfileVersion, profileId } = change.data;
      // Relies on being called once after each single change of the profile. When it moves from
      // version 4 to 5, a change expecting 4 is set to 5, while one expecting 3 was outdated
      // before and stays so.
      if (profileId !== id || expectedProfileVersion !== version - 1) continue;
      // Written directly and not through the book, so the employment change keeps its own version
      // and gets no history entry.
      change.data = { ...change.data, expectedProfileVersion: version };
    }
  }

  /** Candidates are listed with their position, interviews with both, and kept no longer than they. */
  function keepNames({ data, id, kind, tenantId, title }: StoredHrRecord): void {
    if (kind === 'POSITION') {
      for (const candidate of book.ofKind(tenantId, 'CANDIDATE')) {
        if (candidate.data.positionId !== id) continue;
        candidate.data = { ...candidate.data, positionName: title };
        // The candidate already carries the new position name here, so the recursion passes it on
        // to the interviews as well.
        keepNames(candidate);
      }
    }
    if (kind !== 'CANDIDATE') return;
    const { candidateName, positionName, retentionUntil } = data;
    for (const interview of interviewsOf({ id, tenantId })) {
      interview.data = { ...interview.data, candidateName, positionName, retentionUntil };
      interview.title = interviewTitle(candidateName);
    }
  }

  function anonymize(call: ActionCall): Partial<StoredHrRecord> {
    const { stored, user } = call;
    const name = '已匿名候选人';
    // Must come first: it looks for SCHEDULED interviews, and the loop below sets each one to
    // ANONYMIZED. An interview scheduled at version 3 is cancelled as 4 and anonymized as 5.
    callOffInterviews(call);
    for (const interview of interviewsOf(stored)) {
      book.change(interview, user, 'CANDIDATE_ANONYMIZED', {
        data: { ...interview.data, candidateName: name },
        secret: {},
        status: 'ANONYMIZED',
        title: interviewTitle(name),
      });
    }
    const { data } = stored;
    const left = { ...data, candidateName: name, source: '', usageBasis: '' };
    // Whoever was hired would be known by the profile.
    return { data: left, secret: {}, subjectUserId: '', title: name };
  }
}

/** Whoever reviews it next scores it anew; what employee and colleagues have registered stays. */
function unreviewed({ data, secret }: StoredHrRecord): Record<string, unknown> {
  const { progressHistory = [], selfSummary } = secret as HrSensitiveValues;
  // Later sources win in Object.assign, so reversing lets the entries at the front of the history
  // prevail. With 8 in the first entry and 5 in the second for one metric, 8 remains.
  const registered = [...progressHistory].reverse().map(({ values }) => values);
  const actualValues = valuesOf(data.metrics, Object.assign({}, ...registered) as object);
  // The secret is built anew from these fields, so whatever else the review had put there is
  // dropped. An empty summary is left out.
  return { actualValues, progressHistory, ...(selfSummary ? { selfSummary } : {}) };
}
