/*
 * Checks that the owner of a record is told when an administrator deletes, ends or deactivates it.
 * Each case opens the services, picks a record of the sales user, sends one request as the tenant
 * administrator, and compares the newest notice in the owner's list with the expected title. The
 * same pattern serves five kinds of record.
 */
import { expect, it } from 'vitest';

import { allServices } from '../all-services';
import { staff } from '../core/people';
import { openServices } from '../testing';
import { customerBook } from './customers/customer-book';
import { followUpBook } from './follow-ups';
import { leadBook } from './leads/lead-book';
import { notificationBook } from './notifications';
import { isOpen, opportunityBook } from './opportunities/opportunity-book';
import { tradeBook } from './trade/trade-book';

const { sales, tenantAdmin } = staff;
const api = '/crm-api/v1';

function open() {
  const { as, gateway } = openServices(allServices);
  // Takes the first record that belongs to the sales user. It throws if there is none, so a change
  // in the seed data shows up as a failed setup and not as an undefined value later.
  const own = <T extends { ownerUserId?: null | string }>(records: Iterable<T>): T => {
    const found = [...records].find(({ ownerUserId }) => ownerUserId === sales.id);
    if (!found) throw new Error('Nothing of hers to end');
    return found;
  };
  const customers = gateway.part(customerBook);
  // The candidates are narrowed to records on which the action can succeed: a customer without
  // blockers, an opportunity still open, a visit still planned.
  const [customer, lead, note, opportunity, visit] = [
    own([...customers.customers.values()].filter((one) => customers.blockersOf(one).length === 0)),
    own(
      gateway
        .part(leadBook)
        .ofTenant(sales.tenantId)
        .map((stored) => stored.lead),
    ),
    own(gateway.part(followUpBook).records.values()),
    own([...gateway.part(opportunityBook).opportunities.values()].filter(isOpen)),
    own(gateway.part(tradeBook).plannedVisits()),
  ] as const;
  return { as, customer, gateway, lead, note, opportunity, visit };
}

type World = ReturnType<typeof open>;

// A case holds a function instead of a finished request, since ids and versions are known only
// once its world is open. The title is both part of the test's name and the pattern to match.
it.each<
  [what: string, call: (world: World) => [method: 'POST' | 'PUT', path: string, body: object]]
>([
  [
    '线索“.+”已由周明哲删除',
    ({ lead }) => [
      'POST',
      `leads/${lead.id}/management-action`,
      { action: 'DELETE', expectedUpdatedAt: lead.updatedAt },
    ],
  ],
  [
    '客户“.+”已由周明哲停用',
    ({ customer: { id, name, updatedAt } }) => [
      'PUT',
      `customer-records/${id}`,
      { expectedUpdatedAt: updatedAt, name, status: 'INACTIVE' },
    ],
  ],
  [
    '商机“.+”已由周明哲标为失单',
    ({ opportunity: { id, stage, updatedAt } }) => [
      'POST',
      `opportunities/${id}/stage`,
      {
        evidence: { demandDetails: '', negotiationDetails: '' },
        expectedStage: stage,
        expectedUpdatedAt: updatedAt,
        reason: '客户取消采购',
        stage: 'LOST',
      },
    ],
  ],
  [
    '跟进记录“.+”已由周明哲删除',
    ({ note }) => [
      'POST',
      `follow-up-lifecycle/${note.id}`,
      { deleted: true, expectedRevision: 1 },
    ],
  ],
  [
    '客户回访“.+”已由周明哲取消',
    ({ visit }) => [
      'POST',
      `business-records/visits/${visit.id}/actions/CANCEL`,
      { expectedUpdatedAt: visit.updatedAt, fields: { reason: '客户改期' } },
    ],
  ],
])('an owner hears what an administrator has done: %s', async (title, call) => {
  // A world for each case, so that what one ends is still there for the next.
  const world = open();
  const [method, path, body] = call(world);
  await world.as(tenantAdmin)(method, `${api}/${path}`, body);
  // Only the first notice is looked at. With none, news is undefined and the match below fails.
  const [news] = world.gateway.part(notificationBook).of(sales.id);
  // The anchors make the pattern cover the whole title, with ".+" standing for the record's name.
  expect(news?.title).toMatch(new RegExp(`^您的${title}$`));
});
