import { computed, watch } from 'vue';
import { useRoute, useRouter } from 'vue-router';

import { pagesOf } from '../access/palisk-routes';
import { mayCloseTab } from '../kept-page';
import { useAccessStore, useTabbarStore } from '../stores';
import type { PageTab } from '../stores';

/** The tab strip's state: pinned pages first, the current page always among them. */
export function usePageTabs() {
  const route = useRoute();
  const router = useRouter();
  const access = useAccessStore();
  const tabbar = useTabbarStore();

  const activeKey = computed(() => route.path);

  watch(() => access.accessRoutes, openPinned, { immediate: true });
  watch(
    // A page may take the place of an explanation at the same address.
    () => [route.fullPath, route.name],
    () => tabbar.open(route),
    { immediate: true },
  );

  function openPinned() {
    for (const page of pagesOf(access.accessRoutes)) {
      if (page.meta?.affixTab && !tabbar.tabs.some((tab) => tab.path === page.path)) {
        // By its name: an address is looked for among all pages.
        tabbar.open(router.resolve({ name: page.name }));
      }
    }
  }

  /** Closes what may be closed; the current page first makes room for the tab that stays nearest. */
  async function close(wanted: readonly PageTab[]) {
    const closing = wanted.filter((tab) => !tab.affix);
    for (const { path } of closing) if (!(await mayCloseTab(path))) return;
    const keys = closing.map((tab) => tab.key);
    if (keys.includes(activeKey.value)) {
      const next = neighbour(tabbar.tabs, activeKey.value, keys);
      if (!next || (await router.push(next.fullPath))) return;
    }
    tabbar.closeMany(keys);
  }

  return { activeKey, close, tabs: computed(() => tabbar.tabs) };
}

/** The next tab that stays, else the one before. */
function neighbour(
  tabs: readonly PageTab[],
  key: string,
  closing: readonly string[],
): PageTab | undefined {
  const index = tabs.findIndex((tab) => tab.key === key);
  const stays = (tab: PageTab) => !closing.includes(tab.key);
  return tabs.slice(index + 1).find(stays) ?? tabs.slice(0, index).reverse().find(stays);
}
