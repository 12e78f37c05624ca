import { computed } from 'vue';
import { useRoute, useRouter } from 'vue-router';

import { plainRecordId } from '@/api/path-segment';

/**
 * The one record that a link into a list points at, until the user clears the focus. Some lists
 * can be narrowed by further keys of the address.
 */
export function useRecordFocus(keys: readonly string[] = ['entityId']) {
  const route = useRoute();
  const router = useRouter();
  const focusId = computed(() => idUnder('entityId'));
  const focused = computed(() => keys.some(idUnder));

  function idUnder(key: string): string {
    const value = route.query[key];
    return (typeof value === 'string' && plainRecordId(value)) || '';
  }

  function clearFocus() {
    const done = [...keys, 'paymentPlanId'];
    const kept = Object.entries(route.query).filter(([key]) => !done.includes(key));
    return router.replace({ hash: route.hash, query: Object.fromEntries(kept) });
  }

  return {
    clearFocus,
    focused,
    focusId,
    matchesFocus: (id: string) => focusId.value === '' || focusId.value === id,
  };
}
