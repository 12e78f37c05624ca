import { onScopeDispose, ref, shallowRef, watch } from 'vue';

import { describeMarketingFailure } from '@/api/sales/marketing-rules';
import { createTurns } from '@/shared/late-answers';
import { useIdentityKey } from '@/shell/mobile-shell';

/** The records that a lead came from, read anew for each lead and user. */
export function useLeadSources<T>(options: {
  leadId: () => string;
  read: (leadId: string) => Promise<readonly T[]>;
}) {
  const turns = createTurns();
  const sources = shallowRef<readonly T[]>([]);
  const loading = ref(false);
  const failure = ref('');

  watch([options.leadId, useIdentityKey()], load, { immediate: true });
  onScopeDispose(turns.end);

  return { failure, loading, sources };

  async function load(): Promise<void> {
    const isCurrent = turns.begin();
    sources.value = [];
    failure.value = '';
    loading.value = true;
    try {
      const answer = await options.read(options.leadId());
      if (isCurrent()) sources.value = answer;
    } catch (error) {
      if (isCurrent()) failure.value = describeMarketingFailure(error);
    } finally {
      if (isCurrent()) loading.value = false;
    }
  }
}
