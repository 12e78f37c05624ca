/*
 * Keeps the source records of the current lead, emptied and read again at once and on each change
 * of its id, with busy and failure taken from the shared step.
 */
import { shallowRef, watch } from 'vue';

import { describeMarketingFailure } from '@/api/sales/marketing-rules';
import { useStep } from '@/records/use-step';

/** The records that a lead came from, read anew for each lead. */
export function useLeadSources<T>(options: {
  leadId: () => string;
  read: (leadId: string) => Promise<readonly T[]>;
}) {
  const sources = shallowRef<readonly T[]>([]);
  const { busy, failure, start } = useStep({ describe: describeMarketingFailure });

  watch(options.leadId, load, { immediate: true });

  return { failure, loading: busy, sources };

  function load() {
    sources.value = [];
    return start(async (isCurrent) => {
      const answer = await options.read(options.leadId());
      // An answer whose step is no longer current is dropped, so it cannot replace the list of a
      // newer lead.
      if (isCurrent()) sources.value = answer;
    });
  }
}
