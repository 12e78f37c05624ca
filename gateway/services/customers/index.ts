import type { Gateway } from '../../core/types';
import { registerAccounts } from './accounts';
import { registerContacts } from './contacts';
import { registerCustomerRecords } from './customer-records';

export function registerCustomers(gateway: Gateway): void {
  registerCustomerRecords(gateway);
  registerContacts(gateway);
  registerAccounts(gateway);
}
