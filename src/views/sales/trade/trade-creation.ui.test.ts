/*
 * Runs createTradeRecord against a gateway opened in the page, to show when a repeated create
 * yields the record already made.
 */
import { expect, test } from 'vitest';

import { staff } from '@gateway/core/people';
import { services } from '@gateway/services';
import { tradeBook } from '@gateway/services/trade/trade-book';
import { openGatewayInPage } from '@gateway/testing-page';

import { createTradeRecord } from './trade-creation';

test('a payment that the browser sent twice by itself is one; another one keeps off its number', async () => {
  const { gateway } = openGatewayInPage(services, staff.sales);
  const contract = gateway
    .part(tradeBook)
    .of('contracts')
    .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'APPROVED');
  const sent = {
    amount: '12.5',
    contractId: contract?.id,
    number: 'HK-9',
    paymentDate: '2026-12-18',
    paymentMethod: '电汇',
    paymentPlanId: null,
    remark: null,
  };
  const { id } = await createTradeRecord('payments', sent);
  // Everything sent matches the stored record, so the same id comes back.
  expect(await createTradeRecord('payments', sent)).toMatchObject({ id });
  // The number matches but 99 is not 12.5, so the failure is passed on.
  await expect(createTradeRecord('payments', { ...sent, amount: '99' })).rejects.toThrow();
});
