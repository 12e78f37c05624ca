import type {
  OpportunityReadOnlyReason,
  OpportunityRecord,
  OpportunityStage,
} from '../../../src/api/sales/opportunity-records';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook, stayOf } from '../customers/customer-book';
import { seedOpportunities, type StoredOpportunity } from './opportunity-seed';

const path: readonly OpportunityStage[] = [
  'PROSPECTING',
  'QUALIFICATION',
  'PROPOSAL',
  'NEGOTIATION',
  'WON',
];

export const isOpen = ({ stage }: StoredOpportunity) => stage !== 'WON' && stage !== 'LOST';

/** All opportunities with what may be done to them. They are read with their customer. */
export function opportunityBook(gateway: Gateway) {
  const customers = gateway.part(customerBook);
  const seeds = seedOpportunities(gateway, [...customers.customers.values()]);
  const opportunities = new Map(seeds.map((opportunity) => [opportunity.id, opportunity]));
  const of = (customerId: string) =>
    [...opportunities.values()].filter((opportunity) => opportunity.customerId === customerId);

  customers.belongings.push({
    blocks: (id) => (of(id).some(isOpen) ? 'ACTIVE_OPPORTUNITY' : undefined),
    count: (id) => of(id).length,
    kind: 'opportunities',
    move(from, to) {
      for (const opportunity of of(from)) opportunity.customerId = to;
    },
  });

  function readableBy(user: GatewayUser): StoredOpportunity[] {
    return customers
      .ofTenant(user.tenantId ?? '')
      .filter((customer) => !stayOf(customer) && customers.accessOf(customer, user).canRead)
      .flatMap(({ id }) => of(id))
      .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  }

  function readOnlyReason(
    opportunity: StoredOpportunity,
    user: GatewayUser,
  ): OpportunityReadOnlyReason | undefined {
    const customer = customers.inTenant(opportunity.customerId, user);
    const access = customers.accessOf(customer, user);
    if (!isOpen(opportunity)) return 'TERMINAL';
    if (customer.status !== 'ACTIVE') return 'CUSTOMER_INACTIVE';
    if (access.sharedAccess === 'READ' && !access.canEdit) return 'READ_ONLY_SHARE';
    const own = opportunity.ownerUserId === user.id || isAdministrator(user);
    return own && access.canEdit ? undefined : 'NOT_OWNER';
  }

  function recordOf(stored: StoredOpportunity, user: GatewayUser): OpportunityRecord {
    const { expectedAmountText, ...opportunity } = stored;
    const reason = readOnlyReason(stored, user);
    const next = path[path.indexOf(stored.stage) + 1];
    return {
      availableStages: reason || !next ? [] : [next, 'LOST'],
      canEdit: !reason,
      customerName: customers.inTenant(stored.customerId, user).name,
      expectedAmountText,
      opportunity,
      readOnlyReason: reason,
    };
  }

  return { opportunities, readableBy, recordOf };
}
