import type { CustomerRecord } from '@/api/sales/customer-records';
import type { PageTools } from '@/records/use-page-tools';

const OPERATIONS = '/sales/customer-operations';

/** From a customer to the pages that work with it. */
export function useCustomerWays({ granted, open }: PageTools) {
  return {
    /** Claims, shares and owners are the matter of that page. */
    openOperations({ customer }: CustomerRecord) {
      const query = { customerId: customer.id };
      if (granted(OPERATIONS)) void open({ path: OPERATIONS, query });
    },
    openRelated(
      page: 'contacts' | 'opportunities',
      { customer }: CustomerRecord,
      more: { focusId?: string } = {},
    ) {
      const query = { ...more, customerId: customer.id, customerName: customer.name };
      void open({ path: `/sales/${page}`, query });
    },
  };
}
