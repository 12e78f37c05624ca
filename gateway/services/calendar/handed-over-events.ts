import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { followUpBook } from '../follow-ups';
import { opportunityBook } from '../opportunities/opportunity-book';
import { paymentPlanBook } from '../trade/payment-plan-book';
import { successions } from '../successions';
import { tradeBook } from '../trade/trade-book';
import { eventBook } from './event-book';

/** What somebody planned for a customer or a lead takes up none of their time once a colleague goes on with it. */
export function callOffHandedOverEvents(gateway: Gateway): void {
  const { customers } = gateway.part(customerBook);
  const events = gateway.part(eventBook);
  const followUps = gateway.part(followUpBook);
  const opportunities = gateway.part(opportunityBook);
  const plans = gateway.part(paymentPlanBook);
  const trade = gateway.part(tradeBook);

  gateway.part(successions).push((recordId, from) => {
    const contracts = trade.of('contracts').filter(({ fields }) => fields.customerId === recordId);
    const visits = trade.of('visits').filter(({ fields }) => fields.customerId === recordId);
    const due = contracts.flatMap(({ id }) => plans.of(id));
    const records = [...opportunities.of(recordId), ...contracts, ...due, ...visits];
    // What was agreed on with a lead holds for the customer that it became.
    const leads = customers.get(recordId)?.sources.map(({ leadId }) => leadId) ?? [];
    const ids = new Set([recordId, ...leads, ...records.map(({ id }) => id)]);
    events.callOffAhead(from, '相关业务已由同事接手跟进。', ({ origin }) => {
      // What was agreed on has gone along when its customer was merged.
      const { subjectId } = followUps.records.get(origin?.id ?? '') ?? {};
      return ids.has(subjectId ?? origin?.entityId ?? '');
    });
  });
}
