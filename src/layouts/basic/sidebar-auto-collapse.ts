import { onScopeDispose } from 'vue';
import { isNavigationFailure, NavigationFailureType, useRouter } from 'vue-router';

import { phoneSized } from '@/framework/desktop/phone-sized';
import { preferences } from '@/framework/preferences';

/** On a small screen the sidebar lies over the page, so it goes once a page was chosen. */
export function useMobileSidebarAutoCollapse(): void {
  const stop = useRouter().afterEach((_to, _from, failure) => {
    const arrived = !failure || isNavigationFailure(failure, NavigationFailureType.duplicated);
    if (arrived && phoneSized.value) preferences.sidebar.collapsed = true;
  });
  onScopeDispose(stop);
}
