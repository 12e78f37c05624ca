/*
 * Collects the dated matters of a user's workbench: agreed contacts, due trade records, approvals
 * and events of the customer pool. Each source is turned into the common Item shape, then filtered
 * by scope, by what the user may hear of and by how near it is. Key and severity are added last,
 * since severity depends on the time left at the moment of the call. Nothing is stored here; all
 * comes from the same parts at each call.
 */
import type { WorkbenchItem } from '../../../src/api/sales/sales-workbench';
import type { DataScope } from '../../../src/framework/types';
import { entityRecordRoute } from '../../../src/shared/reminder-items';
import { inDataScope } from '../../core/scope';
import type { Gateway, GatewayUser } from '../../core/types';
import { pendingTasks } from '../approvals/pending-tasks';
import { customerBook, stayOf } from '../customers/customer-book';
import { poolPolicyBook } from '../pool-policy/pool-policy-book';
import { contactMatters } from './contact-matters';
import { mayHearOf } from './may-hear-of';
import { tradeMatters } from './trade-matters';
import type { TradeMatter } from './trade-matters';

/**
 * The shape inside this module: remindDays is needed for the nearness test and is removed before
 * the items go out, when key and severity are added.
 */
type Item = Omit<WorkbenchItem, 'key' | 'severity'> & Pick<TradeMatter, 'remindDays'>;

const day = 24 * 60 * 60 * 1000;
const agingDays = 7;
/**
 * The position is the rank in the sort, so the order of this list matters.
 */
const urgency = ['CRITICAL', 'WARNING', 'INFO'];

/** Business matters that fall due, from the same records as the to-dos; the reminders follow from them. */
export function workbenchItems(gateway: Gateway) {
  const contacts = gateway.part(contactMatters);
  const customers = gateway.part(customerBook);
  const policy = gateway.part(poolPolicyBook);
  const tasks = gateway.part(pendingTasks);
  const trade = gateway.part(tradeMatters);

  /**
   * The most urgent first; without a horizon those that somebody is to be reminded of by now, without
   * `others` nothing beyond the scope that the user has to decide.
   */
  return (
    user: GatewayUser,
    scope: DataScope,
    horizonDays?: number,
    others = true,
  ): WorkbenchItem[] => {
    const now = gateway.clock.now();
    // A given horizon, even 0, replaces the item's own lead time, which is one day by default. A
    // plan due at noon on the 21st with remindDays 3.5 shows from midnight at the start of the
    // 18th. Overdue items stay near.
    const isNear = ({ dueAt, remindDays = 1 }: Item) =>
      Date.parse(dueAt) <= now + (horizonDays ?? remindDays) * day;
    const isKnown = ({ entityId, entityType, ownerUserId }: Item) =>
      mayHearOf(user, ownerUserId, entityRecordRoute(entityType, entityId));
    // Scope alone is not enough: the user must also be allowed to hear of the record.
    const inScope = (item: Item) =>
      inDataScope(scope, item.ownerUserId, user, gateway.users) && isKnown(item);
    // Approvals join after the scope filter because they apply it themselves, with an exception
    // for the user's own decisions. Aging customers have no owner, so they skip the scope but not
    // isKnown. Items of equal severity follow by due time.
    return (
      [...agreedContacts(user), ...dueTrade(user), ...pool(user)]
        .filter(inScope)
        .concat(approvals(user, inScope, others), agingInPool(user).filter(isKnown))
        // How early the pool warns is the policy's own setting.
        .filter((item) => item.type === 'AUTOMATIC_POOL_WARNING' || isNear(item))
        .map(({ remindDays: _, ...item }) => ({
          ...item,
          key: `${item.type}:${item.entityId}`,
          severity: severityOf(Date.parse(item.dueAt) - now),
        }))
        .sort(
          (one, other) =>
            urgency.indexOf(one.severity) - urgency.indexOf(other.severity) ||
            one.dueAt.localeCompare(other.dueAt),
        )
    );
  };

  // Contacts without an agreed time are dropped here, although the to-do book lists them by their
  // due day.
  function agreedContacts({ tenantId }: GatewayUser): Item[] {
    return contacts(tenantId).flatMap(
      ({ label: reference, nextContactAt: dueAt, ownerUserId, subjectId, subjectType }) =>
        dueAt
          ? {
              dueAt,
              entityId: subjectId,
              entityType: subjectType,
              ownerUserId,
              reference,
              type: 'FOLLOW_UP_DUE' as const,
            }
          : [],
    );
  }

  function dueTrade({ tenantId }: GatewayUser): Item[] {
    return trade
      .due()
      .filter((matter) => matter.tenantId === tenantId)
      .map(tradeItem);
  }

  /** What the user has to decide, and what others have to decide for those in view. */
  function approvals(user: GatewayUser, inScope: (item: Item) => boolean, others: boolean): Item[] {
    // Without others the set is empty, so an approval shows only if its record is in scope.
    const asked = new Set(others ? tasks.of(user).map(({ businessId }) => businessId) : []);
    return trade
      .submitted()
      .filter(({ tenantId }) => tenantId === user.tenantId)
      .map(tradeItem)
      .filter((item) => asked.has(item.entityId) || inScope(item));
  }

  /** What the automatic pool did to a customer, or is about to do. */
  function pool({ tenantId }: GatewayUser): Item[] {
    const warns = policy.of(tenantId ?? '').policy.enabled;
    return customers.ofTenant(tenantId).flatMap((customer) => {
      const stay = stayOf(customer);
      const about = { entityId: customer.id, entityType: 'CUSTOMER', reference: customer.name };
      // Reported even if the policy is switched off now. The previous owner is named, so the item
      // falls into that person's scope although the customer has left their hands.
      if (stay?.enteredByUserId === 'SYSTEM') {
        const { enteredAt: dueAt, previousOwnerUserId: ownerUserId } = stay;
        return { ...about, dueAt, ownerUserId, type: 'AUTOMATIC_POOL_RECYCLED' as const };
      }
      if (!warns) return [];
      // Other outcomes of the policy, or a warning without a date, give no item.
      const { dueAt, outcome } = policy.judge(customer);
      if (outcome !== 'WARNING' || !dueAt) return [];
      const { ownerUserId } = customer;
      return { ...about, dueAt, ownerUserId, type: 'AUTOMATIC_POOL_WARNING' as const };
    });
  }

  function agingInPool({ tenantId }: GatewayUser): Item[] {
    return customers.ofTenant(tenantId).flatMap((customer) => {
      const stay = stayOf(customer);
      if (!stay) return [];
      // Due seven days after entry and, by the default lead time, shown one day before: entered on
      // the 1st at 10:00, it is due on the 8th and appears on the 7th at 10:00.
      return {
        dueAt: new Date(Date.parse(stay.enteredAt) + agingDays * day).toISOString(),
        entityId: customer.id,
        entityType: 'CUSTOMER',
        ownerUserId: null,
        reference: customer.name,
        type: 'CUSTOMER_POOL_AGING' as const,
      };
    });
  }
}

/**
 * The rest keeps remindDays where the record has one, because isNear needs it later.
 */
function tradeItem({ at: dueAt, label: reference, tenantId: _, ...matter }: TradeMatter): Item {
  return { ...matter, dueAt, reference };
}

/** By the milliseconds that are left. */
export function severityOf(left: number): WorkbenchItem['severity'] {
  // Exactly 0 left is still a warning, and exactly two days left is already INFO.
  if (left < 0) return 'CRITICAL';
  return left < 2 * day ? 'WARNING' : 'INFO';
}
