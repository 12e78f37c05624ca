/*
 * Tracks whether a session is ending and runs the registered callbacks once a sign-in follows an
 * expiry. `leaving` covers a sign-out under way, the store the rest, and `ending` joins them.
 */
import { computed, ref, watch } from 'vue';

import { message } from '@/components/controls';
import { signOutEverywhere } from '@/framework/auth/sign-out-everywhere';
import { useAccessStore } from '@/framework/stores';

import type { DockConfirm } from './dock-confirm';

/** The end of a sign-in, asked for or not, and its return. */
export function useShellSession(confirm: DockConfirm) {
  const access = useAccessStore();
  const leaving = ref(false);
  const restored = new Set<() => unknown>();
  // Starts from the store, as the sign-in may have expired before the watch began.
  let sawExpiry = access.loginExpired;

  watch([() => access.loginExpired, () => access.accessToken], ([expired, token]) => {
    if (expired) {
      sawExpiry = true;
      return;
    }
    // A token without an expiry before it, such as a plain first sign-in, calls nobody.
    if (!sawExpiry || !token) return;
    sawExpiry = false;
    for (const callback of restored) {
      // The async wrapper turns a throw into a rejection, so one callback can't stop the rest.
      void (async () => callback())().catch(() => undefined);
    }
  });

  async function signOut() {
    leaving.value = true;
    try {
      await signOutEverywhere();
    } catch {
      // Reset only on failure; after a success `leaving` stays set.
      leaving.value = false;
      void message.warning('未能退出登录，请稍后重试');
    }
  }

  async function requestLogout() {
    const side = await confirm.ask({
      content: '将退出CorvaneCRM并清除本机的登录状态；未保存的修改不会保留。',
      icon: 'logout',
      left: { label: '取消', tone: 'default' },
      right: { label: '退出登录', tone: 'primary' },
      safe: 'left',
      title: '退出登录？',
    });
    if (side === 'right') await signOut();
  }

  return {
    ending: computed(() => leaving.value || !access.accessToken || access.loginExpired),
    onSessionRestored: (callback: () => unknown) => {
      restored.add(callback);
      return () => {
        restored.delete(callback);
      };
    },
    requestLogout: () => void requestLogout(),
    signOut: () => void signOut(),
  };
}
