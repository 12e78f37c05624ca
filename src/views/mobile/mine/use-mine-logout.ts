import { ref } from 'vue';
import { useRouter } from 'vue-router';

import { LOGIN_ROUTE_PATH } from '@/api/request';
import { message } from '@/components/controls';
import { useAccessStore } from '@/framework/stores';

/** Signs out by the container where there is one; the dialog that asked stays open meanwhile. */
export function useMineLogout() {
  const access = useAccessStore();
  const router = useRouter();
  const open = ref(false);

  async function signOut() {
    try {
      const { runNativeLogout } = await import('@/shell/container');
      await runNativeLogout();
    } catch {
      // Whether the session is over shows in the store.
    }
    if (access.accessToken) {
      void message.warning('未能退出登录，请稍后重试');
      open.value = false;
      return;
    }
    await router.replace(LOGIN_ROUTE_PATH);
  }

  return { open, signOut };
}
