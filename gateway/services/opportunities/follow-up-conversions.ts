/*
 * Turns a follow-up into an opportunity, or links it to one that is already open. The GET prepares
 * the choice with a suggested name, the open opportunities and any earlier conversion; the POST
 * carries it out. Both look the follow-up up through the same check of customer and visibility,
 * and both consult the map of conversions that the POST fills.
 */
import type {
  FollowUpConversion,
  FollowUpOpportunityCheck,
  Opportunity,
} from '../../../src/api/sales/opportunity-records';
import { conflict, invalid, notFound } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import type { StoredCustomer } from '../customers/customer-book';
import { customerBook } from '../customers/customer-book';
import { creatableFor } from '../customers/customer-options';
import { followUpBook } from '../follow-ups';
import { isOpen, opportunityBook } from './opportunity-book';
import { checkedOpportunity } from './opportunity-fields';

const path = '/crm-api/v1/opportunities/from-follow-up/:followUpId';

/** Opportunities that began as a follow-up of their customer; each follow-up becomes one at most. */
export function registerFollowUpConversions(gateway: Gateway): void {
  const book = gateway.part(opportunityBook);
  const customers = gateway.part(customerBook);
  const followUps = gateway.part(followUpBook);
  // From follow-up id to opportunity id, for created and linked ones alike. It lives in memory
  // with this registration.
  const converted = new Map<string, string>();

  /** A follow-up on the customer or on a lead that the customer came from. */
  function followUpOf(id: string | undefined, customer: StoredCustomer, user: GatewayUser) {
    const record = followUps.records.get(id ?? '');
    const own =
      record?.subjectId === customer.id ||
      customer.sources.some(({ leadId }) => leadId === record?.subjectId);
    const visible =
      record?.visibility === 'TEAM' || record?.ownerUserId === user.id || isAdministrator(user);
    // Deleted, belonging elsewhere and hidden from the user all get the same answer as unknown, so
    // the reply does not reveal that a record exists.
    if (!record || record.deletedAt || !own || !visible) throw notFound('跟进记录不存在。');
    return record;
  }

  // If the opportunity is no longer in the book, the follow-up counts as not converted.
  const existingOf = (followUpId: string) =>
    book.opportunities.get(converted.get(followUpId) ?? '');

  const openOf = (customerId: string, user: GatewayUser) =>
    book.of(customerId).filter((stored) => isOpen(stored) && book.recordOf(stored, user).canEdit);

  gateway.get<never, FollowUpOpportunityCheck>(path, ({ params, query, user }) => {
    const customer = customers.readable(query.get('customerId') ?? '', user);
    const record = followUpOf(params.followUpId, customer, user);
    const existing = existingOf(record.id);
    // The content up to its first punctuation mark or line break serves as the demand:
    // “要两台设备，下周报价” gives “要两台设备”. With a customer called “云杉精密公司” the suggestion is “云杉精密 ·
    // 要两台设备”.
    const [demand = ''] = record.content.split(/[，。；,;\n]/);
    return {
      ...(existing && { existing: { id: existing.id, name: existing.name } }),
      openOpportunities: openOf(customer.id, user).map(({ id, name }) => ({ id, name })),
      suggestedName: `${customer.name.slice(0, 4)} · ${demand}`.slice(0, 60),
    };
  });

  gateway.post<FollowUpConversion, Opportunity>(
    path,
    ({ body, params, user }) => {
      const customer = creatableFor(gateway, body.customerId, user);
      const record = followUpOf(params.followUpId, customer, user);
      if (existingOf(record.id)) throw conflict('这条跟进已关联商机，不能重复转换。');
      if (body.confirmed !== true) throw invalid({ confirmed: '请先核对这条跟进。' });
      // The presence of the key decides, not its value: a null id also means linking, and ends in
      // the conflict below.
      if ('existingOpportunityId' in body) {
        const wanted = body.existingOpportunityId;
        const linked = openOf(customer.id, user).find(({ id }) => id === wanted);
        if (!linked) throw conflict('所选商机已结束或不可维护。');
        converted.set(record.id, linked.id);
        return book.recordOf(linked, user).opportunity;
      }
      // The fields are checked before anything is created, and the conversion is noted last, so a
      // refused body leaves the follow-up free for another try.
      const stored = book.create(user, customer.id, checkedOpportunity(gateway, customer.id, body));
      converted.set(record.id, stored.id);
      return book.recordOf(stored, user).opportunity;
    },
    { buttons: ['CRM_OPPORTUNITY_WRITE'] },
  );
}
