/*
 * Makes the first payment plans, three for each approved contract, with due dates set around today
 * so that different states of payment show up.
 */
import { addDays, shanghaiToday } from '../../../src/shared/date-range';
import { centsOf, moneyText } from '../../core/money';
import { seedId } from '../../core/seed';
import type { StoredPlan } from './payment-plan-book';
import type { StoredTrade } from './stored-trade';

/**
 * Built from contract and place alone, which lets the seeded payments name their instalment by the
 * same call.
 */
export const planIdOf = (contractId: string, nth: number) => seedId(`plan ${contractId}`, nth);

/** Days from today until the second instalment: soon, overdue, later. */
const secondDue = [3, -6, 25];

/** Three instalments for each approved contract: 30, 60 and 10 per cent. */
export function seedPlans(contracts: readonly StoredTrade<'contracts'>[], now: number) {
  const today = shanghaiToday(now);
  return contracts
    .filter(({ status }) => status === 'APPROVED')
    .flatMap((contract, index): StoredPlan[] => {
      // Shares are cut down to whole cents and the last takes what is left: 100.01 gives 30.00,
      // 60.00 and 10.01, so the sum is exact.
      const total = centsOf(contract.amountText);
      const first = (total * 30n) / 100n;
      const second = (total * 60n) / 100n;
      // The index counts approved contracts only, because the filter comes first; the second,
      // fifth and eighth get the overdue date.
      const dueDates = [
        addDays(contract.fields.orderDate, 7),
        addDays(today, secondDue[index % secondDue.length] ?? 0),
        addDays(today, 90),
      ];
      return [first, second, total - first - second].map((planned, nth) => ({
        contractId: contract.id,
        dueDate: dueDates[nth] ?? today,
        id: planIdOf(contract.id, nth),
        paymentMethod: '银行转账',
        plannedAmount: moneyText(planned),
        reminderDays: 7,
        remark: ['合同签订后预付款', '发货前付款', '验收合格后尾款'][nth] ?? null,
        sequenceNumber: nth + 1,
        updatedAt: contract.updatedAt,
        voided: false,
      }));
    });
}
