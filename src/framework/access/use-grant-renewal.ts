import { onScopeDispose } from 'vue';

import { sessionNavigation } from '../auth/session-navigation';
import { useAccessStore } from '../stores';

const LONG_AGO = 5 * 60 * 1000;

/** Reads the grant again when the user comes back to the window; each layout calls it once. */
export function useGrantRenewal(): void {
  const access = useAccessStore();
  let readAt = Date.now();

  document.addEventListener('visibilitychange', renew);
  window.addEventListener('focus', renew);
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', renew);
    window.removeEventListener('focus', renew);
  });

  function renew() {
    const signedIn = access.isAccessChecked && access.accessToken && !access.loginExpired;
    // The device's clock may have been set back since.
    const isFresh = Math.abs(Date.now() - readAt) < LONG_AGO;
    if (document.visibilityState === 'hidden' || !signedIn || isFresh) return;
    readAt = Date.now();
    // What was granted so far holds until it can be read; the service checks every call itself.
    void sessionNavigation()
      .renewGrant()
      .catch(() => undefined);
  }
}
