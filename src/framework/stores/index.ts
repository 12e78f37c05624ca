import { createPinia, getActivePinia, setActivePinia } from 'pinia';
import type { Pinia, Store } from 'pinia';
import type { App } from 'vue';

import { useScreenLockStore } from './screen-lock-store';
import { useTabbarStore } from './tabbar-store';

export { useAccessStore } from './access-store';
export { useScreenLockStore } from './screen-lock-store';
export { useTabbarStore } from './tabbar-store';
export type { PageTab } from './tabbar-store';
export { useUserStore } from './user-store';

/** Installs the stores; an application calls it once, before anything asks for a store. */
export function setupStores(app: App): Pinia {
  const pinia = createPinia();
  app.use(pinia);
  setActivePinia(pinia);
  return pinia;
}

/** Puts every store back to its start, and with it what an earlier page load left in the browser. */
export function resetAllStores(): void {
  const pinia = getActivePinia() as (Pinia & { _s: Map<string, Store> }) | undefined;
  if (!pinia) return;
  useScreenLockStore();
  useTabbarStore();
  pinia._s.forEach((store) => {
    store.$reset();
  });
}
