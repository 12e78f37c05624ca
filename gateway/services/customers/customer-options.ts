import type { CustomerOption } from '../../../src/api/sales/contact-records';
import { invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook, stayOf, type StoredCustomer } from './customer-book';

/** The customers that a user may pick for a new contact or opportunity. */
export function customerOptions(gateway: Gateway, user: GatewayUser): CustomerOption[] {
  const customers = gateway.part(customerBook);
  return customers
    .ofTenant(user.tenantId ?? '')
    .filter((customer) => !stayOf(customer) && customers.accessOf(customer, user).canRead)
    .map((customer) => ({
      canCreate: customers.accessOf(customer, user).canEdit && customer.status === 'ACTIVE',
      id: customer.id,
      name: customer.name,
    }));
}

/** A customer with whom the user may begin something; it may have been handed over since it was chosen. */
export function creatableFor(
  gateway: Gateway,
  customerId: string | undefined,
  user: GatewayUser,
): StoredCustomer {
  const customers = gateway.part(customerBook);
  const customer = customers.customers.get(customerId ?? '');
  const open = customer?.tenantId === user.tenantId && customer.status === 'ACTIVE';
  if (!open || !customers.accessOf(customer, user).canEdit) {
    throw invalid({ customerId: '客户不在合作中，或您不能维护该客户。' });
  }
  return customer;
}
