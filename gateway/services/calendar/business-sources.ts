/*
 * Gathers what falls due for one user from agreed contacts and from trade records, and brings both
 * into one shape. Each call reads the records anew, so a source that was done or handed over drops
 * out by itself. Single lookups and the list of nodes share this one path, including its filter by
 * owner and its version. Some sources have an instant and others only a day; a common moment makes
 * them comparable for the horizon and the order.
 */
import type { BusinessNode, BusinessNodeType } from '../../../src/api/sales/calendar-nodes';
import { notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { factVersion } from '../../core/version';
import { contactMatters, dayOf } from '../todos/contact-matters';
import { tradeMatters } from '../todos/trade-matters';
import { severityOf } from '../todos/workbench-items';
import type { DatedSource } from './dated-source';

/**
 * The version is missing until the owner filter has been passed and it is worked out.
 */
type Due = Omit<DatedSource, 'version'>;

const day = 24 * 60 * 60 * 1000;
const datedTypes = ['CONTRACT_EXPIRING', 'CUSTOMER_VISIT_DUE', 'PAYMENT_PLAN_DUE'] as const;

/** What of a user's own records falls due, from the same records as to-dos and reminders. */
export function businessSources(gateway: Gateway) {
  const contacts = gateway.part(contactMatters);
  const trade = gateway.part(tradeMatters);

  return { find, known, nodesOf };

  function of(user: GatewayUser): DatedSource[] {
    return [...agreedContacts(user), ...dueTrade(user)]
      .filter(({ ownerUserId }) => ownerUserId === user.id)
      .map((source) => {
        const { dueAt, dueDate, id, ownerUserId, type } = source;
        // Type, id, owner and due time go into the version. A moved date or a new owner therefore
        // counts as a change, a new label doesn't.
        return { ...source, version: factVersion(type, id, ownerUserId, dueAt ?? dueDate) };
      });
  }

  /** Nothing once the record is gone, done or somebody else's. */
  function find(type: BusinessNodeType, id: string, user: GatewayUser): DatedSource | undefined {
    return of(user).find((source) => source.type === type && source.id === id);
  }

  function known(type: BusinessNodeType, id: string, user: GatewayUser): DatedSource {
    const source = find(type, id, user);
    if (!source) throw notFound();
    return source;
  }

  /** Whatever is due within so many days, and what should have been done before; the earliest first. */
  function nodesOf(user: GatewayUser, horizonDays: number): BusinessNode[] {
    const now = gateway.clock.now();
    // There is no lower bound, which keeps overdue records in the list; for them the difference
    // passed on for the severity is negative.
    return of(user)
      .map((source) => ({ at: momentOf(source), source }))
      .filter(({ at }) => at <= now + horizonDays * day)
      .sort((one, other) => one.at - other.at)
      .map(({ at, source }) => {
        const { dueAt, dueDate, entityId, entityType, id, type } = source;
        const { ownerUserId, reference, timeBasis } = source;
        return {
          dueAt,
          dueDate,
          ownerUserId,
          reference,
          severity: severityOf(at - now),
          source: { entityId, entityType, key: `${type}:${id}`, type },
          timeBasis,
        };
      });
  }

  function agreedContacts({ tenantId }: GatewayUser): Due[] {
    return contacts(tenantId).flatMap((matter) => {
      const { followUpId: id, label: reference, nextContactAt: dueAt, ownerUserId } = matter;
      // A matter without an agreed time or without a follow-up to point to is left out, as flatMap
      // drops the empty list.
      if (!dueAt || !id) return [];
      return {
        dueAt,
        dueDate: null,
        entityId: matter.subjectId,
        entityType: matter.subjectType,
        id,
        ownerUserId,
        reference,
        timeBasis: 'INSTANT' as const,
        type: 'FOLLOW_UP_DUE' as const,
      };
    });
  }

  function dueTrade({ tenantId }: GatewayUser): Due[] {
    return trade.due().flatMap((matter) => {
      // Trade matters of other types end here. Finding the type in the list also narrows it for
      // the compiler.
      const type = datedTypes.find((known) => known === matter.type);
      // The due matters are asked for without a tenant, so other tenants' records have to be
      // dropped here.
      if (!type || matter.tenantId !== tenantId) return [];
      const { at, entityId, entityType, label: reference, ownerUserId } = matter;
      // Exactly one of the two dates is filled: a visit keeps its time of day, a contract or
      // payment plan just its day.
      const time =
        type === 'CUSTOMER_VISIT_DUE'
          ? { dueAt: at, dueDate: null, timeBasis: 'INSTANT' as const }
          : { dueAt: null, dueDate: dayOf(at), timeBasis: 'BUSINESS_DATE' as const };
      return { ...time, entityId, entityType, id: entityId, ownerUserId, reference, type };
    });
  }
}

/** A day without a time counts until it is over. */
function momentOf({ dueAt, dueDate }: DatedSource): number {
  // For 2027-02-01 this gives 15:59:59 UTC on that day, the end of the day at +08:00, so something
  // due today isn't overdue yet.
  return Date.parse(dueAt ?? `${dueDate}T23:59:59+08:00`);
}
