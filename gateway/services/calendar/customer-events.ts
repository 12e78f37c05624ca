/*
 * Adds a callback to the customer book's successions which, given a customer and a user, cancels
 * that user's unfinished events about the customer. It gathers the ids of the customer and of its
 * opportunities, contracts, payment plans and visits, then compares them with the origin of each
 * event and leaves cancelling to the event book, which also tells the guests.
 */
import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { opportunityBook } from '../opportunities/opportunity-book';
import { paymentPlanBook } from '../trade/payment-plan-book';
import { tradeBook } from '../trade/trade-book';
import { eventBook } from './event-book';

/** What somebody planned for a customer takes up none of their time once a colleague goes on with it. */
export function joinCalendarToCustomers(gateway: Gateway): void {
  const events = gateway.part(eventBook);
  const opportunities = gateway.part(opportunityBook);
  const plans = gateway.part(paymentPlanBook);
  const trade = gateway.part(tradeBook);

  gateway.part(customerBook).successions.push((customerId, from) => {
    const contracts = trade
      .of('contracts')
      .filter(({ fields }) => fields.customerId === customerId);
    const visits = trade.of('visits').filter(({ fields }) => fields.customerId === customerId);
    const due = contracts.flatMap(({ id }) => plans.of(id));
    const records = [...opportunities.of(customerId), ...contracts, ...due, ...visits];
    const ids = new Set([customerId, ...records.map(({ id }) => id)]);
    for (const event of events.events.values()) {
      // The end counts, not the start, so an event that is already running is called off too.
      const ahead = event.status === 'SCHEDULED' && Date.parse(event.endAt) > gateway.clock.now();
      if (event.ownerUserId === from && ahead && ids.has(event.origin?.entityId ?? '')) {
        events.cancel(event, '客户已移交，由新负责人跟进。');
      }
    }
  });
}
