import { createPinia, getActivePinia, setActivePinia } from 'pinia';
import type { Pinia, Store } from 'pinia';
import type { App } from 'vue';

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

/** Puts every store that was used in this page load back to its start. */
export function resetAllStores(): void {
  const pinia = getActivePinia() as (Pinia & { _s: Map<string, Store> }) | undefined;
  pinia?._s.forEach((store) => {
    store.$reset();
  });
}
