import { START_LOCATION } from 'vue-router';

import { registerSessionHooks } from '@/api/client/session-hooks';
import { message } from '@/components/controls';
import { useAuthStore } from '@/framework/auth/auth-store';
import { registerSessionNavigation } from '@/framework/auth/session-navigation';
import { isMobileLayout } from '@/shell/layout-decision';

import { resetRoutes, router } from '.';
import { renewGrant } from './renew-grant';

/** Lets the request clients and the auth store, which lie below, end a session on the screen. */
export function connectSession(): void {
  registerSessionNavigation({
    // Until the first navigation ends, the wanted page is known only to the address.
    currentPath: () =>
      router.currentRoute.value === START_LOCATION
        ? router.options.history.location
        : router.currentRoute.value.fullPath,
    renewGrant: () => renewGrant(router),
    replace: (location) => router.replace(location),
    resetRoutes,
  });
  registerSessionHooks({
    logout: () => useAuthStore().logout(true),
    screensTell: isMobileLayout(),
    // Calls that fail side by side with the same words show them once.
    showError: (content) => void message.error({ content, key: content }),
  });
}
