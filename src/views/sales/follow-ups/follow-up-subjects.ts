/*
 * Describes the kinds of record that a follow-up can belong to, with their labels, paths and
 * filter segments. `LABELS` doubles as the list of known kinds: `isSubjectType` tests against its
 * keys, and the label helper relies on that test.
 */
import type {
  FollowUpSubject,
  FollowUpSubjectRef,
  FollowUpSubjectType,
} from '@/api/sales/follow-up-operations';

const LABELS: Readonly<Record<FollowUpSubjectType, string>> = {
  CUSTOMER: '客户',
  LEAD: '线索',
  OPPORTUNITY: '商机',
};

/** The pages of the records themselves */
export const FOLLOW_UP_SUBJECT_PATHS: Readonly<Record<FollowUpSubjectType, string>> = {
  CUSTOMER: '/sales/customers',
  LEAD: '/sales/leads',
  OPPORTUNITY: '/sales/opportunities',
};

export const FOLLOW_UP_SUBJECT_SEGMENTS: readonly {
  label: string;
  value: '' | FollowUpSubjectType;
}[] = [
  { label: '全部', value: '' },
  { label: LABELS.LEAD, value: 'LEAD' },
  { label: LABELS.CUSTOMER, value: 'CUSTOMER' },
  { label: LABELS.OPPORTUNITY, value: 'OPPORTUNITY' },
];

/**
 * `Object.hasOwn` rather than `in`, since inherited names such as 'toString' would otherwise pass
 * as a kind.
 */
export const isSubjectType = (type: unknown): type is FollowUpSubjectType =>
  typeof type === 'string' && Object.hasOwn(LABELS, type);

export const followUpSubjectLabel = (type: unknown): string =>
  isSubjectType(type) ? LABELS[type] : '跟进对象';

/**
 * The kind is part of the key, so 'LEAD:7' and 'CUSTOMER:7' stay apart even with equal ids.
 */
export const followUpSubjectKey = ({ subjectId, subjectType }: FollowUpSubjectRef): string =>
  `${subjectType}:${subjectId}`;

/** The service decides by record, the button by page. */
export const canWriteFollowUpSubject = (
  subject: FollowUpSubject | undefined,
  maintains: boolean,
): boolean => subject?.canWrite === true && maintains;
