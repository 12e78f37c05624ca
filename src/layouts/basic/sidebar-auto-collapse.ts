import { onScopeDispose, watch } from 'vue';
import { isNavigationFailure, NavigationFailureType, useRouter } from 'vue-router';

import { phoneSized } from '@/framework/desktop/phone-sized';
import { preferences } from '@/framework/preferences';

/** On a small screen the sidebar lies over the page, so it goes once a page was chosen. */
export function useMobileSidebarAutoCollapse(): void {
  const { sidebar } = preferences;
  /** How it stood beside the page, for when there is room again. */
  let besidePage = sidebar.collapsed;

  watch(
    phoneSized,
    (narrow) => {
      if (narrow) besidePage = sidebar.collapsed;
      sidebar.collapsed = narrow || besidePage;
    },
    { immediate: true },
  );
  const stop = useRouter().afterEach((_to, _from, failure) => {
    const arrived = !failure || isNavigationFailure(failure, NavigationFailureType.duplicated);
    if (arrived && phoneSized.value) sidebar.collapsed = true;
  });
  onScopeDispose(stop);
}
