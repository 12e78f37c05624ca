/*
 * Sets what was reached against the stored targets, either for one person, department or company,
 * or as a ranking of people. Both take the actual values from the metric book and pass them to
 * against, which finds the target and works out the rate. The target is that of the month in which
 * the query starts, while the actual value covers the whole query, so the two match only if the
 * query spans that one month.
 */
import type {
  BiCompletion,
  BiPerformance,
  BiQuery,
  BiScope,
} from '../../../src/api/bi/bi-analytics';
import type { TargetPlace } from '../../../src/api/bi/target-rules';
import { directory } from '../../core/directory';
import { centsOf } from '../../core/money';
import { worksHere } from '../../core/rights';
import { inDataScope, visibleOwners } from '../../core/scope';
import type { Gateway, GatewayUser } from '../../core/types';
import { metricBook } from '../metrics/metric-book';
import type { MetricCode } from '../metrics/metric-definitions';
import { targetBook } from './target-book';

const mostPeople = 100;

/** What was reached in one month, against the targets for it. */
export function performanceBook(gateway: Gateway) {
  const metrics = gateway.part(metricBook);
  const people = gateway.part(directory);
  const targets = gateway.part(targetBook);

  const sellsHere = (user: GatewayUser) =>
    '/sales/customers' in user.pages && worksHere(gateway, user);

  return { completionOf, rankingOf };

  /** Of a person, where the query names one, else of the whole scope. */
  function completionOf(code: MetricCode, user: GatewayUser, month: BiQuery): BiCompletion {
    // Grouping is switched off because only the total is needed here; a missing total counts as 0.
    const actualValue = metrics.report(code, user, { ...month, dimension: 'NONE' }).value ?? 0;
    const { owner, scope } = month;
    const whose = owner ? { scopeId: owner, scopeType: 'USER' as const } : placeOf(scope, user);
    return { actualValue, ...against(actualValue, code, user, { ...whose, query: month }) };
  }

  /** A department is that of the sign-in. */
  function placeOf(
    scope: BiScope,
    { id, tenantId }: GatewayUser,
  ): Pick<TargetPlace, 'scopeId' | 'scopeType'> {
    if (scope === 'TENANT') return { scopeId: tenantId ?? '', scopeType: 'COMPANY' };
    if (scope === 'SELF') return { scopeId: id, scopeType: 'USER' };
    // Scopes other than TENANT and SELF all end here and are measured against the target of a
    // department.
    return { scopeId: people.member(id)?.departmentId ?? '', scopeType: 'DEPARTMENT' };
  }

  function against(
    actual: number | string,
    metric: string,
    { tenantId }: GatewayUser,
    place: Pick<TargetPlace, 'scopeId' | 'scopeType'> & { query: BiQuery },
  ): Pick<BiCompletion, 'completionRate' | 'targetValue'> {
    const { query, scopeId, scopeType } = place;
    const { currency, start } = query;
    const month = start.slice(0, 7);
    const target = targets.find(tenantId ?? '', { currency, metric, month, scopeId, scopeType });
    // Null means that no target is set, which is different from a rate of 0, where a target exists
    // and nothing was reached.
    if (!target) return { completionRate: null, targetValue: null };
    const { targetValue } = target;
    return { completionRate: rateOf(String(actual), targetValue), targetValue };
  }

  /** Everybody in the scope who works in sales by now or has reached something, the best first. */
  function rankingOf(code: MetricCode, user: GatewayUser, month: BiQuery): BiPerformance {
    const { groups = [] } = metrics.report(code, user, { ...month, dimension: 'OWNER' });
    // One report grouped by owner supplies all values at once, so there is no query per person.
    const reached = new Map(groups.map(({ key, value }) => [key, value]));
    const seen = visibleOwners(user, gateway.users);
    // A person must be both visible to the user and within the scope of the query. Of those,
    // someone who no longer works in sales stays listed as long as the report has a value for
    // them.
    const entries = gateway.users
      .filter(({ id }) => seen.has(id) && inDataScope(month.scope, id, user, gateway.users))
      .filter((user) => reached.has(user.id) || sellsHere(user))
      .map(({ id }) => {
        // People without a value get a zero in the form of the metric: the text 0.00 for amounts,
        // the number 0 for counts.
        const actualValue = reached.get(id) ?? (code.endsWith('_AMOUNT') ? '0.00' : 0);
        const place = { query: month, scopeId: id, scopeType: 'USER' as const };
        return {
          actualValue,
          displayName: people.nameOf(id) ?? '',
          userId: id,
          ...against(actualValue, code, user, place),
        };
      })
      .sort((one, other) => Number(other.actualValue) - Number(one.actualValue));
    // The rank is looked up in the full sorted list as the first entry with an equal value, so
    // ties share a rank and the next one is skipped: 500, 300, 300, 100 rank 1, 2, 2, 4. The
    // comparison is strict, so equal values must also be written alike.
    return {
      entries: entries.slice(0, mostPeople).map((entry) => ({
        ...entry,
        rank: 1 + entries.findIndex(({ actualValue }) => actualValue === entry.actualValue),
      })),
    };
  }
}

/** In percent, with two decimals */
function rateOf(actual: string, target: string): null | number {
  // BigInt division cuts off instead of rounding: 1.00 of 3.00 is 100 * 10,000 / 300 = 3333, hence
  // 33.33. A target of zero gives null, as dividing by 0n would throw.
  const whole = centsOf(target);
  return whole === 0n ? null : Number((centsOf(actual) * 10_000n) / whole) / 100;
}
