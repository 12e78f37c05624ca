import { HR_DOMAINS } from './record-kinds';
import type { HrDomain, HrRecordKind } from './record-kinds';

const groups: Readonly<Record<HrRecordKind, string>> = {
  ATTENDANCE: 'ATTENDANCE',
  CANDIDATE: 'RECRUITMENT',
  CORRECTION: 'ATTENDANCE',
  EMPLOYEE: 'EMPLOYEE',
  EMPLOYMENT: 'EMPLOYEE',
  INTERVIEW: 'RECRUITMENT',
  LEAVE: 'ATTENDANCE',
  PAYROLL: 'PAYROLL',
  PERFORMANCE: 'PERFORMANCE',
  POSITION: 'RECRUITMENT',
  SHIFT: 'SHIFT',
  SOCIAL_ENROLLMENT: 'PAYROLL',
  SOCIAL_POLICY: 'PAYROLL',
  SOCIAL_STATEMENT: 'PAYROLL',
};

const sensitiveCodes: Partial<Record<HrRecordKind, string>> = {
  CANDIDATE: 'CRM_HR_CANDIDATE_SENSITIVE',
  // Nobody else can choose whom it is with.
  INTERVIEW: 'CRM_HR_CANDIDATE_SENSITIVE',
  PAYROLL: 'CRM_HR_PAYROLL_SENSITIVE',
  SOCIAL_ENROLLMENT: 'CRM_HR_PAYROLL_SENSITIVE',
  SOCIAL_STATEMENT: 'CRM_HR_PAYROLL_SENSITIVE',
};

/** Whoever may open the page sees that there are candidates, but not who. */
export const CANDIDATES_FORBIDDEN_TEXT = '候选人资料单独授权，如需开通请联系租户管理员。';

export const hrManageCode = (kind: HrRecordKind) => `CRM_HR_${groups[kind]}_MANAGE`;

export const hrReviewCode = (kind: HrRecordKind) =>
  `CRM_HR_${isOwnRequest(kind) ? 'ATTENDANCE' : kind}_REVIEW`;

/** Asked of whoever works with the plain values of a kind; none where there are none. */
export const hrSensitiveCode = (kind: HrRecordKind) => sensitiveCodes[kind];

/** What employees ask for themselves. */
export const isOwnRequest = (kind: HrRecordKind) => kind === 'CORRECTION' || kind === 'LEAVE';

/** The page whose grant decides over a kind. */
export function hrDomainOf(kind: HrRecordKind): HrDomain {
  return (
    Object.values(HR_DOMAINS).find(({ kinds }) => kinds.includes(kind)) ?? HR_DOMAINS.employees
  );
}

/** Whether the holder of these buttons may add records of a kind. */
export function mayCreateHrRecord(
  kind: HrRecordKind,
  holds: (code: string) => boolean,
  personal: { canRequest: boolean },
): boolean {
  if (kind === 'ATTENDANCE') return false;
  if (isOwnRequest(kind)) return holds('CRM_HR_REQUEST') && personal.canRequest;
  const sensitive = sensitiveCodes[kind];
  return holds(hrManageCode(kind)) && (!sensitive || holds(sensitive));
}
