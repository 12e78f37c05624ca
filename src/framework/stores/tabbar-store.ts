import { defineStore } from 'pinia';
import { ref, shallowRef, watch } from 'vue';
import type { RouteMeta } from 'vue-router';

const storageKey = 'corvane-crm.tabs';

interface StoredTabs {
  owner: string;
  tabs: PageTab[];
}

/** One open page of the desktop tab strip. */
export interface PageTab {
  affix: boolean;
  fullPath: string;
  icon?: string;
  /** Whether the page lives on while another tab is shown. */
  kept: boolean;
  key: string;
  name: string;
  path: string;
  title: string;
}

interface PageLocation {
  fullPath: string;
  meta: RouteMeta;
  name?: null | string | symbol;
  path: string;
}

/** The open pages of this browser tab; they outlive a reload and end with the session. */
export const useTabbarStore = defineStore('core-tabbar', () => {
  const stored = readTabs();
  const tabs = shallowRef(stored.tabs);
  let { owner } = stored;
  /** Rises when the current page is to be built anew ("刷新当前页"). */
  const reloadCount = ref(0);

  watch(tabs, store);

  /** Opens the tab of a page, or moves the open one to the page's present address. */
  function open(route: PageLocation) {
    if (route.meta.hideInTab || !route.name) return;
    const tab: PageTab = {
      affix: route.meta.affixTab === true,
      fullPath: route.fullPath,
      icon: route.meta.icon,
      kept: route.meta.keepAlive === true,
      key: route.path,
      name: String(route.name),
      path: route.path,
      title: route.meta.title ?? String(route.name),
    };
    const known = tabs.value.some((entry) => entry.key === tab.key);
    const next = known
      ? tabs.value.map((entry) => (entry.key === tab.key ? tab : entry))
      : [...tabs.value, tab];
    tabs.value = [...next.filter((entry) => entry.affix), ...next.filter((entry) => !entry.affix)];
  }

  /** Tabs may outlive a session that expired, but are none of the next user's. */
  function belongTo(userId: string) {
    if (owner && owner !== userId) tabs.value = [];
    owner = userId;
    store();
  }

  function store() {
    try {
      sessionStorage.setItem(storageKey, JSON.stringify({ owner, tabs: tabs.value }));
    } catch {
      // Without storage the tabs end with the page.
    }
  }

  /** Closes several tabs in one step. */
  function closeMany(keys: readonly string[]) {
    tabs.value = tabs.value.filter((tab) => !keys.includes(tab.key));
  }

  function reload() {
    reloadCount.value += 1;
  }

  function $reset() {
    tabs.value = [];
    owner = '';
    reloadCount.value = 0;
  }

  return { $reset, belongTo, closeMany, open, reload, reloadCount, tabs };
});

function readTabs(): StoredTabs {
  try {
    const stored = JSON.parse(sessionStorage.getItem(storageKey) ?? '{}') as Partial<StoredTabs>;
    if (Array.isArray(stored.tabs)) return { owner: stored.owner ?? '', tabs: stored.tabs };
  } catch {
    // Falls through: what cannot be read is of no use.
  }
  return { owner: '', tabs: [] };
}
