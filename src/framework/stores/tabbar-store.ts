import { defineStore } from 'pinia';
import { ref, shallowRef } from 'vue';
import type { RouteLocationNormalizedLoaded } from 'vue-router';

/** One open page of the desktop tab strip. */
export interface PageTab {
  affix: boolean;
  fullPath: string;
  icon?: string;
  key: string;
  name: string;
  path: string;
  title: string;
}

export const useTabbarStore = defineStore('core-tabbar', () => {
  const tabs = shallowRef<PageTab[]>([]);
  /** Rises when the current page is to be built anew ("刷新当前页"). */
  const reloadCount = ref(0);

  /** Opens the tab of a page, or moves the open one to the page's present address. */
  function open(route: RouteLocationNormalizedLoaded) {
    if (route.meta.hideInTab || !route.name) return;
    const tab: PageTab = {
      affix: route.meta.affixTab === true,
      fullPath: route.fullPath,
      icon: route.meta.icon,
      key: route.path,
      name: String(route.name),
      path: route.path,
      title: route.meta.title ?? String(route.name),
    };
    const known = tabs.value.some((entry) => entry.key === tab.key);
    tabs.value = known
      ? tabs.value.map((entry) => (entry.key === tab.key ? tab : entry))
      : [...tabs.value, tab];
  }

  /** Closes several tabs in one step. */
  function closeMany(keys: readonly string[]) {
    tabs.value = tabs.value.filter((tab) => !keys.includes(tab.key));
  }

  function $reset() {
    tabs.value = [];
    reloadCount.value = 0;
  }

  return { $reset, closeMany, open, reloadCount, tabs };
});
