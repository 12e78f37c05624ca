import { toShanghaiDateTimeInput } from '@/shared/date-time-input';

import type { HrFormData } from './record-form';
import type { HrRecordKind } from './record-kinds';
import { isMonth, textsOf } from './record-rules';
import type { HrFaults, TextOf } from './record-rules';
import type { HrRecord } from './records';

/** What a record must be like beside others: the one that it names, and what the employee has already. */

type Linked = Pick<HrRecord, 'data' | 'subjectUserId'>;

/** From where each change of employment starts. */
const changesFrom: Readonly<Record<string, readonly unknown[]>> = {
  // Who has left may come back.
  ENTRY: ['EXITED', 'PRE_ENTRY'],
  EXIT: ['PROBATION', 'REGULAR'],
  REGULAR: ['PROBATION'],
  TRANSFER: ['PROBATION', 'REGULAR'],
};

interface Fit {
  fault: string;
  field: string;
  fits: (linked: Linked, text: TextOf) => boolean;
  /** The field that names the other record */
  link: string;
}

const isMet = (value: unknown, typed: string) => !typed || typed === value;

const fits: Partial<Record<HrRecordKind, Fit>> = {
  CORRECTION: {
    fault: '所选考勤记录不是该考勤日期的，请重新选择。',
    field: 'attendanceId',
    fits: ({ data }, text) => isMet(data.day, text('day')),
    link: 'attendanceId',
  },
  EMPLOYMENT: {
    fault: '该员工目前的任职状态不能办理此项变更。',
    field: 'changeType',
    fits: ({ data }, text) =>
      changesFrom[text('changeType')]?.includes(data.employmentState) ?? false,
    link: 'profileId',
  },
  PAYROLL: {
    fault: '只能引用同一员工同一月份已确认的社保明细。',
    field: 'socialStatementId',
    fits: ({ data, subjectUserId }, text) =>
      isMet(subjectUserId, text('subjectUserId')) &&
      (!isMonth(text('period')) || text('period') === data.period),
    link: 'socialStatementId',
  },
  SOCIAL_STATEMENT: {
    fault: '计算月份不在参保期间内。',
    field: 'period',
    fits: ({ data }, text) =>
      !isMonth(text('period')) ||
      (text('period') >= String(data.periodFrom) && text('period') <= String(data.periodTo)),
    link: 'enrollmentId',
  },
};

/** Whether the record that this one names goes with it; `linked` knows them by their fields. */
export function hrLinkFaults(
  kind: HrRecordKind,
  form: HrFormData,
  linked: Readonly<Record<string, Linked | undefined>>,
): HrFaults {
  const rule = fits[kind];
  const named = rule && linked[rule.link];
  return named && !rule.fits(named, textsOf(form)) ? { [rule.field]: rule.fault } : {};
}

type Stored = Pick<HrRecord, 'data' | 'id' | 'kind' | 'status' | 'subjectUserId'>;

interface Single {
  /** What is looked through, unless it is the kind itself */
  among?: HrRecordKind;
  fault: string;
  field: string;
  isTaken: (other: Stored, text: TextOf) => boolean;
}

const ofTheMonth = ({ data }: Stored, text: TextOf) => data.period === text('period');

/** Of these an employee has one, one a month, or one at a time. */
const singles: Partial<Record<HrRecordKind, Single>> = {
  CORRECTION: {
    among: 'ATTENDANCE',
    fault: '当天已有考勤记录，请先选择该记录。',
    field: 'attendanceId',
    isTaken: ({ data, id }, text) => data.day === text('day') && id !== text('attendanceId'),
  },
  EMPLOYEE: { fault: '该员工已有任职档案。', field: 'staffId', isTaken: () => true },
  LEAVE: {
    fault: '该时段已有请假申请。',
    field: 'startsAt',
    isTaken({ data, status }, text) {
      const [from, to] = [data.startsAt, data.endsAt].map((at) =>
        toShanghaiDateTimeInput(String(at)),
      );
      const stands = ['APPROVED', 'DRAFT', 'SUBMITTED'].includes(status);
      const start = text('startsAt');
      return stands && start !== '' && start < (to ?? '') && text('endsAt') > (from ?? '');
    },
  },
  PAYROLL: { fault: '该员工当月已有工资单。', field: 'period', isTaken: ofTheMonth },
  SOCIAL_STATEMENT: { fault: '该员工当月已有社保明细。', field: 'period', isTaken: ofTheMonth },
};

/** Where to look for what leaves no room for another record of this kind; nowhere for most */
export const hrSingleAmong = (kind: HrRecordKind): HrRecordKind | undefined =>
  singles[kind] && (singles[kind].among ?? kind);

/** Whether the employee has such a record already; `own` is the one that is being written. */
export function hrSingleFaults(
  kind: HrRecordKind,
  form: HrFormData,
  others: readonly Stored[],
  own: { id?: string; subjectUserId: string },
): HrFaults {
  const rule = singles[kind];
  const text = textsOf(form);
  const taken = others.some(
    (other) =>
      other.kind === hrSingleAmong(kind) &&
      other.id !== own.id &&
      other.subjectUserId === own.subjectUserId &&
      rule?.isTaken(other, text),
  );
  return rule && taken ? { [rule.field]: rule.fault } : {};
}
