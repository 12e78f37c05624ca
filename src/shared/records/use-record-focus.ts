import { computed } from 'vue';
import { useRoute, useRouter } from 'vue-router';

/** The record that a link to the page points at; lists narrow to it until the focus is cleared. */
export function useRecordFocus() {
  const route = useRoute();
  const router = useRouter();
  const focusId = computed(() =>
    typeof route.query.entityId === 'string' ? route.query.entityId : '',
  );
  return { clearFocus, focusId, matchesFocus };

  function matchesFocus(id: string): boolean {
    return !focusId.value || focusId.value === id;
  }

  function clearFocus() {
    const query = { ...route.query };
    delete query.entityId;
    delete query.paymentPlanId;
    return router.replace({ path: route.path, query });
  }
}
