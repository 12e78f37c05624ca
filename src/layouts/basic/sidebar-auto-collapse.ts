import { onScopeDispose } from 'vue';
import { isNavigationFailure, NavigationFailureType, useRouter } from 'vue-router';

import { phoneSized } from '@/framework/desktop/phone-sized';
import { preferences } from '@/framework/preferences';

/** On a small screen the sidebar lies over the page, so it goes once a page was chosen. */
export function useMobileSidebarAutoCollapse(): void {
  // The navigation that led here was over before anybody could listen.
  collapse();
  const stop = useRouter().afterEach((_to, _from, failure) => {
    if (!failure || isNavigationFailure(failure, NavigationFailureType.duplicated)) collapse();
  });
  onScopeDispose(stop);
}

function collapse(): void {
  if (phoneSized.value) preferences.sidebar.collapsed = true;
}
