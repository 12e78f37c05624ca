/*
 * Registers the routes that list, sum up, show, create and update opportunities. Each handler asks
 * the opportunity book for what the user may read or edit, and answers with the book's view of a
 * record, not the stored one. Lists and summary share one filter, so they agree on everything but
 * the keyword. Follow-ups and attached files also learn from here which opportunities a user may
 * see and write to.
 */
import type { CustomerOption } from '../../../src/api/sales/contact-records';
import type {
  ListedOpportunity,
  Opportunity,
  OpportunityCreateRequest,
  OpportunityFields,
  OpportunityRecord,
  OpportunityRecordPage,
  OpportunitySummaryAnswer,
} from '../../../src/api/sales/opportunity-records';
import { asked } from '../../core/asked';
import { expectVersion, forbidden } from '../../core/error';
import { pageOf } from '../../core/paging';
import { receiptAnswer } from '../../core/receipt-answer';
import { inListScope } from '../../core/scope';
import type { Gateway, GatewayUser } from '../../core/types';
import { creatableFor, customerOptions } from '../customers/customer-options';
import { followUpSubjects } from '../follow-ups';
import { recordFileHosts } from '../record-files/file-hosts';
import { isOpen, opportunityBook } from './opportunity-book';
import { checkedOpportunity } from './opportunity-fields';
import { summarize } from './opportunity-summary';

const api = '/crm-api/v1';
const writers = { buttons: ['CRM_OPPORTUNITY_WRITE'] };

export function registerOpportunityRecords(gateway: Gateway): void {
  const book = gateway.part(opportunityBook);

  // A function is handed over, not a list, so each call works from the current records and the
  // rights of the user asking. A closed opportunity is still named, with canWrite false.
  gateway.part(followUpSubjects).push((user) =>
    book.readableBy(user).map((opportunity) => ({
      canWrite: book.recordOf(opportunity, user).canEdit,
      name: opportunity.name,
      subjectId: opportunity.id,
      subjectType: 'OPPORTUNITY',
    })),
  );

  // readable throws for a record the user cannot see, before any answer about editing is given.
  gateway
    .part(recordFileHosts)
    .set('OPPORTUNITY', (id, user) => book.recordOf(book.readable(id, user), user).canEdit);

  // The customer has to allow it and the user has to hold the write right; an option failing
  // either still appears, with canCreate false.
  gateway.get<never, CustomerOption[]>(`${api}/opportunity-records/customer-options`, ({ user }) =>
    customerOptions(gateway, user).map((option) => ({
      ...option,
      canCreate: option.canCreate && book.writes(user),
    })),
  );

  gateway.get<never, OpportunityRecordPage>(
    `${api}/opportunity-records/page`,
    ({ query, user }) => {
      const { names } = asked(query);
      // The keyword is applied after recordOf because it also searches the customer's name, which
      // the stored record lacks. Paging comes last, so pages are cut from the matches only.
      const found = matching(query, user)
        .map((opportunity) => book.recordOf(opportunity, user))
        .filter(({ customerName, opportunity }) => names(opportunity.name, customerName));
      return pageOf(found, query);
    },
  );

  gateway.get<never, OpportunitySummaryAnswer>(
    `${api}/opportunity-records/summary`,
    ({ query, user }) => summarize(matching(query, user), gateway.clock.now()),
  );

  gateway.get<never, ListedOpportunity[]>(`${api}/opportunities`, ({ user }) =>
    book.readableBy(user).map((stored) => {
      const { expectedAmountText, opportunity } = book.recordOf(stored, user);
      return { ...opportunity, expectedAmountText };
    }),
  );

  gateway.get<never, OpportunityRecord>(`${api}/opportunity-records/:id`, ({ params, user }) =>
    book.recordOf(book.readable(params.id, user), user),
  );

  gateway.post<OpportunityCreateRequest, Opportunity>(
    `${api}/opportunities`,
    ({ body, user }) => {
      const customer = creatableFor(gateway, body.customerId, user);
      // The book makes the sender the owner in any case; a request naming someone else is refused
      // instead of being quietly stored under another owner.
      if (body.ownerUserId !== user.id) throw forbidden('新商机由建立者负责。');
      // The fields are checked before create is called, so a refusal stores nothing.
      const stored = book.create(user, customer.id, checkedOpportunity(gateway, customer.id, body));
      return book.recordOf(stored, user).opportunity;
    },
    writers,
  );

  gateway.get(`${api}/opportunities/requests/:requestId`, ({ params, user }) =>
    receiptAnswer<Opportunity>(gateway, user, {
      idOf: ({ id }) => id,
      path: `${api}/opportunities`,
      requestId: params.requestId,
    }),
  );

  gateway.put<OpportunityFields & { expectedUpdatedAt: string }, Opportunity>(
    `${api}/opportunities/:id`,
    ({ body, params, user }) => {
      // Rights, version and fields are checked in this order, and update comes last because it
      // changes the record in place. A refusal at any point leaves both the record and its version
      // as they were.
      const stored = book.editable(params.id, user);
      expectVersion(stored.updatedAt, body.expectedUpdatedAt);
      book.update(stored, checkedOpportunity(gateway, stored.customerId, body, stored));
      return book.recordOf(stored, user).opportunity;
    },
    writers,
  );

  /** Those that the conditions of the list leave, its keyword aside. */
  function matching(query: URLSearchParams, user: GatewayUser) {
    // The status asked for is compared with the stage. Only the exact text "true" for pipeline
    // drops closed opportunities; another value, or none, keeps them.
    const { is } = asked(query);
    return book
      .readableBy(user)
      .filter(
        (opportunity) =>
          is('id', opportunity.id) &&
          is('customerId', opportunity.customerId) &&
          is('ownerUserId', opportunity.ownerUserId) &&
          is('status', opportunity.stage) &&
          (query.get('pipeline') !== 'true' || isOpen(opportunity)) &&
          inListScope(query.get('dataScope'), opportunity.ownerUserId, user, gateway.users),
      );
  }
}
