import { ref, shallowRef, watch } from 'vue';

import type { ReleaseInfo } from '@/api/release';
import { createTurns } from '@/shared/late-answers';

/**
 * The release record of one opening: every change of the source forgets it, a source that is not
 * empty reads it anew.
 */
export function useReleaseInfo(source: () => boolean | string, loader: () => Promise<ReleaseInfo>) {
  const release = shallowRef<ReleaseInfo>();
  const loading = ref(false);
  const error = ref('');
  const turns = createTurns();

  watch(source, load, { immediate: true });

  async function load(value: boolean | string) {
    const isCurrent = turns.begin();
    release.value = undefined;
    error.value = '';
    loading.value = Boolean(value);
    if (!value) return;
    try {
      const answer = await loader();
      if (isCurrent()) release.value = answer;
    } catch {
      if (isCurrent()) error.value = '版本信息暂不可用，请稍后重新打开。';
    } finally {
      if (isCurrent()) loading.value = false;
    }
  }

  return { error, loading, release };
}
