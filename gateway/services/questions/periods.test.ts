/*
 * Checks that a spoken period becomes the right dates for a given day, above all around the turn
 * of the year. The end in the table is the day after the last one.
 */
import { expect, it } from 'vitest';

import { takePeriods } from './periods';
import { wordingOf } from './wording';

it.each([
  ['2027-01-04', '12月', '2026-12-01', '2027-01-01'],
  ['2027-01-04', '去年12月', '2026-12-01', '2027-01-01'],
  ['2027-01-04', '12月30日', '2026-12-30', '2026-12-31'],
  ['2027-01-04', '12月20日到1月3日', '2026-12-20', '2027-01-04'],
  ['2027-01-04', '第四季度', '2026-10-01', '2027-01-01'],
  ['2027-01-04', '去年下半年', '2026-07-01', '2027-01-01'],
  ['2027-01-04', '上季度', '2026-10-01', '2027-01-01'],
  ['2027-01-03', '上周', '2026-12-21', '2026-12-28'],
  ['2027-01-03', '本周', '2026-12-28', '2027-01-04'],
  ['2026-12-18', '12月1日至12月31日', '2026-12-01', '2027-01-01'],
  ['2026-12-18', '今年二季度', '2026-04-01', '2026-07-01'],
  ['2028-02-29', '去年', '2027-01-01', '2028-01-01'],
  ['2028-03-31', '上个月', '2028-02-01', '2028-03-01'],
])('on %s, %s is one period that has begun', (today, said, start, end) => {
  const wording = wordingOf(`${said}新增线索`);
  const [period, ...others] = takePeriods(wording, today);
  expect(period).toMatchObject({ end, start });
  // Exactly one period may be found and its words must be gone from the question; leftovers would
  // show that two rules shared one expression or that one took too little.
  expect([others, wording.left()]).toEqual([[], ['新增线索']]);
  // Follow-up questions name it by its label, also next year.
  expect(takePeriods(wordingOf(period?.label ?? ''), today)).toEqual([period]);
});
