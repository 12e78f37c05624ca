import { defineStore } from 'pinia';
import { computed, ref, shallowRef } from 'vue';

import type { AccessMenu, CrmRoute } from '../types';
import { useScreenLockStore } from './screen-lock-store';

/** Tokens and what the navigation grant opened. Never persisted: the session record is the only copy. */
export const useAccessStore = defineStore('core-access', () => {
  const accessToken = ref<null | string>(null);
  const refreshToken = ref<null | string>(null);
  const accessCodes = shallowRef<string[]>([]);
  const accessMenus = shallowRef<AccessMenu[]>([]);
  const accessRoutes = shallowRef<CrmRoute[]>([]);
  /** Raised once menus and routes of the signed-in user are built. */
  const isAccessChecked = ref(false);
  /** Raised to show the login-expired dialog over the current page. */
  const loginExpired = ref(false);
  /** Another tab signed out: nothing of the page may be seen below that dialog. */
  const signedOutElsewhere = ref(false);
  /** Whether the lock screen covers the application. */
  const isLockScreen = computed(() => useScreenLockStore().locked);

  function $reset() {
    accessToken.value = null;
    refreshToken.value = null;
    accessCodes.value = [];
    accessMenus.value = [];
    accessRoutes.value = [];
    isAccessChecked.value = false;
    loginExpired.value = false;
    signedOutElsewhere.value = false;
  }

  return {
    $reset,
    accessCodes,
    accessMenus,
    accessRoutes,
    accessToken,
    isAccessChecked,
    isLockScreen,
    loginExpired,
    refreshToken,
    signedOutElsewhere,
  };
});
