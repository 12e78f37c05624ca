/*
 * Checks which amount a payment form shows after an instalment is chosen, dropped or exchanged.
 * Each row gives the text in the field, the instalment chosen and the amount expected.
 */
import { expect, test } from 'vitest';

import type { PaymentPlanInstalment } from '@/api/sales/payment-plans';

import { createAmountOffer } from './payment-plans';

/**
 * The cast is enough because the offer reads only these two amounts.
 */
const plan = (plannedAmount: string, outstandingAmount?: string) =>
  ({ outstandingAmount, plannedAmount }) as PaymentPlanInstalment;

test.each([
  ['what is left of it', '', plan('300.00', '120.01'), '120.01'],
  ['all of it where nobody says what is left', '', plan('300.00'), '300.00'],
  ['nothing of one that is paid', '100.00', plan('300.00', '0.00'), ''],
  ['nothing without an instalment', '100.00', undefined, ''],
  ['another one of the next', ' 100.00 ', plan('300.00', '300.00'), '300.00'],
  ['what was typed', '88', plan('300.00', '300.00'), '88'],
  ['what was typed, without an instalment, too', '88', undefined, '88'],
])('the amount that a payment offers: %s', (_, typed, chosen, offered) => {
  // Made anew for each row, as it remembers its last offer.
  const offerAmount = createAmountOffer();
  // Of the instalment that was chosen before
  if (typed) expect(offerAmount('', plan('100.00', '100.00'))).toBe('100.00');
  // " 100.00 " equals the earlier offer once trimmed and is replaced; "88" differs and stays.
  expect(offerAmount(typed, chosen)).toBe(offered);
});
