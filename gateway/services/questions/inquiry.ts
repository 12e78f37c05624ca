/*
 * Defines the inquiry that the other steps work on and translates it in two directions. queryOf
 * makes the query for a single metric code, while questionOf writes the inquiry as a sentence and
 * variationsOf builds neighbouring questions with it. Those sentences come back as input, so their
 * words have to stay within what the reading side understands. Both directions share the defaults
 * for an open period and scope: the current month, or today for stock, and the widest scope the
 * user holds.
 */
import type { BiQuery, BiScope } from '../../../src/api/bi/bi-analytics';
import { addDays, addMonths, daysBetween, shanghaiToday } from '../../../src/shared/date-range';
import { currencyName } from '../../../src/shared/money';
import type { Member } from '../../core/directory';
import type { GatewayUser } from '../../core/types';
import { metrics } from '../metrics/metric-definitions';
import type { MetricCode, MetricSource } from '../metrics/metric-definitions';
import { groupings, splits } from './groupings';
import type { Grouping } from './groupings';
import type { Period } from './periods';
import type { Filter, Subject } from './subjects';

/** A question that can be answered. */
export interface Inquiry {
  currency?: string;
  /**
   * They may concern different metric families; queryOf applies to a code just those that belong
   * to it.
   */
  filters: readonly Filter[];
  goal: boolean;
  grouping?: Grouping;
  owner?: Member;
  /**
   * Left open on purpose when the question names none, because the default depends on the metric.
   */
  period?: Period;
  scope?: BiScope;
  subjects: readonly Subject[];
  who: boolean;
}

export const scopeNames: Readonly<Record<BiScope, string>> = {
  DEPARTMENT: '本部门',
  SELF: '本人',
  TENANT: '本企业',
};

/** The widest first */
export function scopesOf({ dataScopes }: GatewayUser): BiScope[] {
  // Whoever holds TENANT also gets DEPARTMENT, and SELF is added for everybody, so the list is not
  // empty. Its first element serves as the default scope.
  const held: BiScope[] = [];
  if (dataScopes.includes('TENANT')) held.push('TENANT');
  if (dataScopes.includes('DEPT') || held.length > 0) held.push('DEPARTMENT');
  return [...held, 'SELF'];
}

/**
 * Subjects may share codes; the set removes repeats and keeps the order of first mention.
 */
export const codesOf = ({ subjects }: Pick<Inquiry, 'subjects'>): MetricCode[] => [
  ...new Set(subjects.flatMap(({ codes }) => codes)),
];

const sourceOf = (code: MetricCode): MetricSource => metrics[code];

/** Stock is counted at the end of a period, everything else within it. */
export const isStock = (code: MetricCode): boolean => sourceOf(code).period === 'before-end';

/** How one figure of an inquiry is asked for; without a period the month counts, stock as of today. */
export function queryOf(
  { currency = 'CNY', filters, grouping, owner, period, scope }: Inquiry,
  code: MetricCode,
  user: GatewayUser,
  now: number,
): BiQuery {
  const today = shanghaiToday(now);
  const month = today.slice(0, 7);
  // The end is the day after the last one. On 2026-12-18 stock runs from 2026-12-18 to 2026-12-19,
  // and other figures from 2026-12-01 to 2027-01-01.
  const usual = isStock(code)
    ? { end: addDays(today, 1), start: today }
    : { end: `${addMonths(month, 1)}-01`, start: `${month}-01` };
  const { end, start } = period ?? usual;
  // A filter goes only to codes that begin with its family, so in a question about two subjects it
  // does not reach the other one's query.
  const own = filters.filter(({ family }) => code.startsWith(family));
  return {
    currency,
    dimension: grouping && splits(grouping, code) ? grouping.dimension : 'NONE',
    end,
    scope: scope ?? scopesOf(user)[0] ?? 'SELF',
    start,
    ...(owner && { owner: owner.userId }),
    ...Object.fromEntries(own.map(({ field, key }) => [field, key])),
  };
}

/** In words that are understood again; the person goes by the id. */
export function questionOf(inquiry: Inquiry): string {
  const { currency, filters, goal, grouping, owner, period, scope } = inquiry;
  // The first code alone decides between 是多少 and 有多少, even if several subjects are named.
  const [code] = codesOf(inquiry);
  const amount = code && ['金额', '天'].includes(sourceOf(code).unit);
  // A grouping that the subject brings along is not spelled out, since reading the subject again
  // restores it.
  const usual = inquiry.subjects.some((subject) => subject.grouping === grouping);
  const split = grouping && !usual ? `按${grouping.name}分布` : '';
  // A subject with more than two codes stands without a question ending.
  const whole = inquiry.subjects.some(({ codes }) => codes.length > 2);
  return [
    period?.label,
    scope && scopeNames[scope],
    owner && `${owner.displayName}的`,
    ...filters.map(({ label }) => label),
    currency && currency !== 'CNY' && currencyName(currency),
    inquiry.subjects.map(({ name }) => name).join('和'),
    inquiry.who
      ? '谁最多？'
      : (goal && '目标完成率') || split || (whole ? '' : amount ? '是多少？' : '有多少？'),
  ]
    .filter(Boolean)
    .join('');
}

/** What one may want to know next, as questions. */
export function variationsOf(inquiry: Inquiry, user: GatewayUser, now: number): string[] {
  const today = shanghaiToday(now);
  const { filters, grouping, owner, period, scope } = inquiry;
  const codes = codesOf(inquiry);
  const plain: Inquiry = { ...inquiry, goal: false, grouping: undefined, who: false };
  // A filter field in capitals is compared with the dimension: filtering by source rules out
  // splitting by SOURCE.
  const filtered = filters.map(({ field }) => field.toUpperCase());
  // Splitting by owner is offered only where more than one person can be in view: no owner chosen,
  // a scope beyond SELF held, and SELF not asked for.
  const amongPeople = !owner && scopesOf(user).length > 1 && scope !== 'SELF';
  const others = groupings
    .filter((one) => one !== grouping && codes.length === 1)
    .filter((one) => codes.every((code) => splits(one, code)))
    .filter(({ dimension }) => !filtered.includes(dimension) && dimension !== 'DAY')
    .filter(({ dimension }) => dimension !== 'MONTH' || isLong(period))
    .filter(({ dimension }) => dimension !== 'OWNER' || amongPeople);
  const month = today.slice(0, 7);
  // These labels have to match the named periods, as the questions are read again. For 2026-12
  // they start on 2026-11-01, 2026-12-01 and 2026-01-01.
  const months: Period[] = [
    { end: `${month}-01`, label: '上月', start: `${addMonths(month, -1)}-01` },
    { end: `${addMonths(month, 1)}-01`, label: '本月', start: `${month}-01` },
    {
      end: `${Number(month.slice(0, 4)) + 1}-01-01`,
      label: '今年',
      start: `${month.slice(0, 4)}-01-01`,
    },
  ];
  // The scope in force is left out, be it named or the default; with a person chosen no scope is
  // offered.
  const scopes = owner ? [] : scopesOf(user).filter((one) => one !== (scope ?? scopesOf(user)[0]));
  const own = questionOf(inquiry);
  // At most two other groupings come first, then the ungrouped question, then periods and scopes.
  // Periods are skipped when all codes are stock, and the inquiry's own wording is removed at the
  // end.
  return [
    ...others.slice(0, 2).map((one) => questionOf({ ...plain, grouping: one })),
    ...(grouping ? [questionOf(plain)] : []),
    ...months
      .filter(({ start }) => start !== (period?.start ?? `${month}-01`))
      .filter(() => !codes.every(isStock))
      .map((one) => questionOf({ ...plain, period: one })),
    ...scopes.map((one) => questionOf({ ...plain, scope: one })),
  ].filter((question) => question !== own);
}

/**
 * An open period stands for at most a month, so it does not count as long; a quarter does.
 */
const isLong = (period: Period | undefined): boolean =>
  period !== undefined && Number(daysBetween(period.start, period.end)) > 31;
