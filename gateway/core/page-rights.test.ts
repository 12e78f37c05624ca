/*
 * Checks which pages open which addresses, by calling the gateway as a user whose grants are
 * replaced for each call. A table pairs pages with addresses; every address must refuse a user who
 * holds all the other pages and must open for each of its own pages alone. A second test keeps the
 * table complete against `everyPage`. The last two look at finer limits: what the options of a
 * form contain, and a question that needs a button besides the page. One gateway with all services
 * is shared by the tests.
 */
import { expect, it } from 'vitest';

import { services } from '../services';
import { openServices } from '../testing';
import { GatewayError } from './error';
import { everyPage, grant } from './pages';
import { staff } from './people';

/**
 * Opened once for the whole file, so anything a test wrote would be seen by the tests after it;
 * the table test sends nothing but GET.
 */
const { gateway } = openServices(services);
/**
 * Fills the place of a record id in the addresses. No record has to be found under it, as only a
 * 403 counts as a refusal.
 */
const id = '00000000-0000-4000-8000-000000000000';
const sales = '/crm-api/v1';
/**
 * Built on the `sales` prefix, so these addresses change together with it.
 */
const trade = `${sales}/business-records`;
const office = '/crm-office/v1';
const agent = '/crm-agent/v1';

/** What is shown on a page, or on each of several, and nowhere else */
const shown: readonly (readonly [pages: string, ...addresses: string[]])[] = [
  ['/overview /sales/workbench', `${sales}/sales-workbench`, `${sales}/sales-workbench/todos`],
  ['/sales/leads', `${sales}/leads/${id}/contact-values`, `${sales}/leads/duplicates`],
  ['/overview /sales/leads', `${sales}/leads`],
  ['/overview /sales/inbound /sales/leads /sales/marketing', `${sales}/lead-records`],
  [
    '/sales/customers /sales/follow-ups /sales/leads /sales/opportunities',
    `${sales}/lead-records/${id}`,
  ],
  ['/sales/marketing', `${sales}/marketing-records`],
  ['/sales/inbound', `${sales}/inbound-submissions`],
  ['/sales/inbound /sales/inbound-sources', `${sales}/inbound-sources`],
  ['/sales/lead-imports', `${sales}/lead-import-batches`],
  ['/sales/follow-ups /sales/leads', `${sales}/record-files/LEAD/${id}`],
  ['/sales/customers /sales/follow-ups', `${sales}/record-files/CUSTOMER/${id}`],
  [
    '/sales/customer-operations /sales/customers',
    `${sales}/accounts/${id}`,
    `${sales}/accounts/${id}/shares`,
    `${sales}/customer-pool`,
    `${sales}/customer-pool/page`,
  ],
  [
    '/overview /sales/customer-operations /sales/customers /sales/follow-ups',
    `${sales}/customer-records`,
  ],
  [
    '/channels/conversations /overview /sales/customer-operations /sales/customers /sales/inbound /sales/marketing',
    `${sales}/accounts`,
  ],
  ['/sales/contacts', `${sales}/contact-records/${id}`, `${sales}/contacts/${id}/contact-points`],
  ['/sales/contacts /sales/customers', `${sales}/contact-records/page`],
  ['/sales/follow-ups', `${sales}/follow-up-subjects/page`, `${sales}/follow-up-lifecycle`],
  [
    '/office/announcements /office/logs /office/reports /sales/follow-ups',
    `${sales}/follow-up-subjects`,
  ],
  [
    '/sales/opportunities',
    `${sales}/opportunity-records/${id}`,
    `${sales}/opportunities/${id}/quotations`,
  ],
  ['/sales/customers /sales/opportunities', `${sales}/opportunity-records/page`],
  ['/overview /sales/opportunities', `${sales}/opportunities`],
  ['/sales/commercial /sales/opportunities', `${sales}/products`, `${trade}/products/page`],
  ['/sales/commercial', `${trade}/contracts/${id}/payment-plans`, `${sales}/external-mall-orders`],
  [
    '/sales/commercial /sales/invoices',
    `${trade}/contracts/page`,
    `${trade}/contracts/${id}`,
    `${trade}/payments/page`,
  ],
  ['/sales/invoices', `${trade}/invoices/page`],
  ['/sales/commercial /sales/visits', `${trade}/visits/page`],
  ['/sales/reminders', `${sales}/workbench-notifications`],
  ['/channels/conversations', '/crm-channel/v1/conversations'],
  ['/channels/accounts', '/crm-channel/v1/channel-security/oauth-configuration'],
  ['/agent/sales-intelligence', `${agent}/intelligence/dashboard`],
  ['/agent/new-media-growth', `${agent}/assistant/new-media/workspace`],
  ['/agent/approvals', `${agent}/agent-insights/approvals`],
  ['/agent/reports', `${agent}/agent-drafts/sales-reports`],
  [
    '/agent/operator-orchestration',
    `${agent}/assistant/commander/operator-orchestration/workspace`,
  ],
  ['/office/approvals', '/crm-workflow/v1/approval-tasks'],
  ['/office/definitions', '/crm-workflow/v1/workflow-definitions'],
  ['/office/tasks', `${office}/office-tasks`],
  ['/office/calendar-sharing', `${office}/office-events/shared`],
  ['/office/calendar /office/calendar-sharing /overview', `${office}/office-events`],
  [
    '/office/business-nodes /office/business-schedule /office/calendar /office/visit-schedule /sales/visits',
    `${sales}/sales-calendar-nodes`,
  ],
  ['/office/reminders', `${office}/office-reminders`],
  ['/office/event-reminders', `${office}/office-event-reminders`],
  ['/office/logs', `${office}/office-content/documents?kind=LOG`],
  ['/office/announcements', `${office}/office-content/documents?kind=ANNOUNCEMENT`],
  ['/office/reports', `${office}/office-content/documents?kind=REPORT`],
  ['/office/directory', `${office}/office-content/directory`],
  ['/projects/list', '/crm-project/v1/projects'],
  ['/projects/tasks', '/crm-project/v1/projects/choices'],
  ['/hr/employees', '/crm-hr/v1/hr/master/context', '/crm-hr/v1/hr/records?kind=EMPLOYEE'],
  ['/hr/recruitment', '/crm-hr/v1/hr/records?kind=CANDIDATE'],
  ['/hr/attendance', '/crm-hr/v1/hr/personal-state'],
  ['/hr/payroll', '/crm-hr/v1/hr/records?kind=PAYROLL'],
  ['/hr/performance', '/crm-hr/v1/hr/records?kind=PERFORMANCE'],
  ['/bi/reports', `${sales}/bi/catalog`, `${sales}/bi/assistant-query/examples`],
  ['/settings/business', `${sales}/tenant-configuration`],
];

/** Whether somebody with these pages, and all of their buttons, is refused */
async function isRefused(address: string, pages: readonly string[]): Promise<boolean> {
  // Everything but the pages stays as in `staff.everything`, so two calls for the same address
  // differ in nothing but their grants. An unknown page makes `grant` throw here, outside the
  // `try`, and fails the test.
  const user = { ...staff.everything, pages: grant(pages) };
  try {
    await gateway.actFor(user)('GET', address);
  } catch (error) {
    // Any other status, such as a 404 for the made-up id, means that the call got past the page
    // check, and counts as not refused.
    if (error instanceof GatewayError) return error.status === 403;
    // An error of another kind is a failure of the handler, not an answer about rights, and must
    // not pass for either result.
    throw error;
  }
  return false;
}

// Each row is spread over the parameters: the first text names the pages and fills the `%s` of the
// title, the rest are addresses.
it.each(shown)('%s: nobody without it gets what it shows', async (pages, ...addresses) => {
  const own = pages.split(' ');
  // All foreign pages go into one user, so a single call shows that none of them opens the
  // address, however many there are.
  const others = everyPage.filter((page) => !own.includes(page));
  for (const address of addresses) {
    // The second argument is the message on failure; it names the address, which the title of the
    // test does not.
    expect(await isRefused(address, others), address).toBe(true);
    // Own pages are tried one at a time. A route that wanted two of them together would fail here,
    // though a user with both could open it.
    for (const page of own) expect(await isRefused(address, [page]), page).toBe(false);
  }
});

// A page added to `pageGroups` without a row in the table fails here, and the difference to the
// empty list names it.
it('knows every page', () => {
  // A row for '/overview /sales/leads' adds two pages; the set drops those that stand in several
  // rows.
  const known = new Set(shown.flatMap(([pages]) => pages.split(' ')));
  expect(everyPage.filter((page) => !known.has(page))).toEqual([]);
});

it('offers in the forms of a page only what its user could open', async () => {
  // Gives a pair, whether any contracts and whether any customers are offered. A refusal rejects
  // the call, so each set of pages tried must also be able to open the options.
  const offered = async (...pages: string[]) => {
    const user = { ...staff.everything, pages: grant(pages) };
    const answer = await gateway.actFor(user)<{ contracts: unknown[]; customers: unknown[] }>(
      'GET',
      `${trade}/options`,
    );
    return [answer.contracts.length > 0, answer.customers.length > 0];
  };
  // The visits page alone brings customers but no contracts; adding the commercial page brings
  // both. This needs at least one contract and one customer among the records of the services.
  expect(await offered('/sales/visits')).toEqual([false, true]);
  expect(await offered('/sales/visits', '/sales/commercial')).toEqual([true, true]);
});

it('tells no amounts to who may not read the cockpit', async () => {
  // The second argument takes one button away and leaves the page with `CRM_BI_EXPORT` and
  // `CRM_BI_TARGET_MANAGE`, so a refusal cannot be put down to this page missing.
  const user = { ...staff.manager, pages: grant(['/bi/reports'], ['CRM_BI_READ']) };
  const asked = gateway.actFor(user)('POST', `${sales}/bi/assistant-query/ask`, {
    question: '本月回款多少',
  });
  // Only the status is compared; the wording of the refusal may change freely.
  await expect(asked).rejects.toMatchObject({ status: 403 });
});
