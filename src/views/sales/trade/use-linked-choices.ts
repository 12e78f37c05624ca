import { computed, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { describeRecordReadFailure } from '@/api/failures/record-failure';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { CRM_SILENT_CONFIG } from '@/api/request';
import type { PaymentPlanSummary } from '@/api/sales/payment-plans';
import { tradePaymentPlansApi } from '@/api/sales/payment-plans';
import { tradeOptionsApi } from '@/api/sales/trade-records';
import type { BusinessRecord, CustomerTradeOptions } from '@/api/sales/trade-records';
import { createTurns } from '@/shared/late-answers';
import { readLinkedContract } from '@/records/sales/linked-contract';
import { useStep } from '@/records/use-step';

/** What the open form offers of its customer and its contract; only the last ones chosen count. */
export function useLinkedChoices(failure: Ref<string>) {
  const customer = shallowRef<CustomerTradeOptions>();
  /** The instalments of the contract, and what it still waits for */
  const planned = shallowRef<PaymentPlanSummary>();
  /** Of a record that somebody else answers for: its contract is none of the user's choices. */
  const contract = shallowRef<BusinessRecord<'contracts'>>();
  const contractTurns = createTurns();
  const customerRead = useStep({ describe: describeRecordReadFailure, failure });
  const plansRead = useStep({ describe: describeRecordReadFailure, failure });

  return {
    clear,
    contract,
    customer,
    loading: customerRead.busy,
    planned,
    plans: computed(() => planned.value?.plans ?? []),
    readContract,
    readCustomer,
    readPlans,
  };

  function clear() {
    contractTurns.end();
    customerRead.turns.end();
    plansRead.turns.end();
    customerRead.busy.value = false;
    contract.value = undefined;
    customer.value = undefined;
    planned.value = undefined;
  }

  async function readContract(contractId: string): Promise<void> {
    const isCurrent = contractTurns.begin();
    const read = await readLinkedContract(contractId, CRM_SILENT_CONFIG);
    if (isCurrent()) contract.value = read;
  }

  async function readCustomer(customerId: string): Promise<void> {
    customer.value = undefined;
    await customerRead.start(async (isCurrent) => {
      const read = customerId ? await tradeOptionsApi(customerId) : undefined;
      if (isCurrent()) customer.value = read;
    });
  }

  async function readPlans(contractId: string): Promise<void> {
    planned.value = undefined;
    await plansRead.start(
      async (isCurrent) => {
        const read = contractId ? await tradePaymentPlansApi(contractId) : undefined;
        if (isCurrent()) planned.value = read;
      },
      (error) => {
        // Payments stay with whoever handed their customer over, the contract doesn't.
        if (definiteFailureStatus(error) === 404) return;
        failure.value = describeRecordReadFailure(error);
      },
    );
  }
}
