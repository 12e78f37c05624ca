import { expect, it } from 'vitest';

import type { OpportunityRecordPage } from '../../../src/api/sales/opportunity-records';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { registerOpportunities } from '.';
import { registerCustomers } from '../customers';
import { customerBook } from '../customers/customer-book';
import { registerFollowUps } from '../follow-ups';
import { registerRecordFiles } from '../record-files';

const { sales, stranger } = staff;

it('belong to customers: read with them, followed up, and in the way of the pool while open', async () => {
  const { as, gateway } = openServices([
    registerCustomers,
    registerFollowUps,
    registerOpportunities,
    registerRecordFiles,
  ]);
  const list = async (query: string, user = sales) =>
    (await as(user)('GET', `/crm-api/v1/opportunity-records/page?size=200&${query}`))
      .answer as OpportunityRecordPage;
  const open = await list(`pipeline=true&ownerUserId=${sales.id}`);
  const [first] = open.items;
  expect(first).toMatchObject({ canEdit: true, customerName: expect.stringMatching(/公司/) });
  expect(open.items.some(({ opportunity }) => opportunity.stage === 'WON')).toBe(false);
  expect((await list(`id=${first?.opportunity.id}`)).total).toBe(1);
  expect((await list(`id=${first?.opportunity.id}`, stranger)).total).toBe(0);

  const subject = `subjectType=OPPORTUNITY&subjectId=${first?.opportunity.id}`;
  expect((await as(sales)('GET', `/crm-api/v1/follow-ups?${subject}`)).status).toBe(200);

  const files = `/crm-api/v1/record-files/OPPORTUNITY/${first?.opportunity.id}`;
  expect((await as(sales)('GET', files)).answer).toMatchObject({ editable: true });
  expect((await as(stranger)('GET', files)).status).toBe(404);

  const book = gateway.part(customerBook);
  const customer = book.inTenant(first?.opportunity.customerId, sales);
  expect(() => book.enterPool(customer, sales, 'RELEASED', '长期没有计划', 'r1')).toThrow();
});
