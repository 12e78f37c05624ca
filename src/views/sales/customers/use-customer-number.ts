import { ref } from 'vue';

import type { CrmRequestConfig } from '@/api/request';
import { reserveCustomerNumberApi } from '@/api/sales/customer-records';
import { createTurns } from '@/shared/late-answers';

import { CUSTOMER_NUMBER_HINTS, reservationHint } from './customer-create';
import type { CustomerCreateForm } from './customer-create';

/** Fills in a number that the service holds back for this customer. */
export function useCustomerNumber(
  form: Pick<CustomerCreateForm, 'customerNumber'>,
  options: {
    config?: CrmRequestConfig;
    /** A number typed meanwhile stays. */ keepTyped?: boolean;
  } = {},
) {
  const turns = createTurns();
  const hint = ref('');
  const reserving = ref(false);
  /** As filled in; a number that differs was typed. */
  const reserved = ref('');
  const reservationId = ref<string>();

  return { clear, hint, reservationId, reserve, reserved, reserving };

  async function reserve(): Promise<void> {
    const isCurrent = turns.begin();
    reserving.value = true;
    hint.value = CUSTOMER_NUMBER_HINTS.loading;
    try {
      const answer = await reserveCustomerNumberApi(options.config);
      if (!isCurrent()) return;
      reserved.value = answer.number ?? '';
      if (!options.keepTyped || !form.customerNumber) form.customerNumber = reserved.value;
      reservationId.value = answer.reservationId;
      hint.value = reservationHint(answer);
    } catch {
      if (isCurrent()) hint.value = CUSTOMER_NUMBER_HINTS.failed;
    } finally {
      if (isCurrent()) reserving.value = false;
    }
  }

  function clear(): void {
    turns.end();
    hint.value = '';
    reserving.value = false;
    reserved.value = '';
    reservationId.value = undefined;
  }
}
