import type { BiGroup, BiMetricReport, BiQuery } from '../../../src/api/bi/bi-analytics';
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

/**
 * The one place in which a figure is worked out: boards, rankings, questions, reports and exports
 * ask here, so that they can't differ.
 */
export function metricBook(gateway: Gateway) {
  const records = gateway.part(metricRecords);

  return { recordsOf, report };

  /** The records behind a figure, newest first: those of the query's group where it names one. */
  function recordsOf(code: MetricCode, user: GatewayUser, query: BiQuery): MetricRecord[] {
    const metric: MetricSource = metrics[code];
    const { currency, group, owner, scope, source, status } = query;
    const wider: readonly string[] = scopes[scope];
    if (scope !== 'SELF' && !user.dataScopes.some((held) => wider.includes(held))) {
      throw forbidden('当前账号没有该数据范围。');
    }
    const owners = visibleOwners(user, gateway.users);
    // What belongs to nobody is seen with the whole tenant alone.
    const seen = (record: MetricRecord) =>
      scope === 'TENANT' ||
      (owners.has(record.owner) && inDataScope(scope, record.owner, user, gateway.users));
    return metric
      .records(records, user)
      .filter((record) => metric.keep?.(record) ?? true)
      .filter((record) => isDue(record, metric, query) && seen(record))
      .filter((record) => !metric.monetary || record.currency === currency)
      .filter((record) => !owner || record.owner === owner)
      .filter((record) => !status || record.status === status)
      .filter((record) => !source || record.source === source)
      .filter((record) => group === undefined || keyOf(record, query) === group)
      .sort((one, other) => other.day.localeCompare(one.day) || one.id.localeCompare(other.id));
  }

  function report(code: MetricCode, user: GatewayUser, query: BiQuery): BiMetricReport {
    const found = recordsOf(code, user, query);
    return {
      definition: definitionOf(code),
      generatedAt: shanghaiClock(gateway.clock.now()).replace('T', ' '),
      groups: query.dimension === 'NONE' ? [] : groupsOf(code, found, query),
      query,
      records: found.length,
      value: valueOf(code, found),
    };
  }
}

function isDue({ day }: MetricRecord, { period }: MetricSource, { end, start }: BiQuery): boolean {
  if (day === '') return false;
  if (period === 'before-start') return day < start;
  return day < end && (period === 'before-end' || day >= start);
}

/** None for an average without a sample. */
export function valueOf(code: MetricCode, found: readonly MetricRecord[]): null | number | string {
  const { counts, monetary }: MetricSource = metrics[code];
  const values = found.map(({ value }) => value);
  if (monetary) return moneyText(sumOf(values));
  if (counts === 'sum') return decimal(total(values, 4), 4);
  if (counts === 'subjects') return new Set(found.map(({ entityId }) => entityId)).size;
  if (counts !== 'average') return found.length;
  return found.length > 0 ? decimal(total(values, 1) / BigInt(found.length), 1) : null;
}

/** Times go on, everything else comes with the largest first. */
export function groupsOf(
  code: MetricCode,
  found: readonly MetricRecord[],
  query: BiQuery,
): BiGroup[] {
  const byKey = new Map<string, MetricRecord[]>();
  for (const record of found) {
    const key = keyOf(record, query);
    byKey.set(key, [...(byKey.get(key) ?? []), record]);
  }
  const groups = [...byKey].map(([key, members]) => ({
    key,
    records: members.length,
    value: valueOf(code, members) ?? '',
  }));
  const overTime = query.dimension === 'DAY' || query.dimension === 'MONTH';
  return groups.sort((one, other) =>
    overTime ? one.key.localeCompare(other.key) : Number(other.value) - Number(one.value),
  );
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
