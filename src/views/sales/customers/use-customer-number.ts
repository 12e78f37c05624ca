import { ref } from 'vue';

import type { CrmRequestConfig } from '@/api/request';
import { reserveCustomerNumberApi } from '@/api/sales/customer-records';
import { useStep } from '@/records/use-step';

import { CUSTOMER_NUMBER_HINTS, reservationHint } from './customer-create';
import type { CustomerCreateForm } from './customer-create';

/** Fills in a number that the service holds back for this customer. */
export function useCustomerNumber(
  form: Pick<CustomerCreateForm, 'customerNumber'>,
  options: {
    config?: CrmRequestConfig;
    /** A number typed meanwhile stays. */
    keepTyped?: boolean;
  } = {},
) {
  const hint = ref('');
  const {
    busy: reserving,
    start,
    stop,
  } = useStep({ describe: () => CUSTOMER_NUMBER_HINTS.failed, failure: hint });
  /** As filled in; a number that differs was typed. */
  const reserved = ref('');
  const reservationId = ref<string>();

  return { clear, hint, reservationId, reserve, reserved, reserving };

  async function reserve(): Promise<void> {
    await start(async (isCurrent) => {
      hint.value = CUSTOMER_NUMBER_HINTS.loading;
      const answer = await reserveCustomerNumberApi(options.config);
      if (!isCurrent()) return;
      reserved.value = answer.number ?? '';
      if (!options.keepTyped || !form.customerNumber) form.customerNumber = reserved.value;
      reservationId.value = answer.reservationId;
      hint.value = reservationHint(answer);
    });
  }

  function clear(): void {
    stop();
    reserved.value = '';
    reservationId.value = undefined;
  }
}
