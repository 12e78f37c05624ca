import type { CustomerOption } from '../../../src/api/sales/contact-records';
import type { OpportunityRecordPage } from '../../../src/api/sales/opportunity-records';
import { asked } from '../../core/asked';
import { notFound } from '../../core/error';
import { pageOf } from '../../core/paging';
import { inDataScope } from '../../core/scope';
import type { Gateway } from '../../core/types';
import { customerOptions } from '../customers/customer-options';
import { followUpSubjects } from '../follow-ups';
import { recordFileHosts } from '../record-files/file-hosts';
import { isOpen, opportunityBook } from './opportunity-book';

const api = '/crm-api/v1/opportunity-records';

export function registerOpportunities(gateway: Gateway): void {
  const book = gateway.part(opportunityBook);

  gateway.part(followUpSubjects).push((user) =>
    book.readableBy(user).map((opportunity) => ({
      canWrite: book.recordOf(opportunity, user).canEdit,
      name: opportunity.name,
      subjectId: opportunity.id,
      subjectType: 'OPPORTUNITY',
    })),
  );

  gateway.part(recordFileHosts).set('OPPORTUNITY', (id, user) => {
    const opportunity = book.readableBy(user).find((readable) => readable.id === id);
    if (!opportunity) throw notFound();
    return book.recordOf(opportunity, user).canEdit;
  });

  gateway.get<never, CustomerOption[]>(`${api}/customer-options`, ({ user }) =>
    customerOptions(gateway, user),
  );

  gateway.get<never, OpportunityRecordPage>(`${api}/page`, ({ query, user }) => {
    const { is, names } = asked(query);
    const found = book
      .readableBy(user)
      .filter(
        (opportunity) =>
          is('id', opportunity.id) &&
          is('customerId', opportunity.customerId) &&
          is('ownerUserId', opportunity.ownerUserId) &&
          is('status', opportunity.stage) &&
          (query.get('pipeline') !== 'true' || isOpen(opportunity)) &&
          inDataScope(query.get('dataScope'), opportunity.ownerUserId, user, gateway.users),
      )
      .map((opportunity) => book.recordOf(opportunity, user))
      .filter(({ customerName, opportunity }) => names(opportunity.name, customerName));
    return pageOf(found, query);
  });
}
