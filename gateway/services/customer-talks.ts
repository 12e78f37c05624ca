import type { Gateway } from '../core/types';
import { followUpBook } from './follow-ups';
import { opportunityBook } from './opportunities/opportunity-book';

/** Whoever notes something about an opportunity, or a lead that became the customer, spoke with the customer. */
export function customerTalks(gateway: Gateway) {
  const followUps = gateway.part(followUpBook);
  const opportunities = gateway.part(opportunityBook);

  return (customerId: string) => {
    const deals = opportunities
      .of(customerId)
      .flatMap(({ id }) => followUps.of({ subjectId: id, subjectType: 'OPPORTUNITY' }));
    const own = followUps.timelineOf({ subjectId: customerId, subjectType: 'CUSTOMER' });
    return [...own, ...deals].filter(({ deletedAt }) => !deletedAt);
  };
}
