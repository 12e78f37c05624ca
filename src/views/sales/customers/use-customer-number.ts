import { reserveCustomerNumberApi } from '@/api/sales/customer-records';
import { useNumberReservation } from '@/records/desktop/use-number-reservation';

import { CUSTOMER_NUMBER_HINTS } from './customer-create';
import type { CustomerCreateForm } from './customer-create';

/** Fills in a number that the service holds back for this customer. */
export function useCustomerNumber(
  form: Pick<CustomerCreateForm, 'customerNumber'>,
  options: {
    /** A number typed meanwhile stays. */
    keepTyped?: boolean;
  } = {},
) {
  return useNumberReservation({
    hints: CUSTOMER_NUMBER_HINTS,
    reserve: reserveCustomerNumberApi,
    take(number) {
      if (!options.keepTyped || !form.customerNumber) form.customerNumber = number;
    },
  });
}
