import { onMounted, ref } from 'vue';
import { useRouter } from 'vue-router';

import { LOGIN_ROUTE_PATH } from '@/api/request';
import { message } from '@/components/controls';
import { useAccessStore } from '@/framework/stores';
import { whenIdle } from '@/shared/when-idle';

/** Signs out by the container where there is one; the dialog that asked stays open meanwhile. */
export function useMineLogout() {
  const access = useAccessStore();
  const router = useRouter();
  const open = ref(false);
  onMounted(() => whenIdle(() => void loadWayOut().catch(() => undefined)));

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

/** At hand when the network is gone: nobody has to stay signed in for it. */
function loadWayOut() {
  return Promise.all([
    import('@/shell/container'),
    import('@/shell/session-cleanup'),
    import('@/views/_core/authentication/LoginMobile.vue'),
  ]);
}
