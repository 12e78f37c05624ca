/*
 * Turns the fields a client sent into the form in which they are stored, for a new opportunity or
 * for a change to a known one. The rules run first and the first fault is thrown under its field's
 * name, so the clean-up works only on input that passed them; the contact is checked last, against
 * the customer.
 */
import type { OpportunityFields } from '../../../src/api/sales/opportunity-records';
import { findOpportunityFault } from '../../../src/api/sales/opportunity-rules';
import { shanghaiToday } from '../../../src/shared/date-range';
import { invalid } from '../../core/error';
import { centsOf, moneyText } from '../../core/money';
import type { Gateway } from '../../core/types';
import { namedContact } from '../customers/contact-book';
import type { StoredOpportunity } from './opportunity-book';

/** The fields as they are stored, or the refusal of the first wrong one. */
export function checkedOpportunity(
  gateway: Gateway,
  customerId: string,
  sent: OpportunityFields,
  stored?: StoredOpportunity,
): OpportunityFields {
  const today = shanghaiToday(gateway.clock.now());
  const fault = findOpportunityFault(sent, stored?.expectedCloseDate, today);
  if (fault) throw invalid({ [fault.field]: fault.message });
  // A currency sent as " cny " becomes "CNY", the exact text that the summary compares with.
  return {
    currency: sent.currency.trim().toUpperCase(),
    expectedAmount: moneyText(centsOf(sent.expectedAmount.trim())),
    expectedCloseDate: sent.expectedCloseDate,
    name: sent.name.trim(),
    primaryContactId: namedContact(gateway, customerId, {
      before: stored?.primaryContactId,
      field: 'primaryContactId',
      id: sent.primaryContactId,
    }),
  };
}
