import { addDays, isDateText, shanghaiClock, shanghaiToday } from '@/shared/date-range';

import { HR_FIELD_SCHEMAS } from './record-fields';
import type { HrFieldSpec } from './record-fields';
import type { HrFormData } from './record-form';
import type { HrRecordKind } from './record-kinds';

/**
 * What the values of a record must be like: told at the field of a form, and refused by the service in
 * the same words. They are those of a form, with times on the clocks of Shanghai.
 */

/** What is wrong, by the key of the field; empty when nothing is. */
export type HrFaults = Record<string, string>;

export type TextOf = (key: string) => string;

interface Rule {
  fault: string;
  field: string;
  /** `now` is date and minute. */
  isBroken: (text: TextOf, now: string) => boolean;
}

/** Of what a record is called */
export const LONGEST_NAME = 200;
const LONGEST_LEAVE = 366;
const OTHER_DAY_TEXT = '实际上下班须在考勤日期当天。';

export const isMonth = (text: string) => /^\d{4}-(?:0[1-9]|1[0-2])$/.test(text);

export const textsOf =
  (form: HrFormData): TextOf =>
  (key) =>
    String(form[key] ?? '').trim();

const notBefore = (field: string, start: string, fault: string): Rule => ({
  fault,
  field,
  isBroken: (text) => text(field) < text(start),
});
const after = (field: string, start: string, fault: string): Rule => ({
  fault,
  field,
  isBroken: (text) => text(field) <= text(start),
});
const onItsDay = (field: string): Rule => ({
  fault: OTHER_DAY_TEXT,
  field,
  isBroken: (text) => !text(field).startsWith(text('day')),
});

const rules: Partial<Record<HrRecordKind, readonly Rule[]>> = {
  CANDIDATE: [
    {
      fault: `候选姓名最多${LONGEST_NAME}字。`,
      field: 'candidateName',
      isBroken: (text) => text('candidateName').length > LONGEST_NAME,
    },
    {
      fault: '保留截止日不能早于今天。',
      field: 'retentionUntil',
      isBroken: (text, now) => text('retentionUntil') < now.slice(0, 10),
    },
  ],
  CORRECTION: [
    onItsDay('actualIn'),
    onItsDay('actualOut'),
    after('actualOut', 'actualIn', '实际下班须晚于实际上班。'),
    {
      fault: '不能为还没有到的时刻申请补卡。',
      field: 'actualOut',
      isBroken: (text, now) => text('actualOut') > now,
    },
  ],
  EMPLOYMENT: [
    {
      fault: '调动须选择新的任职部门或岗位。',
      field: 'departmentId',
      isBroken: (text) =>
        text('changeType') === 'TRANSFER' && !text('departmentId') && !text('postId'),
    },
  ],
  LEAVE: [
    after('endsAt', 'startsAt', '请假结束须晚于请假开始。'),
    {
      fault: `一次请假最长${LONGEST_LEAVE}天。`,
      field: 'endsAt',
      isBroken(text) {
        const [day = '', time = ''] = text('startsAt').split('T');
        return text('endsAt') > `${addDays(day, LONGEST_LEAVE)}T${time}`;
      },
    },
  ],
  PERFORMANCE: [notBefore('periodEnd', 'periodStart', '周期结束不能早于周期开始。')],
  POSITION: [
    {
      fault: '招聘人数至少为1。',
      field: 'headcount',
      isBroken: (text) => Number(text('headcount')) < 1,
    },
  ],
  SHIFT: [
    after('endTime', 'startTime', '下班时刻须晚于上班时刻。'),
    { fault: '请选择至少一个工作日。', field: 'workDays', isBroken: (text) => !text('workDays') },
  ],
  SOCIAL_ENROLLMENT: [notBefore('periodTo', 'periodFrom', '参保结束月不能早于起始月。')],
  SOCIAL_POLICY: [notBefore('effectiveTo', 'effectiveFrom', '结束日期不能早于生效日期。')],
};

/** What was agreed on takes no effect before its day. */
export function hrEffectFault({ effectiveDate }: HrFormData, today = shanghaiToday()): string {
  const day = typeof effectiveDate === 'string' ? effectiveDate : '';
  return day > today ? `生效日期为${day}，到期前不能执行生效。` : '';
}

/** What is protected of payslips and enrolments, but for a payslip's note */
export const isAmount = (kind: HrRecordKind, { sensitive, type }: HrFieldSpec): boolean =>
  kind !== 'CANDIDATE' && Boolean(sensitive) && type === 'text';

/** Of a text that stands for a month, an amount or days */
function formatFault(kind: HrRecordKind, field: HrFieldSpec, text: string): string {
  if (field.type === 'dates') {
    return text.split(',').every(isDateText) ? '' : `${field.label}须为YYYY-MM-DD日期。`;
  }
  const ofMonth = field.type === 'text' && field.key.startsWith('period');
  if (ofMonth && !isMonth(text)) return '月份须为YYYY-MM，例如2026-12。';
  if (!isAmount(kind, field) || /^\d{1,15}(?:\.\d{1,2})?$/.test(text)) return '';
  return `${field.label}须为非负数，最多2位小数。`;
}

/** What is wrong with the values themselves; whether any is missing is looked at apart. */
export function hrValueFaults(
  kind: HrRecordKind,
  form: HrFormData,
  now = shanghaiClock(Date.now()),
): HrFaults {
  const text = textsOf(form);
  const faults: HrFaults = {};
  for (const field of HR_FIELD_SCHEMAS[kind]) {
    const typed = text(field.key);
    const fault = typed && formatFault(kind, field, typed);
    if (fault) faults[field.key] = fault;
  }
  for (const { fault, field, isBroken } of rules[kind] ?? []) {
    if (!faults[field] && isBroken(text, now)) faults[field] = fault;
  }
  return faults;
}
