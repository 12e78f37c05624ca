import { onUnmounted } from 'vue';

import { isSamePaliskSessionToken } from '@/framework/session/palisk-session';
import { useAccessStore } from '@/framework/stores';

/** Whether the component is still there and the session is the one it was made for. */
export function useSessionGuard() {
  const token = useAccessStore().accessToken;
  let mounted = true;
  onUnmounted(() => {
    mounted = false;
  });
  return {
    isCurrent: () => mounted && isSamePaliskSessionToken(token),
    isMounted: () => mounted,
  };
}
