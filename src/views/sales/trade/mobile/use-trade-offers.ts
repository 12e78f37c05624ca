import { onScopeDispose, shallowRef } from 'vue';

import { tradeOptionsApi, type TradeOptions } from '@/api/sales/trade-records';
import { onReturn } from '@/framework/kept-page';
import { createTurns } from '@/shared/late-answers';

export type TradeOffers = ReturnType<typeof useTradeOffers>;

/** With whom and on what the user may trade: read often, as the first customer may have come since. */
export function useTradeOffers() {
  const offered = shallowRef<TradeOptions>();
  const turns = createTurns();
  onScopeDispose(turns.end);
  onReturn(read);

  return {
    customerName: (customerId: string) =>
      offered.value?.customers.find(({ id }) => id === customerId)?.name ?? '',
    offered,
    read,
  };

  async function read(): Promise<void> {
    const isCurrent = turns.begin();
    // Without an answer the page offers what it offered before.
    const answer = await tradeOptionsApi('').catch(() => undefined);
    if (answer && isCurrent()) offered.value = answer;
  }
}
