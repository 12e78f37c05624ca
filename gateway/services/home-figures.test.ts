/*
 * Compares the figures of the home page with the totals of the lists behind them, for people with
 * different rights. Figures and totals come from separate routes of the same services, so a filter
 * that only one of them applies shows up as a difference. The last test checks the data scopes
 * themselves: the widest one loses nothing, a narrow one does.
 */
import { expect, it } from 'vitest';

import type { CustomerAccount } from '../../src/api/sales/customer-access';
import type { Lead } from '../../src/api/sales/leads';
import type {
  ListedOpportunity,
  OpportunitySummaryAnswer,
} from '../../src/api/sales/opportunity-records';
import type { SalesWorkbenchSnapshot } from '../../src/api/sales/sales-workbench';
import { summarizeWorkbench } from '../../src/views/dashboard/workspace/mobile/follow-summary';
import { allServices } from '../all-services';
import { staff } from '../core/people';
import type { GatewayUser } from '../core/types';
import { openServices } from '../testing';
import { registerCustomers } from './customers';
import { registerLeads } from './leads';
import { leadBook } from './leads/lead-book';
import { registerOpportunities } from './opportunities';

const { colleague, manager, sales, tenantAdmin } = staff;

/**
 * Opens new services on each call, so a lead removed or shared by one test does not reach the
 * next.
 */
function open(user: GatewayUser) {
  const { as, gateway } = openServices([registerCustomers, registerLeads, registerOpportunities]);
  const read = async <T>(path: string) =>
    (await as(user)('GET', `/crm-api/v1/${path}`)).answer as T;
  // Takes the total that the list reports instead of counting its rows, so the size of a page
  // plays no part.
  const total = async (list: string) => (await read<{ total: number }>(list)).total;
  return { gateway, read, total };
}

it.each([sales, manager, tenantAdmin])(
  'every figure of the home page is the total of its list: $name',
  async (user) => {
    const { gateway, read, total } = open(user);
    const leads = gateway.part(leadBook);
    // Deletes one new lead that the user can read, so that there is a deleted one which both the
    // plain list and the total have to leave out.
    const own = leads
      .ofTenant(user.tenantId)
      .find((stored) => stored.lead.status === 'NEW' && leads.accessOf(stored, user).canRead);
    if (own) leads.remove(own, user);

    const isNew = (await read<Lead[]>('leads')).filter(({ status }) => status === 'NEW');
    expect(isNew).toHaveLength(await total('lead-records?status=NEW&deleted=false'));
    const accounts = await read<CustomerAccount[]>('accounts');
    expect(accounts.filter(({ status }) => status === 'ACTIVE')).toHaveLength(
      await total('customer-records?status=ACTIVE&scope=ACCESSIBLE'),
    );
    const opportunities = await read<ListedOpportunity[]>('opportunities');
    expect(opportunities).toHaveLength(await total('opportunity-records/page'));

    // Unrestricted, by owner and by department. The empty scope gives a query such as
    // "?&pipeline=true", whose empty first part is skipped in parsing.
    for (const scope of ['', `ownerUserId=${user.id}`, 'dataScope=DEPT']) {
      const summary = await read<OpportunitySummaryAnswer>(`opportunity-records/summary?${scope}`);
      const count = (condition: string) => total(`opportunity-records/page?${scope}&${condition}`);
      expect(summary.pipelineCount).toBe(await count('pipeline=true'));
      expect(summary.wonCount).toBe(await count('status=WON'));
      // Every stage that the summary names is checked against the list filtered by that stage as
      // status.
      for (const { count: found, stage } of summary.stages) {
        expect(found).toBe(await count(`status=${stage}`));
      }
    }
  },
);

it.each([sales, colleague, manager, tenantAdmin])(
  'what is due of payments and visits is listed for each range of $name',
  async (user) => {
    // The workbench draws on payments and visits as well, so the three services of open() would
    // not do.
    const { as } = openServices(allServices);
    const read = async <T>(path: string) =>
      (await as(user)('GET', `/crm-api/v1/${path}`)).answer as T;
    for (const scope of user.dataScopes) {
      // TENANT stands for the whole range and is sent without dataScope. The same ending goes to
      // the workbench and to the lists, so both look at the same people.
      const range = scope === 'TENANT' ? '' : `&dataScope=${scope}`;
      const due = await read<SalesWorkbenchSnapshot>(`sales-workbench?horizonDays=7${range}`);
      // The day passed in is a Friday. Overdue visits therefore end on Thursday, and the rest of
      // the week runs from Friday to Sunday, well within the horizon of seven days.
      const { paymentApproval, visitOverdue, visitWeek } = summarizeWorkbench(due, '2026-12-18');
      const total = async (list: string) =>
        (await read<{ total: number }>(`business-records/${list}${range}`)).total;
      const planned = 'visits/page?status=PLANNED';
      expect([paymentApproval, visitOverdue, visitWeek]).toEqual([
        await total('payments/page?status=PENDING_APPROVAL'),
        await total(`${planned}&to=2026-12-17`),
        await total(`${planned}&from=2026-12-18&to=2026-12-20`),
      ]);
    }
  },
);

it('leaves nothing out of a list for the widest tier, what others shared least of all', async () => {
  const { gateway, total } = open(manager);
  const leads = gateway.part(leadBook);
  // A lead that the manager cannot read by rank becomes readable through a share alone, and the
  // department scope still has to include it.
  const elsewhere = leads
    .ofTenant(manager.tenantId)
    .find((stored) => !leads.accessOf(stored, manager).canRead);
  elsewhere?.shares.set(manager.id, 'READ');
  for (const list of ['lead-records', 'customer-records', 'opportunity-records/page']) {
    expect(await total(`${list}?dataScope=DEPT`)).toBe(await total(list));
  }
  // Shows that dataScope narrows at all; if it were ignored, the equal totals above would prove
  // nothing.
  expect(await total('lead-records?dataScope=SELF')).toBeLessThan(await total('lead-records'));
});
