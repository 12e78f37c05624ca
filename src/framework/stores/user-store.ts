import { defineStore } from 'pinia';
import { shallowRef } from 'vue';

import type { CrmUserInfo } from '../types';

export const useUserStore = defineStore('core-user', () => {
  const userInfo = shallowRef<CrmUserInfo | null>(null);

  function $reset() {
    userInfo.value = null;
  }

  return { $reset, userInfo };
});
