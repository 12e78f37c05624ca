import type {
  BiGroup,
  BiMetricDefinition,
  BiMetricReport,
  BiQuery,
  BiScope,
} from '../../../src/api/bi/bi-analytics';
import { shanghaiClock } from '../../../src/shared/date-range';
import { forbidden } from '../../core/error';
import { moneyText, scaled, sumOf } from '../../core/money';
import { inDataScope, visibleOwners } from '../../core/scope';
import type { Gateway, GatewayUser } from '../../core/types';
import { definitionOf, metrics } from './metric-definitions';
import type { MetricCode, MetricSource } from './metric-definitions';
import { metricRecords } from './metric-records';
import type { MetricRecord } from './metric-records';

const scopes = { DEPARTMENT: ['DEPT', 'TENANT'], SELF: [], TENANT: ['TENANT'] } as const;

/** Refuses whoever asks for more than his own range. */
export function expectScope({ dataScopes }: GatewayUser, scope: BiScope): void {
  const wider: readonly string[] = scopes[scope];
  if (scope !== 'SELF' && !dataScopes.some((held) => wider.includes(held))) {
    throw forbidden('当前账号没有该数据范围。');
  }
}

/**
 * The one place in which a figure is worked out: boards, rankings, questions, reports and exports
 * ask here, so that they can't differ.
 */
export function metricBook(gateway: Gateway) {
  const records = gateway.part(metricRecords);

  return { leftOut, recordsOf, report };

  /** The records behind a figure, newest first: those of the query's group where it names one. */
  function recordsOf(code: MetricCode, user: GatewayUser, query: BiQuery): MetricRecord[] {
    const metric: MetricSource = metrics[code];
    return inAllCurrencies(code, user, query).filter(
      ({ currency }) => !metric.monetary || currency === query.currency,
    );
  }

  /** An amount is in one currency: the same figure in each other one in which there is something */
  function leftOut(code: MetricCode, user: GatewayUser, query: BiQuery): BiMetricReport[] {
    const metric: MetricSource = metrics[code];
    const found = metric.monetary ? inAllCurrencies(code, user, query) : [];
    const others = new Set(found.map(({ currency }) => currency ?? query.currency));
    others.delete(query.currency);
    return [...others]
      .sort()
      .map((currency) => report(code, user, { ...query, currency, dimension: 'NONE' }));
  }

  function inAllCurrencies(code: MetricCode, user: GatewayUser, query: BiQuery): MetricRecord[] {
    const metric: MetricSource = metrics[code];
    const { owner, scope, source, status } = query;
    expectScope(user, scope);
    const owners = visibleOwners(user, gateway.users);
    // What belongs to nobody is seen with the whole tenant alone.
    const seen = (record: MetricRecord) =>
      scope === 'TENANT' ||
      (owners.has(record.owner) && inDataScope(scope, record.owner, user, gateway.users));
    const counted = metric
      .records(records, user)
      .filter((record) => metric.keep?.(record) ?? true)
      .filter((record) => isDue(record, metric, query) && seen(record))
      .filter((record) => !owner || record.owner === owner)
      .filter((record) => !status || record.status === status)
      .filter((record) => !source || record.source === source);
    return inGroup(counted, query);
  }

  function report(code: MetricCode, user: GatewayUser, query: BiQuery): BiMetricReport {
    const metric: MetricSource = metrics[code];
    const found = recordsOf(code, user, query);
    return reportOf(found, definitionOf(code), query, gateway.clock.now(), metric);
  }
}

/** The newest first; only those of the group that is asked for, where one is. */
export function inGroup(records: readonly MetricRecord[], query: BiQuery): MetricRecord[] {
  return records
    .filter((record) => query.group === undefined || keyOf(record, query) === query.group)
    .sort((one, other) => other.day.localeCompare(one.day) || one.id.localeCompare(other.id));
}

/** What the records come to, as a whole and by the dimension of the query. */
export function reportOf(
  found: readonly MetricRecord[],
  definition: BiMetricDefinition,
  query: BiQuery,
  now: number,
  counting: Counting = {},
): BiMetricReport {
  return {
    definition,
    generatedAt: shanghaiClock(now).replace('T', ' '),
    groups: query.dimension === 'NONE' ? [] : groupsOf(counting, found, query),
    query,
    records: found.length,
    value: valueOf(counting, found),
  };
}

type Counting = Pick<MetricSource, 'counts' | 'monetary' | 'statuses'>;

export function isDue(
  { day }: MetricRecord,
  { period }: Pick<MetricSource, 'period'>,
  { end, start }: BiQuery,
): boolean {
  if (day === '') return false;
  if (period === 'before-start') return day < start;
  return day < end && (period === 'before-end' || day >= start);
}

/** None for an average without a sample. */
function valueOf(
  { counts, monetary }: Counting,
  found: readonly MetricRecord[],
): null | number | string {
  const values = found.map(({ value }) => value);
  if (monetary) return moneyText(sumOf(values));
  if (counts === 'sum') return decimal(total(values, 4), 4);
  if (counts === 'subjects') return new Set(found.map(({ entityId }) => entityId)).size;
  if (counts !== 'average') return found.length;
  return found.length > 0 ? decimal(total(values, 1) / BigInt(found.length), 1) : null;
}

/** Times and stages go on, everything else comes with the largest first. */
function groupsOf(counting: Counting, found: readonly MetricRecord[], query: BiQuery): BiGroup[] {
  const byKey = new Map<string, MetricRecord[]>();
  for (const record of found) {
    const key = keyOf(record, query);
    byKey.set(key, [...(byKey.get(key) ?? []), record]);
  }
  const groups = [...byKey].map(([key, members]) => ({
    key,
    records: members.length,
    value: valueOf(counting, members) ?? '',
  }));
  const { dimension } = query;
  const overTime = dimension === 'DAY' || dimension === 'MONTH';
  if (overTime) return groups.sort((one, other) => one.key.localeCompare(other.key));
  const { statuses } = counting;
  return dimension === 'STATUS' && statuses
    ? groups.sort((one, other) => statuses.indexOf(one.key) - statuses.indexOf(other.key))
    : groups.sort((one, other) => Number(other.value) - Number(one.value));
}

function keyOf(record: MetricRecord, { dimension }: BiQuery): string {
  switch (dimension) {
    case 'DAY': {
      return record.day;
    }
    case 'MONTH': {
      return record.day.slice(0, 7);
    }
    case 'OWNER': {
      return record.owner;
    }
    case 'PRODUCT': {
      return record.product ?? '';
    }
    case 'SOURCE': {
      return record.source;
    }
    case 'STATUS': {
      return record.status;
    }
    case 'NONE': {
      return '';
    }
  }
}

const total = (values: readonly string[], digits: number): bigint =>
  values.reduce((sum, value) => sum + scaled(value, digits), 0n);

/** 12.50 reads 12.5, 12.00 reads 12. */
function decimal(amount: bigint, digits: number): string {
  const text = String(amount).padStart(digits + 1, '0');
  return `${text.slice(0, -digits)}.${text.slice(-digits)}`.replace(/\.?0+$/, '');
}
