import type { HrRecordKind } from '../../../src/api/hr/record-kinds';
import {
  hrDomainOf,
  hrManageCode,
  hrReviewCode,
  hrSensitiveCode,
  isOwnRequest,
} from '../../../src/api/hr/record-rights';
import { shanghaiToday } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import type { Gateway, GatewayUser } from '../../core/types';
import type { StoredHrRecord } from './stored-record';

type Access = ReturnType<ReturnType<typeof hrAccess>['accessOf']>;
type Test = (access: Access, stored: StoredHrRecord) => boolean;
type Steps = Record<string, Record<string, Test>>;

/** Whether the button is granted on the page that keeps records of this kind. */
export const holdsOn = (user: GatewayUser, kind: HrRecordKind, code: string): boolean =>
  user.pages[hrDomainOf(kind).path]?.includes(code) ?? false;

const keeps: Test = ({ manages, sensitive }) => manages && sensitive;
const owns: Test = (access) => access.owns;
const concerned: Test = (access) => access.concerned;
const manages: Test = (access) => access.manages;
const reviews: Test = (access) => access.reviews;
const either =
  (...tests: Test[]): Test =>
  (access, stored) =>
    tests.some((test) => test(access, stored));
const evaluated: Test = (access, { secret }) => access.reviews && secret.scores !== undefined;

const drafted = (by: Test): Steps => ({
  DRAFT: { EDIT: by, SUBMIT: by },
  REJECTED: { REOPEN: by },
  SUBMITTED: { APPROVE: reviews, REJECT: reviews, WITHDRAW: by },
  WITHDRAWN: { REOPEN: by },
});
const switched = (by: Test): Steps => ({
  ACTIVE: { DISABLE: by },
  DISABLED: { ACTIVATE: by, EDIT: by },
  DRAFT: { ACTIVATE: by, EDIT: by },
});
const candidateKept = { ANONYMIZE: keeps, REVEAL: keeps };
const candidateOpen = { EDIT: keeps, REJECT: keeps, WITHDRAW: keeps, ...candidateKept };
const applies = either(manages, reviews, (access, { kind }) => access.owns && isOwnRequest(kind));

/** A leave that was taken counts; its employee can't have it forgotten, not even one of HR. */
const callsOff: Test = (access, { data }) =>
  access.owns ? Date.parse(String(data.startsAt)) > access.now : access.manages || access.reviews;

/** What can be done with a record in each status, and by whom. */
const steps: Record<HrRecordKind, Steps> = {
  ATTENDANCE: {
    RECORDED: {
      PUNCH_OUT: ({ concerned: own, punches, today }, { data }) =>
        own && punches && data.day === today && !data.effectiveOut,
      REQUEST_CORRECTION: ({ concerned: own, requests }) => own && requests,
    },
  },
  CANDIDATE: {
    APPLIED: { SCREEN: keeps, ...candidateOpen },
    HIRED: candidateKept,
    INTERVIEW: { OFFER: keeps, ...candidateOpen },
    OFFERED: { HIRE: keeps, ...candidateOpen },
    REJECTED: candidateKept,
    SCREENING: { INTERVIEW: keeps, ...candidateOpen },
    WITHDRAWN: candidateKept,
  },
  CORRECTION: { ...drafted(owns), APPROVED: { APPLY: applies, CANCEL_APPROVED: applies } },
  EMPLOYEE: {
    ACTIVE: {
      EDIT: manages,
      HANDOVER: (access, { data }) =>
        access.manages && data.platformAccessHandover === 'PENDING_MANUAL',
    },
  },
  EMPLOYMENT: { ...drafted(manages), APPROVED: { APPLY: applies, CANCEL_APPROVED: applies } },
  INTERVIEW: {
    COMPLETE: { REVEAL: either(keeps, concerned) },
    SCHEDULED: { CANCEL: manages, EDIT: manages, FEEDBACK: concerned },
  },
  LEAVE: { ...drafted(owns), APPROVED: { CANCEL_APPROVED: callsOff } },
  // An error that is found before the employee sees it can still be put right.
  PAYROLL: { ...drafted(keeps), APPROVED: { PUBLISH: keeps, WITHDRAW: keeps } },
  PERFORMANCE: {
    ...drafted(manages),
    APPROVED: { PUBLISH: manages, WITHDRAW: manages },
    DRAFT: {
      EDIT: manages,
      SELF_EVALUATE: concerned,
      SUBMIT: manages,
      UPDATE_PROGRESS: ({ userId, ...access }, stored) =>
        ownMetricNames(stored, userId, access.concerned).length > 0,
    },
    SUBMITTED: { APPROVE: evaluated, EVALUATE: reviews, REJECT: reviews, WITHDRAW: manages },
  },
  POSITION: {
    ARCHIVED: { RESTORE: manages },
    CLOSED: { ARCHIVE: manages, EDIT: manages, OPEN: manages },
    DRAFT: { ARCHIVE: manages, EDIT: manages, OPEN: manages },
    OPEN: { CLOSE: manages, EDIT: manages },
  },
  SHIFT: switched(manages),
  SOCIAL_ENROLLMENT: switched(keeps),
  SOCIAL_POLICY: switched(manages),
  SOCIAL_STATEMENT: { CONFIRMED: { REOPEN: keeps }, DRAFT: { CONFIRM: keeps, EDIT: keeps } },
};

/** Amounts and scores, in whatever status; employees see their own once they are published. */
const revealed: Partial<Record<HrRecordKind, Test>> = {
  PAYROLL: either(
    keeps,
    (access) => access.reviews && access.sensitive,
    (access, { status }) => access.concerned && status === 'PUBLISHED',
  ),
  PERFORMANCE: either(
    manages,
    reviews,
    (access, { status }) => access.concerned && status === 'PUBLISHED',
  ),
  SOCIAL_ENROLLMENT: either(keeps, concerned),
  SOCIAL_STATEMENT: either(keeps, concerned),
};

/** From when on employees see what others keep of them: a dismissal, say, once it was agreed to. */
const shownToEmployee: Partial<Record<HrRecordKind, (status: string) => boolean>> = {
  EMPLOYMENT: (status) => ['APPLIED', 'APPROVED', 'CANCELLED'].includes(status),
  PAYROLL: (status) => status === 'PUBLISHED',
  SHIFT: (status) => status === 'ACTIVE',
  SOCIAL_ENROLLMENT: (status) => status === 'ACTIVE',
  SOCIAL_STATEMENT: (status) => status === 'CONFIRMED',
};

/** What others decide about an employee, also where that is one of HR */
const keptByOthers: readonly HrRecordKind[] = ['EMPLOYMENT', 'PAYROLL', 'PERFORMANCE'];

/** Who may see a record, and what they may do with it now. */
export function hrAccess(gateway: Gateway) {
  const people = gateway.part(directory);

  return { accessOf, actionsOf, editableMetricNames, mayInterview, mayRead, subjectOf };

  /** The employee behind an account, as records name employees. */
  function subjectOf(userId: string): string {
    const staffId = people.member(userId)?.staffId;
    return staffId ? `staff:${staffId}` : '';
  }

  /** Employees who can open the page on which interviews get their results. */
  function mayInterview(userId: string): boolean {
    const user = gateway.users.find(({ id }) => id === userId);
    return Boolean(subjectOf(userId) && user && hrDomainOf('INTERVIEW').path in user.pages);
  }

  function accessOf(stored: StoredHrRecord, user: GatewayUser) {
    const { kind, ownerUserId, reviewerUserId } = stored;
    const holds = (code: string) => holdsOn(user, kind, code);
    const code = hrSensitiveCode(kind);
    const own = subjectOf(user.id);
    const isConcerned =
      kind === 'SHIFT' ? isOnShift(stored, user.id) : own !== '' && stored.subjectUserId === own;
    const isOwner = ownerUserId === user.id;
    const isLeftToOthers = isConcerned && !isOwner && keptByOthers.includes(kind);
    return {
      concerned: isConcerned,
      manages: holds(hrManageCode(kind)) && !isLeftToOthers,
      now: gateway.clock.now(),
      owns: isOwner,
      punches: holds('CRM_HR_PUNCH'),
      requests: holds('CRM_HR_REQUEST'),
      reviews: reviewerUserId === user.id && holds(hrReviewCode(kind)) && !isOwner && !isConcerned,
      sensitive: !code || holds(code),
      today: shanghaiToday(gateway.clock.now()),
      userId: user.id,
    };
  }

  function isOnShift({ data }: StoredHrRecord, userId: string): boolean {
    const ids = [data.userIds, data.assignedSubjectIds].flat();
    return ids.includes(userId) || ids.includes(subjectOf(userId));
  }

  function mayRead(stored: StoredHrRecord, user: GatewayUser): boolean {
    if (stored.tenantId !== user.tenantId) return false;
    const access = accessOf(stored, user);
    if (stored.kind === 'CANDIDATE') return keeps(access, stored);
    if (access.manages || access.owns || stored.reviewerUserId === user.id) return true;
    // Whoever is to say how far a metric of a colleague has come
    if (stored.kind === 'PERFORMANCE' && ownMetricNames(stored, user.id, false).length > 0) {
      return true;
    }
    return access.concerned && (shownToEmployee[stored.kind]?.(stored.status) ?? true);
  }

  function actionsOf(stored: StoredHrRecord, user: GatewayUser): string[] {
    const access = accessOf(stored, user);
    const { data, kind, status } = stored;
    const reveals = revealed[kind];
    const expired = String(data.retentionUntil ?? access.today) < access.today;
    return Object.entries({ ...steps[kind][status], ...(reveals && { REVEAL: reveals }) })
      .filter(([action, test]) => {
        // What may no longer be kept is neither shown nor carried on.
        return test(access, stored) && !(expired && action !== 'ANONYMIZE');
      })
      .map(([action]) => action);
  }

  function editableMetricNames(stored: StoredHrRecord, user: GatewayUser): string[] {
    return ownMetricNames(stored, user.id, accessOf(stored, user).concerned);
  }
}

/** A metric without an owner is the employee's. */
function ownMetricNames({ data }: StoredHrRecord, userId: string, isEmployee: boolean): string[] {
  const metrics = data.metrics as { name: string; ownerUserId?: string }[];
  return metrics
    .filter(({ ownerUserId }) => (ownerUserId ? ownerUserId === userId : isEmployee))
    .map(({ name }) => name);
}
