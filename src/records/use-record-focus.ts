import { computed } from 'vue';
import { useRoute, useRouter } from 'vue-router';

import { routeRecordId } from '@/api/path-segment';

/** The one record that a link into a list points at, until the user clears the focus. */
export function useRecordFocus() {
  const route = useRoute();
  const router = useRouter();
  const focusId = computed(() => {
    const { entityId } = route.query;
    return (typeof entityId === 'string' && routeRecordId(entityId)) || '';
  });

  function clearFocus() {
    const { entityId, paymentPlanId, ...query } = route.query;
    return router.replace({ hash: route.hash, query });
  }

  return {
    clearFocus,
    focusId,
    matchesFocus: (id: string) => focusId.value === '' || focusId.value === id,
  };
}
