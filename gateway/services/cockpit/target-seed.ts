/*
 * Builds the targets a gateway starts with, all for the first sample tenant and placed around the
 * month of its clock. Five rows with two metrics over three months give 30 targets, each active
 * and with one history entry. Ids come from the month and the position in the table, so moving a
 * row changes them.
 */
import type { BiTargetMetric, BiTargetScope } from '../../../src/api/bi/bi-analytics';
import { addMonths, shanghaiToday } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import { staff, tenants } from '../../core/people';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import type { StoredTarget } from './target-book';

type Amounts = Readonly<Record<BiTargetMetric, string>>;

const { colleague, manager, sales, tenantAdmin } = staff;
const [{ id: tenantId }] = tenants;
/**
 * The middle value depends on the scope: the tenant, a user, or for a department one of its
 * members, whose department is looked up later.
 */
const amounts: readonly [BiTargetScope, string, Amounts][] = [
  ['COMPANY', tenantId, { CONTRACT_AMOUNT: '680000', PAYMENT_AMOUNT: '520000' }],
  ['DEPARTMENT', manager.id, { CONTRACT_AMOUNT: '600000', PAYMENT_AMOUNT: '480000' }],
  ['USER', sales.id, { CONTRACT_AMOUNT: '260000', PAYMENT_AMOUNT: '180000' }],
  ['USER', colleague.id, { CONTRACT_AMOUNT: '160000', PAYMENT_AMOUNT: '120000' }],
  ['USER', manager.id, { CONTRACT_AMOUNT: '180000', PAYMENT_AMOUNT: '150000' }],
];

/** Of the last month, this one and the next; each set shortly before its month. */
export function seedTargets(gateway: Gateway): StoredTarget[] {
  const people = gateway.part(directory);
  const now = gateway.clock.now();
  // Cut from the day in Shanghai, not in UTC: 2026-12-31T17:00Z already counts as 2027-01.
  const thisMonth = shanghaiToday(now).slice(0, 7);
  return [-1, 0, 1].flatMap((ahead) =>
    amounts.flatMap(([scopeType, whose, values], place) =>
      Object.entries(values).map(([metric, targetValue], nth) => {
        const targetMonth = addMonths(thisMonth, ahead);
        const first = Date.parse(`${addMonths(targetMonth, -1)}-16T10:00:00+08:00`);
        // The target for 2027-01 would be set on 2026-12-16 at 10:00. On 10 December that is still
        // to come, so the present moment is taken instead.
        const updatedAt = new Date(Math.min(first, now)).toISOString();
        const set = { changedAt: updatedAt, changedByUserId: tenantAdmin.id, reason: '' };
        // The number in the id is unique within a month as long as a row has two metrics: the
        // third row's second one gets 2 * 2 + 1 = 5.
        return {
          archived: false,
          currency: 'CNY',
          history: [{ ...set, action: '新增', targetValue }],
          id: seedId(`target ${targetMonth}`, place * 2 + nth),
          metric: metric as BiTargetMetric,
          scopeId: scopeType === 'DEPARTMENT' ? (people.member(whose)?.departmentId ?? '') : whose,
          scopeType,
          targetMonth,
          targetValue,
          tenantId,
          updatedAt,
        };
      }),
    ),
  );
}
