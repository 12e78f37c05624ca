/*
 * Tests the rules for HR records through the faults they report, by field key. The first block
 * checks the values of a form against a fixed time, the second what a record links to, and the
 * third how many records an employee may have at once. The later blocks share `other`, which
 * stands for a record that is already stored.
 */
import { expect, test } from 'vitest';

import { defaultHrFormData } from './record-form';
import type { HrRecordKind } from './record-kinds';
import { hrValueFaults } from './record-rules';
import type { HrRecord } from './records';
import { hrLinkFaults, hrSingleFaults } from './related-rules';

/**
 * Takes the place of the clock, so the results do not depend on the day of the run. The default
 * `retentionUntil` still follows the real date, which is why both candidate rows set their own.
 */
const noon = '2026-12-18T12:00';

// Each row holds a kind, the values that differ from its default form, and all the faults
// expected. Several sit right at a limit: 12:01 is one minute after `noon`, and 366 days from
// 2026-12-18T09:00 end on 2027-12-19 at 09:00, so 09:01 is too long.
test.each<[HrRecordKind, object, Record<string, string>]>([
  ['CANDIDATE', { retentionUntil: '2026-12-18' }, {}],
  ['CANDIDATE', { retentionUntil: '2026-12-17' }, { retentionUntil: '保留截止日不能早于今天。' }],
  [
    'CORRECTION',
    { actualIn: '2026-12-18T09:00', actualOut: '2026-12-18T12:01', day: '2026-12-18' },
    { actualOut: '不能为还没有到的时刻申请补卡。' },
  ],
  [
    'CORRECTION',
    { actualIn: '2026-12-16T09:00', actualOut: '2026-12-17T09:00', day: '2026-12-17' },
    { actualIn: '实际上下班须在考勤日期当天。' },
  ],
  [
    'LEAVE',
    { endsAt: '2026-12-18T09:00', startsAt: '2026-12-18T09:00' },
    { endsAt: '请假结束须晚于请假开始。' },
  ],
  [
    'LEAVE',
    { endsAt: '2027-12-19T09:01', startsAt: '2026-12-18T09:00' },
    { endsAt: '一次请假最长366天。' },
  ],
  ['POSITION', { headcount: 0 }, { headcount: '招聘人数至少为1。' }],
  [
    'SHIFT',
    { excludedDates: ['2026-12-25', '2026-12-32'], workDays: [] },
    { excludedDates: '排除日期须为YYYY-MM-DD日期。', workDays: '请选择至少一个工作日。' },
  ],
  [
    'SOCIAL_ENROLLMENT',
    { base: '-1', employerBase: '13600.5', periodFrom: '2026-07', periodTo: '2026-7' },
    { base: '个人核定基数须为非负数，最多2位小数。', periodTo: '月份须为YYYY-MM，例如2026-12。' },
  ],
])('%s with %o', (kind, values, faults) => {
  // `toEqual` compares the whole object, so an additional fault fails a row just as a missing one
  // does.
  expect(hrValueFaults(kind, { ...defaultHrFormData(kind), ...values }, noon)).toEqual(faults);
});

/**
 * The fixed id and subject matter: the tests below compare them with the record being edited and
 * its employee.
 */
const other = (kind: HrRecordKind, data: object, status = 'DRAFT') =>
  ({ data, id: 'other', kind, status, subjectUserId: 'staff:1' }) as HrRecord;

test('what a record names goes with it', () => {
  const statement = other('SOCIAL_STATEMENT', { period: '2026-12' });
  const choose = (form: object) =>
    Object.keys(hrLinkFaults('PAYROLL', { ...form }, { socialStatementId: statement }));
  // With an unfinished month and no employee chosen yet, no mismatch is to be reported.
  expect(choose({ period: '2026-1', subjectUserId: '' })).toEqual([]);
  // The employee fits but the month does not; the next line has it the other way round.
  expect(choose({ period: '2026-11', subjectUserId: 'staff:1' })).toEqual(['socialStatementId']);
  expect(choose({ period: '2026-12', subjectUserId: 'staff:2' })).toEqual(['socialStatementId']);
  const profile = other('EMPLOYEE', { employmentState: 'REGULAR' });
  const change = (changeType: string) =>
    Object.keys(hrLinkFaults('EMPLOYMENT', { changeType }, { profileId: profile }));
  // Somebody whose state is `REGULAR` cannot enter again but can be transferred.
  expect([change('ENTRY'), change('TRANSFER')]).toEqual([['changeType'], []]);
});

test('of some records an employee has one, one a month, or one at a time', () => {
  const own = { subjectUserId: 'staff:1' };
  const payslips = [other('PAYROLL', { period: '2026-12' })];
  const december = { period: '2026-12' };
  expect(hrSingleFaults('PAYROLL', december, payslips, own)).toHaveProperty('period');
  // The same id means that the stored payslip is the one being edited, so it is no duplicate of
  // itself.
  expect(hrSingleFaults('PAYROLL', december, payslips, { ...own, id: 'other' })).toEqual({});
  expect(hrSingleFaults('PAYROLL', december, payslips, { subjectUserId: 'staff:2' })).toEqual({});
  // Stored times are instants while the form holds Shanghai time: this leave runs there from 09:00
  // to 18:00.
  const times = { endsAt: '2026-12-18T10:00:00Z', startsAt: '2026-12-18T01:00:00Z' };
  const leave = (status: string, startsAt: string) =>
    Object.keys(
      hrSingleFaults(
        'LEAVE',
        { endsAt: '2026-12-20T09:00', startsAt },
        [other('LEAVE', times, status)],
        own,
      ),
    );
  expect(leave('DRAFT', '2026-12-18T17:59')).toEqual(['startsAt']);
  // Starting at the very minute the other leave ends is no overlap; 17:59 above is.
  expect(leave('DRAFT', '2026-12-18T18:00')).toEqual([]);
  // A withdrawn leave no longer blocks its time.
  expect(leave('WITHDRAWN', '2026-12-18T17:59')).toEqual([]);
});
