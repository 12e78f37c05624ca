/*
 * Reads leads, customers, contacts, opportunities, follow-ups and trade documents and turns them
 * into one flat shape that figures can count, add up or group. `metricRecords` fetches the books
 * once and returns functions that go through them afresh at each call. Each function narrows to
 * the user's tenant, chooses the day that matters for its kind and hands the rest to `record`,
 * which supplies the defaults. Neither the period nor the range of owners asked for is applied
 * here, so callers have to narrow further.
 */
import type { BiEntityType } from '../../../src/api/bi/bi-analytics';
import { daysBetween, shanghaiToday } from '../../../src/shared/date-range';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { contactBook } from '../customers/contact-book';
import { customerBook, isMerged, stayOf } from '../customers/customer-book';
import { customerTalks } from '../customer-talks';
import { followUpBook } from '../follow-ups';
import { leadBook } from '../leads/lead-book';
import { opportunityBook } from '../opportunities/opportunity-book';
import type { AnyTrade, TradeOf } from '../trade/stored-trade';
import { tradeBook } from '../trade/trade-book';

/** One business record as a figure counts it. */
export interface MetricRecord {
  /**
   * Set for contracts and payments, whose `value` is an amount of money.
   */
  currency?: string;
  /** `YYYY-MM-DD` in Shanghai */
  day: string;
  /**
   * What the record is about, while `id` is the record itself. They differ for follow-ups, where
   * this is the subject, and for product lines, where it is the contract.
   */
  entityId: string;
  entityType: BiEntityType;
  id: string;
  label: string;
  /** The present owner; empty without one */
  owner: string;
  /** The product's name, for figures about products */
  product?: string;
  /**
   * Depends on the kind: the origin of a lead, the activity of a follow-up, the currency of a
   * contract, the satisfaction of a visit.
   */
  source: string;
  /**
   * For follow-ups this is the type of the subject, LEAD for example, and not a state.
   */
  status: string;
  /** A decimal text */
  value: string;
}

type Text = null | string | undefined;

/**
 * The day can differ from the one in the instant: 2026-11-01T16:30:00Z is already 00:30 on
 * 2026-11-02 in Shanghai. Without an instant the day is empty.
 */
const dayOf = (instant: Text): string => (instant ? shanghaiToday(Date.parse(instant)) : '');

/** What every figure is made of, read from the books as they are now. */
export function metricRecords(gateway: Gateway) {
  const customers = gateway.part(customerBook);
  const contacts = gateway.part(contactBook);
  const followUps = gateway.part(followUpBook);
  const leads = gateway.part(leadBook);
  const opportunities = gateway.part(opportunityBook);
  const talksWith = gateway.part(customerTalks);
  const trade = gateway.part(tradeBook);

  return {
    contactsOf,
    contractsOf,
    customersOf,
    dealCyclesOf,
    followUpsOf,
    forgottenOf,
    invoicesOf,
    leadsOf,
    opportunitiesOf,
    paymentsOf,
    pooledOf,
    productLinesOf,
    visitsOf,
  };

  function leadsOf({ tenantId }: GatewayUser): MetricRecord[] {
    return leads
      .ofTenant(tenantId)
      .filter(({ control }) => !control.deleted)
      .map(({ lead }) =>
        record('LEAD', lead, {
          day: dayOf(lead.createdAt),
          source: lead.sourceType,
          status: lead.status,
        }),
      );
  }

  /** Those in the public pool are counted as such, and one that was merged with the one that stays. */
  function customersOf({ tenantId }: GatewayUser): MetricRecord[] {
    // A customer with a stay in the pool is left to `pooledOf`, so none appears in both.
    return customers
      .ofTenant(tenantId)
      .filter((customer) => !stayOf(customer) && !isMerged(customer))
      .map((customer) =>
        record('CUSTOMER', customer, { day: dayOf(customer.createdAt), status: customer.status }),
      );
  }

  /** By the day on which somebody last spoke with them, or on which they were created. */
  function forgottenOf(user: GatewayUser): MetricRecord[] {
    // Builds on `customersOf`, so customers in the pool or merged away are gone before the status
    // is looked at.
    return customersOf(user)
      .filter(({ status }) => status === 'ACTIVE')
      .map((customer) => {
        // The subject's id is the customer's id here, as `record` sets both alike.
        const days = talksWith(customer.entityId).map(({ occurredAt }) => dayOf(occurredAt));
        // Days as `YYYY-MM-DD` sort by time when sorted as text, so the last is the latest:
        // 2026-10-03 wins over 2026-09-30. Without talks `at(-1)` is undefined and the day of
        // creation stays.
        return { ...customer, day: days.sort().at(-1) ?? customer.day };
      });
  }

  function pooledOf({ tenantId }: GatewayUser): MetricRecord[] {
    return customers.ofTenant(tenantId).flatMap((customer) => {
      const stay = stayOf(customer);
      // An empty list makes `flatMap` drop the customer, which filters and converts in one pass.
      if (!stay) return [];
      // The previous owner is put over the present one, so the entry counts for whoever had the
      // customer before.
      return record(
        'CUSTOMER',
        { ...customer, ownerUserId: stay.previousOwnerUserId },
        { day: dayOf(stay.enteredAt), source: stay.source, status: customer.status },
      );
    });
  }

  function contactsOf({ tenantId }: GatewayUser): MetricRecord[] {
    return [...contacts.contacts.values()].flatMap((contact) => {
      const { createdAt, customerId, displayName: name, id, status } = contact;
      const customer = customers.customers.get(customerId);
      // The tenant is known through the customer alone. A contact whose customer is not found has
      // undefined here, which differs from the tenant, and drops out too.
      if (customer?.tenantId !== tenantId || stayOf(customer)) return [];
      // The owner is the customer's, so contacts change hands together with their customer.
      const { ownerUserId } = customer;
      return record('CONTACT', { id, name, ownerUserId }, { day: dayOf(createdAt), status });
    });
  }

  function opportunitiesOf({ tenantId }: GatewayUser): MetricRecord[] {
    // Opportunities are reached through the tenant's customers, including those in the pool.
    return customers
      .ofTenant(tenantId)
      .flatMap(({ id }) => opportunities.of(id))
      .map((opportunity) =>
        record('OPPORTUNITY', opportunity, {
          day: dayOf(opportunity.createdAt),
          source: opportunity.currency,
          status: opportunity.stage,
        }),
      );
  }

  /** What somebody wrote for himself counts for nobody else. */
  function followUpsOf(user: GatewayUser): MetricRecord[] {
    // The tenant of a follow-up is told by its writer, hence the set of the tenant's user ids.
    const colleagues = new Set(
      gateway.users.filter(({ tenantId }) => tenantId === user.tenantId).map(({ id }) => id),
    );
    // What is not visible to the team is left to its writer and to administrators. `record` sets
    // `id` to the subject's, so the follow-up's own id is put over it afterwards; otherwise two
    // notes on one customer would share an id.
    return [...followUps.records.values()]
      .filter(({ deletedAt, ownerUserId }) => !deletedAt && colleagues.has(ownerUserId))
      .filter(
        ({ ownerUserId, visibility }) =>
          visibility === 'TEAM' || ownerUserId === user.id || isAdministrator(user),
      )
      .map(({ activityType, id, occurredAt, ownerUserId, subjectId, subjectType }) => ({
        ...record(
          'FOLLOW_UP',
          { id: subjectId, name: nameOfSubject(subjectType, subjectId), ownerUserId },
          { day: dayOf(occurredAt), source: activityType, status: subjectType },
        ),
        id,
      }));
  }

  // Any type other than LEAD and OPPORTUNITY is looked up as a customer. A subject that is not
  // found gives an empty label, and the follow-up still counts.
  function nameOfSubject(type: string, id: string): string {
    const subject =
      type === 'LEAD'
        ? leads.leads.get(id)?.lead
        : type === 'OPPORTUNITY'
          ? opportunities.opportunities.get(id)
          : customers.customers.get(id);
    return subject?.name ?? '';
  }

  /** Only what was approved counts as business. */
  function approved<Kind extends 'contracts' | 'invoices' | 'payments'>(
    kind: Kind,
    { tenantId }: GatewayUser,
  ): TradeOf<Kind>[] {
    // Contracts, payments and invoices all pass through here; visits do not, as they are completed
    // instead of approved.
    return trade
      .of(kind)
      .filter((found: AnyTrade) => found.tenantId === tenantId && found.status === 'APPROVED');
  }

  function contractsOf(user: GatewayUser): MetricRecord[] {
    return approved('contracts', user).map((contract) => {
      const { currency, name, orderDate } = contract.fields;
      const { amountText, status } = contract;
      // The currency is given twice: as `currency` to choose by and as `source` to group by.
      const facts = { currency, day: orderDate, source: currency, status };
      // The name lies in `fields`, but `record` reads it from the top level. A contract without an
      // amount gets '0', so it adds nothing to a sum and is still counted as a contract.
      return record('CONTRACT', { ...contract, name }, { ...facts, value: amountText ?? '0' });
    });
  }

  function paymentsOf(user: GatewayUser): MetricRecord[] {
    return approved('payments', user).map((payment) => {
      const { currency, customerId, number, paymentDate } = payment.fields;
      const { amountText, status } = payment;
      const facts = { currency, day: paymentDate, source: currency, status };
      return record(
        'PAYMENT',
        { ...payment, name: numbered(number, customerId) },
        { ...facts, value: amountText ?? '0' },
      );
    });
  }

  /** A number alone says nothing to whoever reads it. */
  function numbered(number: string, customerId: string): string {
    // Leaves out an empty part together with its separator: R-7 with an unknown customer gives
    // 'R-7', not 'R-7 · '.
    return [number, customers.customers.get(customerId)?.name].filter(Boolean).join(' · ');
  }

  function invoicesOf(user: GatewayUser): MetricRecord[] {
    // No `value` is given, so the default of '1' holds and an invoice weighs one whatever its
    // amount.
    return approved('invoices', user).map((invoice) => {
      const { applicationDate, currency, customerId, number } = invoice.fields;
      return record(
        'INVOICE',
        { ...invoice, name: numbered(number, customerId) },
        { day: applicationDate, source: currency, status: invoice.status },
      );
    });
  }

  function visitsOf({ tenantId }: GatewayUser): MetricRecord[] {
    return trade
      .of('visits')
      .filter((visit) => visit.tenantId === tenantId && visit.status === 'COMPLETED')
      .map((visit) => {
        // Falls back to the number of the visit when the customer is not found.
        const name = customers.customers.get(visit.fields.customerId)?.name ?? visit.fields.number;
        // A missing rating becomes an empty text, by which VISIT_RATED tells the unrated visits.
        const { completedAt, satisfaction } = visit.fields;
        return record(
          'VISIT',
          { ...visit, name },
          { day: dayOf(completedAt), source: satisfaction ?? '', status: visit.status },
        );
      });
  }

  /** One for each line of an approved contract. */
  function productLinesOf(user: GatewayUser): MetricRecord[] {
    return approved('contracts', user).flatMap((contract) =>
      contract.fields.lines.map((line) => {
        // The product's present name goes before the one written on the line, so lines written
        // before a renaming still fall under one name.
        const product = trade.find('products', line.productId)?.fields.name ?? line.productName;
        const name = `${contract.fields.name} · ${product ?? '产品'}`;
        // The line's id replaces the contract's, which keeps several lines of one contract apart
        // while `entityId` still leads to the contract.
        return {
          ...record(
            'CONTRACT',
            { ...contract, name },
            { day: contract.fields.orderDate, status: contract.status, value: line.quantity },
          ),
          id: line.id,
          product,
        };
      }),
    );
  }

  /** Days from a customer's creation to its first approved contract. */
  function dealCyclesOf(user: GatewayUser): MetricRecord[] {
    // Earliest order date for each customer id.
    const first = new Map<string, string>();
    for (const { fields } of approved('contracts', user)) {
      const known = first.get(fields.customerId);
      // Compares the dates as text. Of 2026-03-10 and then 2026-02-01 the second is kept, whatever
      // the order of the contracts.
      if (!known || fields.orderDate < known) first.set(fields.customerId, fields.orderDate);
    }
    return customers.ofTenant(user.tenantId).flatMap((customer) => {
      const day = first.get(customer.id);
      const created = dayOf(customer.createdAt);
      // A contract dated before the customer was created would give negative days and pull the
      // average down, so such a customer is left out. One of the same day stays.
      if (!day || day < created) return [];
      const value = String(daysBetween(created, day) ?? 0);
      return record('CUSTOMER', customer, { day, status: customer.status, value });
    });
  }
}

/**
 * Gives a record of its own entity: `id` and `entityId` start out the same. `day` has no default
 * and must come with the facts.
 */
function record(
  entityType: BiEntityType,
  { id, name, ownerUserId }: { id: string; name: string; ownerUserId?: Text },
  facts: Partial<MetricRecord> & Pick<MetricRecord, 'day'>,
): MetricRecord {
  // The facts come last and win over the defaults. One given as undefined would win too, so
  // callers replace missing values first. The default of '1' makes adding up the values the same
  // as counting.
  return {
    entityId: id,
    entityType,
    id,
    label: name,
    owner: ownerUserId ?? '',
    source: '',
    status: '',
    value: '1',
    ...facts,
  };
}
