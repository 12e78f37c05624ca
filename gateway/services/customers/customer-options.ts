import type { CustomerOption } from '../../../src/api/sales/contact-records';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook, stayOf } from './customer-book';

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
