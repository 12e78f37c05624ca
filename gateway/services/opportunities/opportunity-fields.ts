import type { OpportunityFields } from '../../../src/api/sales/opportunity-records';
import { findOpportunityFault } from '../../../src/api/sales/opportunity-rules';
import { shanghaiToday } from '../../../src/shared/date-range';
import { forbidden, invalid } from '../../core/error';
import { centsOf, moneyText } from '../../core/money';
import type { Gateway, GatewayUser } from '../../core/types';
import { contactBook } from '../customers/contact-book';
import { customerBook, type StoredCustomer } from '../customers/customer-book';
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
  const primaryContactId = sent.primaryContactId || null;
  const known =
    primaryContactId === (stored?.primaryContactId ?? null) ||
    gateway
      .part(contactBook)
      .ofCustomer(customerId)
      .some(({ id, status }) => id === primaryContactId && status === 'ACTIVE');
  if (!known) throw invalid({ primaryContactId: '请选择该客户的有效联系人。' });
  return {
    currency: sent.currency.trim().toUpperCase(),
    expectedAmount: moneyText(centsOf(sent.expectedAmount.trim())),
    expectedCloseDate: sent.expectedCloseDate,
    name: sent.name.trim(),
    primaryContactId,
  };
}

/** A customer with whom the user may begin something. */
export function creatableFor(
  gateway: Gateway,
  customerId: string | undefined,
  user: GatewayUser,
): StoredCustomer {
  const customers = gateway.part(customerBook);
  const customer = customers.readable(customerId, user);
  if (!customers.accessOf(customer, user).canEdit || customer.status !== 'ACTIVE') {
    throw forbidden('当前账号不能为该客户新建商机。');
  }
  return customer;
}
