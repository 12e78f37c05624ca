import { computed, watch, type Ref } from 'vue';

import type { NumberReservation } from '@/api/sales/customer-records';
import {
  reserveTradeNumberApi,
  tradeOptionsApi,
  type BusinessRecordKind,
} from '@/api/sales/trade-records';
import { useBlockRead } from '@/records/mobile/detail/use-record-block';

/** Among several the user chooses: what a record is for can't be changed afterwards. */
export const onlyOne = <T>(choices: readonly T[]): T | undefined =>
  choices.length === 1 ? choices[0] : undefined;

/** Customer and number of a new record: what there is to choose, and what is filled in for the user. */
export function useTradeStart(start: {
  creating: boolean;
  customerId: Ref<string>;
  kind: BusinessRecordKind;
  number: Ref<string>;
  /** Where the tenant numbers such records by hand */
  ownNumber?: () => string;
}) {
  const { creating, customerId, kind, number, ownNumber = () => '' } = start;
  let reservation: NumberReservation | undefined;

  const options = useBlockRead((config) => tradeOptionsApi('', config));
  const ofCustomer = useBlockRead(async (config) =>
    customerId.value ? tradeOptionsApi(customerId.value, config) : undefined,
  );
  const customers = computed(() =>
    (options.data.value?.customers ?? [])
      .filter(({ canCreate }) => !creating || canCreate)
      .map(({ id, name }) => ({ label: name, value: id })),
  );

  return {
    customers,
    load,
    /** Has what hangs on the customer read whenever it is another one. */
    followCustomer: () =>
      watch(
        customerId,
        () => {
          ofCustomer.clear();
          void ofCustomer.reload();
        },
        { immediate: true },
      ),
    ofCustomer: ofCustomer.data,
    options,
    reservationId: () => reservation?.reservationId,
  };

  /** Answers whether it has filled in the number: a typed one stays. */
  async function load(): Promise<boolean> {
    await Promise.all([options.reload(), creating && reserve()]);
    if (!creating || !options.data.value) return false;
    if (!customers.value.some(({ value }) => value === customerId.value)) {
      customerId.value = onlyOne(customers.value)?.value ?? '';
    }
    if (number.value.trim()) return false;
    number.value = reservation?.number ?? ownNumber();
    return true;
  }

  /** One number is enough, however often the rest is read. */
  async function reserve() {
    if (reservation) return;
    const answer = await reserveTradeNumberApi(kind).catch(() => undefined);
    if (answer?.enabled && answer.number) reservation = answer;
  }
}
