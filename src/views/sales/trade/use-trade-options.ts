/*
 * Loads the choices that the forms of a kind offer, together with the rights that decide whether
 * one can be created. `load` replaces them as a whole: by the answer, or by `nothing` when reading
 * fails, so that old choices don't outlive a failure. `loaded` tells an answer that happens to be
 * empty from none at all.
 */
import { ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { describeRecordReadFailure } from '@/api/failures/record-failure';
import { tradeOptionsApi } from '@/api/sales/trade-records';
import type { BusinessRecordKind, TradeOptions } from '@/api/sales/trade-records';
import { useStep } from '@/records/use-step';

import { canCreateTrade } from './create-rights';

export type TradeOptionsState = ReturnType<typeof useTradeOptions>;

const nothing: TradeOptions = { canManageProducts: false, contracts: [], customers: [] };

/** Whom and what the user may trade with: the choices of the forms, and whether anything can be created. */
export function useTradeOptions(kind: BusinessRecordKind, failure: Ref<string>) {
  const options = shallowRef(nothing);
  const loaded = ref(false);
  const reading = useStep({ describe: describeRecordReadFailure, failure });

  return {
    canCreate: () => canCreateTrade(kind, options.value),
    contractOf,
    load,
    loaded,
    loading: reading.busy,
    options,
  };

  function load(): Promise<boolean> {
    return reading.start(
      async (isCurrent) => {
        const read = await tradeOptionsApi();
        // A read that has been overtaken leaves choices and `loaded` to the newer one.
        if (!isCurrent()) return;
        options.value = read;
        loaded.value = true;
      },
      (error) => {
        options.value = nothing;
        loaded.value = false;
        failure.value = describeRecordReadFailure(error);
      },
    );
  }

  function contractOf(id: string | undefined) {
    // Gives undefined for contracts outside the options, so callers need another source for those.
    return options.value.contracts.find((contract) => contract.id === id);
  }
}
