import { shallowRef } from 'vue';
import type { Ref } from 'vue';

import { describeRecordReadFailure } from '@/api/record-failure';
import { tradeOptionsApi, tradePaymentPlansApi } from '@/api/sales/trade-records';
import type { CustomerTradeOptions, PaymentPlanInstalment } from '@/api/sales/trade-records';
import { useStep } from '@/records/use-step';

/** What the open form offers of its customer and its contract; only the last ones chosen count. */
export function useLinkedChoices(failure: Ref<string>) {
  const customer = shallowRef<CustomerTradeOptions>();
  const plans = shallowRef<readonly PaymentPlanInstalment[]>([]);
  const customerRead = useStep({ describe: describeRecordReadFailure, failure });
  const plansRead = useStep({ describe: describeRecordReadFailure, failure });

  return { clear, customer, loading: customerRead.busy, plans, readCustomer, readPlans };

  function clear() {
    customerRead.turns.end();
    plansRead.turns.end();
    customerRead.busy.value = false;
    customer.value = undefined;
    plans.value = [];
  }

  async function readCustomer(customerId: string): Promise<void> {
    customer.value = undefined;
    await customerRead.start(async (isCurrent) => {
      const read = customerId ? await tradeOptionsApi(customerId) : undefined;
      if (isCurrent()) customer.value = read;
    });
  }

  async function readPlans(contractId: string): Promise<void> {
    plans.value = [];
    await plansRead.start(async (isCurrent) => {
      const read = contractId ? (await tradePaymentPlansApi(contractId)).plans : [];
      if (isCurrent()) plans.value = read;
    });
  }
}
