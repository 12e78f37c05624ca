/*
 * Keeps the opportunities in a map by id, filled from seed data when the book is made, and decides
 * who may read or change them. Callers fetch a record through readable or editable, which throw
 * rather than return nothing, and then hand it to update or changeStage; those two alter it in
 * place and check no rights themselves. recordOf turns a stored record into the view of one user.
 * The book also hooks into the customer book, so opportunities can hold up a customer, be counted
 * with it and follow it elsewhere.
 */
import type {
  OpportunityFields,
  OpportunityReadOnlyReason,
  OpportunityRecord,
  OpportunityStage,
} from '../../../src/api/sales/opportunity-records';
import type { StageChange } from '../../../src/api/sales/stage-gates';
import { conflict, forbidden, notFound } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { moveVersion } from '../../core/version';
import { customerBook } from '../customers/customer-book';
import { seedOpportunities, type StoredOpportunity } from './opportunity-seed';

export type { StoredOpportunity } from './opportunity-seed';

/**
 * The stages that may directly follow each one. A proposal can be won without a negotiation, and
 * the empty lists make WON and LOST final.
 */
const nextStages: Readonly<Record<OpportunityStage, readonly OpportunityStage[]>> = {
  PROSPECTING: ['QUALIFICATION', 'LOST'],
  QUALIFICATION: ['PROPOSAL', 'LOST'],
  PROPOSAL: ['NEGOTIATION', 'WON', 'LOST'],
  NEGOTIATION: ['WON', 'LOST'],
  WON: [],
  LOST: [],
};

export const isOpen = ({ stage }: StoredOpportunity) => stage !== 'WON' && stage !== 'LOST';

/** All opportunities with what may be done to them. They are read with their customer, or as one's own. */
export function opportunityBook(gateway: Gateway) {
  const customers = gateway.part(customerBook);
  const seeds = seedOpportunities(gateway, [...customers.customers.values()]);
  const opportunities = new Map(seeds.map((opportunity) => [opportunity.id, opportunity]));
  // Scans the map on each call, so a changed customerId counts at once and there is no second
  // index to keep in step.
  const of = (customerId: string) =>
    [...opportunities.values()].filter((opportunity) => opportunity.customerId === customerId);

  customers.belongings.push({
    blocks: (id) => (of(id).some(isOpen) ? 'ACTIVE_OPPORTUNITY' : undefined),
    count: (id) => of(id).length,
    handOver(id, from, to) {
      // Closed opportunities stay with their owner, which canRead relies on. The list is gathered
      // before owners change: with two open and one won, two are handed over and 2 is returned.
      const going = of(id).filter((known) => isOpen(known) && known.ownerUserId === from);
      for (const opportunity of going) {
        opportunity.ownerUserId = to;
        moveVersion(gateway, opportunity);
      }
      return going.length;
    },
    kind: 'opportunities',
    // Here closed opportunities go along too, whoever owns them, since each must point to a
    // customer that canRead can find.
    move(from, to) {
      for (const opportunity of of(from)) opportunity.customerId = to;
    },
  });

  return {
    changeStage,
    create,
    editable,
    of,
    opportunities,
    readable,
    readableBy,
    recordOf,
    update,
    writes,
  };

  function writes(user: GatewayUser): boolean {
    return user.pages['/sales/opportunities']?.includes('CRM_OPPORTUNITY_WRITE') ?? false;
  }

  function readableBy(user: GatewayUser): StoredOpportunity[] {
    // The spread gives sort an array of its own. ISO times in one format order as text just as
    // they do in time, so the latest change comes first.
    return [...opportunities.values()]
      .filter((opportunity) => canRead(opportunity, user))
      .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  }

  function readable(id: string | undefined, user: GatewayUser): StoredOpportunity {
    const stored = opportunities.get(id ?? '');
    // An unknown id and a record the user may not read give the same answer, so the refusal does
    // not tell that the record exists.
    if (!stored || !canRead(stored, user)) throw notFound();
    return stored;
  }

  /** What was won or lost stays with whoever did, also once the customer is a colleague's or the pool's. */
  function canRead({ customerId, ownerUserId }: StoredOpportunity, user: GatewayUser): boolean {
    const customer = customers.customers.get(customerId);
    // The tenant comes before ownership, so owning a record opens nothing across tenants.
    if (customer?.tenantId !== user.tenantId) return false;
    return ownerUserId === user.id || customers.lists(customer, user);
  }

  /** One that the user may change now. */
  function editable(id: string | undefined, user: GatewayUser): StoredOpportunity {
    const stored = readable(id, user);
    // A closed record is reported as a conflict only to someone who could otherwise maintain it;
    // for others an earlier reason wins and they get the refusal of rights.
    const reason = readOnlyReason(stored, user);
    if (reason === 'TERMINAL') throw conflict('商机已结束，不能维护。');
    if (reason) throw forbidden('当前账号不能维护这个商机。');
    return stored;
  }

  function readOnlyReason(
    opportunity: StoredOpportunity,
    user: GatewayUser,
  ): OpportunityReadOnlyReason | undefined {
    // The order of these checks decides which reason is shown: a won opportunity of an inactive
    // customer gives CUSTOMER_INACTIVE, not TERMINAL. The last check catches an owner who can
    // still read the record but may no longer edit its customer.
    const customer = customers.inTenant(opportunity.customerId, user);
    const access = customers.accessOf(customer, user);
    if (customer.status !== 'ACTIVE') return 'CUSTOMER_INACTIVE';
    if (access.sharedAccess === 'READ' && !access.canEdit) return 'READ_ONLY_SHARE';
    const own = opportunity.ownerUserId === user.id || isAdministrator(user);
    if (!own || !writes(user)) return 'NOT_OWNER';
    if (!isOpen(opportunity)) return 'TERMINAL';
    return access.canEdit ? undefined : 'NOT_OWNER';
  }

  function recordOf(stored: StoredOpportunity, user: GatewayUser): OpportunityRecord {
    // History and evidence are taken out here, so the record never carries them.
    const { evidence, expectedAmountText, history, ...opportunity } = stored;
    const reason = readOnlyReason(stored, user);
    return {
      availableStages: reason ? [] : [...nextStages[stored.stage]],
      canEdit: !reason,
      customerName: customers.inTenant(stored.customerId, user).name,
      expectedAmountText,
      opportunity,
      readOnlyReason: reason,
    };
  }

  function create(
    user: GatewayUser,
    customerId: string,
    { expectedAmount, ...fields }: OpportunityFields,
  ): StoredOpportunity {
    const now = gateway.clock.iso();
    // A null fromStage marks the entry made by creation, which shares its time with createdAt and
    // updatedAt.
    const entry = { changedAt: now, changedByUserId: user.id, fromStage: null, reason: null };
    const stored: StoredOpportunity = {
      ...fields,
      closedAt: null,
      closeReason: null,
      createdAt: now,
      customerId,
      evidence: [],
      expectedAmountText: expectedAmount,
      history: [{ ...entry, id: crypto.randomUUID(), toStage: 'PROSPECTING' }],
      id: crypto.randomUUID(),
      ownerUserId: user.id,
      stage: 'PROSPECTING',
      updatedAt: now,
    };
    opportunities.set(stored.id, stored);
    return stored;
  }

  // The amount is taken out of the fields because it is stored under another name; Object.assign
  // would otherwise leave a second copy on the record.
  function update(stored: StoredOpportunity, { expectedAmount, ...fields }: OpportunityFields) {
    moveVersion(gateway, stored);
    Object.assign(stored, fields, { expectedAmountText: expectedAmount });
  }

  function changeStage(
    stored: StoredOpportunity,
    user: GatewayUser,
    { evidence, reason, stage }: StageChange,
  ) {
    // Must run first: the new updatedAt is then used for the history entry, the evidence and
    // closedAt, so all of them match the new version.
    moveVersion(gateway, stored);
    const changedAt = stored.updatedAt;
    // Goes before the stage is overwritten, as fromStage still needs the old one. unshift keeps
    // the newest entry in front.
    stored.history.unshift({
      changedAt,
      changedByUserId: user.id,
      fromStage: stored.stage,
      id: crypto.randomUUID(),
      reason: reason.trim(),
      toStage: stage,
    });
    // Evidence whose values are all empty leaves no entry.
    if (Object.values(evidence).some(Boolean)) stored.evidence.unshift({ changedAt, ...evidence });
    stored.stage = stage;
    if (isOpen(stored)) return;
    stored.closedAt = changedAt;
    stored.closeReason = reason.trim();
  }
}
