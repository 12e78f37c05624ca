import { onMounted, onUnmounted } from 'vue';

import { useAuthStore } from '@/framework/auth/auth-store';
import { useAccessStore, useUserStore } from '@/framework/stores';

/** Reads the signed-in user again whenever the window comes back to the front. */
export function useUserRefresh(): void {
  const access = useAccessStore();
  const auth = useAuthStore();
  const users = useUserStore();
  let reading = false;

  onMounted(() => window.addEventListener('focus', refresh));
  onUnmounted(() => window.removeEventListener('focus', refresh));

  async function refresh() {
    if (reading || !access.accessToken || !users.userInfo) return;
    reading = true;
    try {
      await auth.fetchUserInfo();
    } catch {
      // The user that is shown stays.
    } finally {
      reading = false;
    }
  }
}
