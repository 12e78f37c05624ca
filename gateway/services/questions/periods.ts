/*
 * Finds the periods in a question and turns them into a start, an end and a label. takePeriods
 * tries the patterns from the most specific to the loosest, and what one of them takes is gone for
 * the next. Dates are compared as text, which works because years come first and months and days
 * are padded to two digits. A label has to yield the same period when it is read again, so
 * relative names are kept only where the current day gives them their meaning.
 */
import { addDays, addMonths, isDateText, startOfWeek } from '../../../src/shared/date-range';
import type { Wording } from './wording';

export interface Period {
  /** The day after the last one */
  end: string;
  /** Understood again as it stands */
  label: string;
  /**
   * The first day, which belongs to the period.
   */
  start: string;
}

const digits = '一二三四五六七八九';
const numeral = `\\d{1,3}|[${digits}两十]{1,3}`;

/** 7, 七, 十五, 三十 */
function numberOf(text: string): number {
  if (/^\d+$/.test(text)) return Number(text);
  // 十五 splits into an empty part and 五, and the missing tens count as one: 15. 三十 gives 3 times 10
  // and no ones; 七 has no 十 and gets zero tens.
  const [tens = '', ones = ''] = text.includes('十') ? text.split('十') : ['0', text];
  const value = (sign: string) => (sign === '两' ? 2 : digits.indexOf(sign) + 1);
  return (tens === '0' ? 0 : value(tens) || 1) * 10 + (ones ? value(ones) : 0);
}

const months = (label: string, first: string, count = 1): Period => ({
  end: `${addMonths(first, count)}-01`,
  label,
  start: `${first}-01`,
});
const days = (label: string, start: string, count = 1): Period => ({
  end: addDays(start, count),
  label,
  start,
});
/**
 * Goes back to the first month of the quarter: for 2026-12 the remainder of 11 by 3 is 2, which
 * leads to 2026-10.
 */
const quarterOf = (month: string): string => addMonths(month, -((Number(month.slice(5)) - 1) % 3));

type Rule = [words: RegExp, periodOf: (today: string) => Period];

const named: readonly Rule[] = [
  [/今天|今日|当天/, (today) => days('今天', today)],
  [/昨天|昨日/, (today) => days('昨天', addDays(today, -1))],
  [/上个?(周|星期)/, (today) => days('上周', addDays(startOfWeek(today), -7), 7)],
  [/(本|这个?)(周|星期)/, (today) => days('本周', startOfWeek(today), 7)],
  [/上个?月/, (today) => months('上月', addMonths(today.slice(0, 7), -1))],
  [/本月|这个?月|当月/, (today) => months('本月', today.slice(0, 7))],
  [/上个?季度/, (today) => months('上季度', addMonths(quarterOf(today.slice(0, 7)), -3), 3)],
  [/(本|这个?)季度?/, (today) => months('本季度', quarterOf(today.slice(0, 7)), 3)],
  [/去年|上一?年/, (today) => months('去年', `${Number(today.slice(0, 4)) - 1}-01`, 12)],
  [/(今|本|这一?)年度?/, (today) => months('今年', `${today.slice(0, 4)}-01`, 12)],
];

/** This one, the last one, and the one before */
const saidYears = '今去前';
/**
 * Captures four digits or one of 今, 去 and 前, the latter only directly before 年.
 */
const ofYear = `(?:(\\d{4}|[${saidYears}](?=年))[-/年.]的?)?`;
const day = `${ofYear}(\\d{1,2})[-/月.](\\d{1,2})[日号]?`;
const aDay = new RegExp(`(?<!\\d)${day}`);
/**
 * Built from the day pattern twice, so a match yields six groups: year, month and day of both
 * ends.
 */
const aRange = new RegExp(`(?<!\\d)${day}(?:至|到|~|—|-)${day}`);
/**
 * The first form is spoken, such as 12月 with or without a year; the second is written, such as
 * 2026-12, and needs its year. They fill different groups.
 */
const aMonth = new RegExp(
  `(?<!\\d)${ofYear}(\\d{1,2})月份?|(?<!\\d)(\\d{4})[-/.](\\d{1,2})(?!\\d)`,
);
const aQuarter = new RegExp(`${ofYear}第?([一二三四1-4])季度`);
const aHalf = new RegExp(`${ofYear}([上下])半年`);
const aYear = /(?<!\d)(\d{4})年/;
const lately = new RegExp(`(?:最近|近|过去)?(${numeral})个?(天|日|周|星期|月)`);
const lengths: Readonly<Record<string, number>> = { 周: 7, 星期: 7, 月: 30 };

/** Every period that is named, taken out of the question; impossible days stay in it. */
export function takePeriods(wording: Wording, today: string): Period[] {
  const found: Period[] = [];
  const thisYear = Number(today.slice(0, 4));
  /** Without a year it is the latest that has begun: December is said in January, too. */
  const dayFrom = (own: string | undefined, month = '', number = '1') => {
    const on = (year: number | string) =>
      [year, month.padStart(2, '0'), number.padStart(2, '0')].join('-');
    // On 2027-01-04 a bare 12月 would begin on 2027-12-01, which is still to come, so it becomes
    // 2026-12-01.
    if (!own) return on(thisYear) > today ? on(thisYear - 1) : on(thisYear);
    // The position in the list is the number of years to go back: 今 0, 去 1, 前 2. Four digits are
    // not found there and are used as they stand.
    const ago = saidYears.indexOf(own);
    return on(ago < 0 ? own : thisYear - ago);
  };

  // Ranges have to come before single days, and days before months; otherwise 12月20日到1月3日 would
  // fall apart into two days, and 12月30日 would lose its month.
  wording.take(aRange, ([, y1, m1, d1, y2, m2, d2]) => {
    const start = dayFrom(y1, m1, d1);
    const year = Number(start.slice(0, 4));
    // From December on it may last until January.
    const [last] = [dayFrom(y2 ?? String(year), m2, d2), !y2 && dayFrom(String(year + 1), m2, d2)]
      .filter((day) => isDateText(day))
      .filter((day) => day >= start);
    if (!isDateText(start) || !last) return false;
    // push returns the new length, which is truthy and so reports the match as used; false leaves
    // the words in the question.
    return found.push({ end: addDays(last, 1), label: `${start}至${last}`, start });
  });
  wording.take(aDay, ([, own, month, number]) => {
    const start = dayFrom(own, month, number);
    return isDateText(start) && found.push(days(start, start));
  });
  wording.take(aMonth, ([, own, spoken, ownYear, written]) => {
    const start = dayFrom(own ?? ownYear, spoken ?? written);
    if (!isDateText(start)) return false;
    const month = start.slice(0, 7);
    return found.push(months(`${month.slice(0, 4)}年${Number(month.slice(5))}月`, month));
  });
  wording.take(aQuarter, ([, own, spoken = '']) => {
    const quarter = numberOf(spoken);
    // The fourth quarter begins in month 4 * 3 - 2 = 10. The year is then chosen as for a single
    // day.
    const first = dayFrom(own, String(quarter * 3 - 2)).slice(0, 7);
    const label = `${first.slice(0, 4)}年第${digits[quarter - 1] ?? ''}季度`;
    return found.push(months(label, first, 3));
  });
  wording.take(aHalf, ([, own, half]) => {
    const first = dayFrom(own, half === '上' ? '1' : '7').slice(0, 7);
    return found.push(months(`${first.slice(0, 4)}年${half}半年`, first, 6));
  });
  wording.take(aYear, ([, own]) => found.push(months(`${own}年`, `${own}-01`, 12)));
  // These come after the dated patterns, so that 去年12月 is read as one month and not as 去年 with a
  // month left over.
  for (const [words, periodOf] of named) {
    wording.take(words, () => found.push(periodOf(today)));
  }
  wording.take(lately, ([, count = '', unit = '']) => {
    // Lengths are converted to days, with a month as 30: 两周 becomes 近14天. The count includes
    // today, so 近7天 on 2026-12-18 starts on 2026-12-12. A length of zero is not taken.
    const length = numberOf(count) * (lengths[unit] ?? 1);
    return length > 0 && found.push(days(`近${length}天`, addDays(today, 1 - length), length));
  });
  return found;
}
