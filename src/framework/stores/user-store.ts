import { defineStore } from 'pinia';
import { ref } from 'vue';

import type { CrmUserInfo } from '../types';

export const useUserStore = defineStore('core-user', () => {
  /** One reactive record: a written field reaches every view that shows it. */
  const userInfo = ref<CrmUserInfo | null>(null);

  function $reset() {
    userInfo.value = null;
  }

  return { $reset, userInfo };
});
