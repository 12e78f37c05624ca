/*
 * Checks which sources are accepted and how a source and a typed form become an event draft. Two
 * sources stand for the two cases, one due on a day and one at an instant, and each test spreads
 * its changes over copies of them. The current time is passed in, so the results do not hang on
 * the clock, but the typed times are read in the runtime's own zone.
 */
import { expect, test } from 'vitest';

import type { BusinessSource } from './business-events';
import { buildBusinessEventDraft, isValidBusinessSource } from './business-schedule-rules';

const id = '2b0c7f6e-93c4-4a55-8f6c-0d1f5f6a7b8c';
const contract: BusinessSource = {
  dueAt: null,
  dueDate: '2026-12-29',
  entityId: id,
  entityType: 'CONTRACT',
  id,
  observedAt: '2026-12-18T01:30:00Z',
  ownerUserId: '2001',
  tenantId: '1001',
  timeBasis: 'BUSINESS_DATE',
  type: 'CONTRACT_EXPIRING',
  version: 'a1'.repeat(32),
};
/**
 * Due at 09:00:20 in UTC+8: the 20 seconds cannot be typed in a field of minutes, so they show
 * whether the start was taken from the source.
 */
const followUp: BusinessSource = {
  ...contract,
  dueAt: '2026-12-29T01:00:20Z',
  dueDate: null,
  entityType: 'CUSTOMER',
  timeBasis: 'INSTANT',
  type: 'FOLLOW_UP_DUE',
};
/**
 * Eleven days before both due times, so neither source is overdue unless a test passes a later
 * time.
 */
const now = Date.parse(contract.observedAt);
const zone = 'Asia/Shanghai';
const form = {
  description: '',
  endAt: '2026-12-29T10:00',
  location: '',
  startAt: '2026-12-29T09:00',
  title: ' 签约 ',
};

test.each<[boolean, BusinessSource, object]>([
  [true, contract, {}],
  [true, followUp, {}],
  [false, contract, { version: 'A1'.repeat(32) }],
  [false, contract, { dueAt: undefined }],
  [false, contract, { entityType: 'PAYMENT_PLAN' }],
  [false, contract, { ownerUserId: '2002' }],
  [false, followUp, { dueDate: '2026-12-29' }],
  [false, followUp, { entityType: 'CONTRACT' }],
])('a source is accepted: %s', (accepted, source, changes) => {
  const { type } = source;
  const expected = { id, tenantId: '1001', type, userId: '2001' };
  expect(isValidBusinessSource({ ...source, ...changes }, expected)).toBe(accepted);
});

// An empty start gives no valid span. From 09:00 on 29 December, 31 days end at 09:00 on 29
// January, so 09:01 is one minute too long. The last span is only 25 hours and passes that check,
// but starts a day before the due date.
test.each([
  ['请填写有效标题和起止时间，日程最长31天。', { startAt: '' }],
  ['请填写有效标题和起止时间，日程最长31天。', { endAt: '2027-01-29T09:01' }],
  ['请明确选择业务日期当天的有效预约时刻。', { startAt: '2026-12-28T09:00' }],
])('a day without an hour: %s', (text, changes) => {
  const typed = { ...form, ...changes };
  expect(() => buildBusinessEventDraft(contract, typed, zone, now)).toThrow(text);
});

test('the event of an instant starts exactly then', () => {
  const late = { ...form, endAt: '2035-12-29T10:00' };
  expect(() => buildBusinessEventDraft(followUp, late, zone, now)).toThrow();
  // The typed start lies weeks before the due time and is ignored.
  const other = { ...form, startAt: '2026-12-01T09:00' };
  expect(buildBusinessEventDraft(followUp, other, zone, now)).toMatchObject({
    sourceVersion: followUp.version,
    startAt: followUp.dueAt,
    title: '签约',
  });
});

test.each([contract, followUp])(
  'what is overdue starts at any time from now on: $type',
  (source) => {
    // 20 seconds after the typed 09:30, which still passes because a start may lie up to a minute
    // back; 09:20 does not.
    const later = Date.parse('2027-01-05T01:30:20Z');
    const typed = { ...form, endAt: '2027-01-05T10:00', startAt: '2027-01-05T09:30' };
    // Holds only where the runtime's local time is UTC+8, since `zone` is merely copied into the
    // draft.
    const startAt = '2027-01-05T01:30:00.000Z';
    expect(buildBusinessEventDraft(source, typed, zone, later)).toMatchObject({ startAt });
    const gone = { ...typed, startAt: '2027-01-05T09:20' };
    expect(() => buildBusinessEventDraft(source, gone, zone, later)).toThrow(/^此事项已过期/);
  },
);
