import { onUnmounted } from 'vue';

import { isSamePaliskSessionToken } from '@/framework/session/palisk-session';
import { onSignedInAgain } from '@/framework/session/signed-in-again';
import { useAccessStore } from '@/framework/stores';

/** Whether the component is still there and the session is the one it was made for. */
export function useSessionGuard() {
  const access = useAccessStore();
  let token = access.accessToken;
  let mounted = true;
  // The same user goes on.
  onSignedInAgain(() => {
    token = access.accessToken;
  });
  onUnmounted(() => {
    mounted = false;
  });
  return {
    isCurrent: () => mounted && isSamePaliskSessionToken(token),
    isMounted: () => mounted,
  };
}
