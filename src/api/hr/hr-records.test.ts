/*
 * Checks how HR records are turned into text, into save payloads and into the right to create
 * them. Stored data goes through the form and back into a payload, so the save cases show which
 * untouched values are left out, emptied or sent as null. Labels and summaries depend on the
 * record's kind, and the same code may read differently for two kinds.
 */
import { describe, expect, it } from 'vitest';

import { buildHrRecordPayload, defaultHrFormData, hrFormDataOf } from './record-form';
import type { HrRecordKind } from './record-kinds';
import { hrHistoryLabel, hrStatusLabel } from './record-labels';
import { mayCreateHrRecord } from './record-rights';
import { hrDetailRows, summarizeHrRecord } from './record-texts';
import type { HrRecord } from './records';

/**
 * The cast lets a case give only the data it is about; code under test that reads another field of
 * the record would find undefined.
 */
const record = (kind: HrRecordKind, data: HrRecord['data']) =>
  ({ data, kind, subjectName: '林若溪' }) as HrRecord;

// A correction outranks lateness in the first row, and a missing clock-in or clock-out is worded
// as such. Instants are shown eight hours ahead of UTC: 00:51Z becomes 08:51 and 10:20Z becomes
// 18:20.
it.each<[HrRecordKind, HrRecord['data'], string]>([
  [
    'ATTENDANCE',
    { corrected: true, day: '2026-12-07', late: true },
    '2026-12-07 · 已补卡 · 未下班',
  ],
  [
    'ATTENDANCE',
    { day: '2026-12-07', early: true, effectiveIn: 'x', effectiveOut: 'x' },
    '2026-12-07 · 正常上班 · 早退',
  ],
  ['ATTENDANCE', { day: '2026-12-07', effectiveOut: 'x' }, '2026-12-07 · 缺上班卡 · 已下班'],
  [
    'CORRECTION',
    { actualIn: '2026-12-07T00:51:00Z', actualOut: '2026-12-07T10:20:00Z', day: '2026-12-07' },
    '2026-12-07 · 08:51 至 18:20',
  ],
  [
    'INTERVIEW',
    { candidateName: '苏晓岚', plannedAt: '2026-12-07T06:00:00Z' },
    '苏晓岚 · 2026年12月7日 14:00 · 无',
  ],
  ['LEAVE', { leaveType: 'SICK', naturalHours: 8 }, '病假 · 8自然小时'],
])('%s reads as one line', (kind, data, line) => {
  expect(summarizeHrRecord(record(kind, data))).toBe(line);
});

it('codes mean what they mean for their kind', () => {
  expect(hrStatusLabel('CANDIDATE', 'APPLIED')).toBe('已申请');
  expect(hrStatusLabel('EMPLOYMENT', 'APPLIED')).toBe('已生效');
  // An employee's history holds events of the employment under a prefix. The rest is looked up as
  // an employment status, and an unknown one is shown as that rest, here MOVED.
  expect(hrHistoryLabel('EMPLOYEE', 'EMPLOYMENT_APPLIED')).toBe('已生效');
  expect(hrHistoryLabel('INTERVIEW', 'SENSITIVE_READ')).toBe('查看面试结果');
  expect(hrHistoryLabel('EMPLOYEE', 'EMPLOYMENT_MOVED')).toBe('MOVED');
});

it('a shift names those of each list, and nobody to whom no names are told', () => {
  const data = { assignedSubjectIds: ['staff:2'], userIds: ['1'] };
  // The last two detail rows are the two member lists, account ids before subject ids. Moving
  // those rows in the layout breaks this slice.
  const members = (names?: object) =>
    hrDetailRows(record('SHIFT', { ...data, userNames: names }))
      .slice(-2)
      .map(({ value }) => value);
  expect(members({ 1: '林若溪', 'staff:2': '陈思远' })).toEqual(['林若溪', '陈思远']);
  // Without a name map the ids themselves must not show, so both lists fall back to a neutral
  // text.
  expect(members()).toEqual(['当前账号有权班次', '当前账号有权班次']);
});

describe('a save', () => {
  it('keeps contact data and notes that nobody has typed anew', () => {
    const candidate = { ...defaultHrFormData('CANDIDATE'), phone: '' };
    // An empty phone is left out of this save, because sending it would wipe the stored number
    // that the form did not show. With true as the last argument there is nothing to keep, and the
    // empty text goes along.
    expect(buildHrRecordPayload('CANDIDATE', candidate, false)).not.toHaveProperty('phone');
    expect(buildHrRecordPayload('CANDIDATE', candidate, true)).toMatchObject({ phone: '' });
    const payslip = hrFormDataOf(record('PAYROLL', { period: '2026-12' }));
    // A note that was not loaded is absent from the payload, whereas one set to the empty text is
    // sent and clears it. The unset link to a statement goes as null.
    expect(buildHrRecordPayload('PAYROLL', payslip, false)).not.toHaveProperty('note');
    expect(buildHrRecordPayload('PAYROLL', { ...payslip, note: '' }, false)).toMatchObject({
      note: '',
      period: '2026-12',
      socialStatementId: null,
    });
  });

  it('leaves out what a metric has no use for once it is scored by hand', () => {
    const metrics = [{ name: '新签', targetValue: '12', weight: '100' }];
    // Same metrics, two methods: scoring by hand drops targetValue and keeps name and weight.
    const sent = (method: string) =>
      buildHrRecordPayload(
        'PERFORMANCE',
        { ...defaultHrFormData('PERFORMANCE'), method, metrics },
        false,
      ).metrics;
    expect(sent('KPI')).toEqual(metrics);
    expect(sent('LEGACY_MANUAL')).toEqual([{ name: '新签', weight: '100' }]);
  });

  it('sends times as instants, and none that cannot be read', () => {
    const form = { ...defaultHrFormData('LEAVE'), startsAt: '2026-12-18T09:00' };
    // 09:00 on the form is 01:00 UTC. An end left empty becomes null, but text that is no time
    // throws instead of being sent as null.
    expect(buildHrRecordPayload('LEAVE', form, false)).toMatchObject({
      endsAt: null,
      startsAt: '2026-12-18T01:00:00.000Z',
    });
    expect(() => buildHrRecordPayload('LEAVE', { ...form, endsAt: '9 Uhr' }, false)).toThrow(
      '时刻无效',
    );
  });

  it('names the linked record as it was seen', () => {
    // The version read with the linked profile must survive the form, so that the server can
    // notice a profile changed since.
    const stored = record('EMPLOYMENT', { expectedProfileVersion: 3, profileId: 'p' });
    const form = hrFormDataOf(stored);
    expect(buildHrRecordPayload('EMPLOYMENT', form, false)).toMatchObject({
      expectedProfileVersion: 3,
      profileId: 'p',
    });
  });
});

// Columns are the kind, the codes held, whether the user may file requests, and the expected
// answer. A candidate needs the sensitive right besides the recruitment one. Leave hangs on
// canRequest as well as its code, while a social policy ignores canRequest.
it.each<[HrRecordKind, string[], boolean, boolean]>([
  ['ATTENDANCE', ['CRM_HR_ATTENDANCE_MANAGE'], true, false],
  ['CANDIDATE', ['CRM_HR_RECRUITMENT_MANAGE'], true, false],
  ['CANDIDATE', ['CRM_HR_RECRUITMENT_MANAGE', 'CRM_HR_CANDIDATE_SENSITIVE'], true, true],
  ['INTERVIEW', ['CRM_HR_RECRUITMENT_MANAGE'], true, false],
  ['LEAVE', ['CRM_HR_REQUEST'], false, false],
  ['LEAVE', ['CRM_HR_REQUEST'], true, true],
  ['SOCIAL_POLICY', ['CRM_HR_PAYROLL_MANAGE'], false, true],
])('%s may be added with %s: %s %s', (kind, codes, canRequest, may) => {
  expect(mayCreateHrRecord(kind, (code) => codes.includes(code), { canRequest })).toBe(may);
});
