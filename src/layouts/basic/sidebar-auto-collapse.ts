import { onScopeDispose, watch } from 'vue';
import { isNavigationFailure, NavigationFailureType, useRouter } from 'vue-router';

import { cramped, phoneSized } from '@/framework/desktop/phone-sized';
import { preferences } from '@/framework/preferences';

/**
 * In a narrow window the sidebar starts folded, unless the user wants it otherwise. On a small
 * screen it lies over the page, so it goes once a page was chosen.
 */
export function useMobileSidebarAutoCollapse(): void {
  const { sidebar } = preferences;

  watch(
    () => phoneSized.value || (sidebar.chosen ? sidebar.chosen === 'folded' : cramped.value),
    (folded) => (sidebar.collapsed = folded),
    { immediate: true },
  );
  const stop = useRouter().afterEach((_to, _from, failure) => {
    const arrived = !failure || isNavigationFailure(failure, NavigationFailureType.duplicated);
    if (arrived && phoneSized.value) sidebar.collapsed = true;
  });
  onScopeDispose(stop);
}
