/*
 * Gives a sales page its checks of rights, its navigation and the upkeep of its query. Opening
 * goes through the mobile navigator where there is one, else through the router. Rights are looked
 * up at the time of each call, so a changed grant counts at once.
 */
import { useRoute, useRouter } from 'vue-router';
import type { RouteLocationRaw } from 'vue-router';

import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { allowedDestination } from '@/framework/access/palisk-routes';
import { canWriteSalesRoute } from '@/framework/access/sales-menu-policy';
import { useAccessStore } from '@/framework/stores';
import { useMobileNavigator } from '@/shell/mobile-shell';

export type PageTools = ReturnType<typeof usePageTools>;

/** Rights, ways out and the route query of a sales page, on both faces. */
export function usePageTools(pagePath: string) {
  const route = useRoute();
  const router = useRouter();
  const access = useAccessStore();
  const navigator = useMobileNavigator();

  // Keys waiting to be dropped, shared by all calls of `dropQuery` in the same moment.
  const done = new Set<string>();

  const granted = (path: string) => allowedDestination(path, access.accessRoutes);
  // Asks the router for the address of now, since the user may have moved on while something was
  // awaited.
  const onThisPage = () => router.currentRoute.value.path === pagePath;

  async function open(location: RouteLocationRaw): Promise<void> {
    await (navigator ? navigator.open(location) : router.push(location));
  }

  async function openRecord(path: string, id: null | string | undefined): Promise<void> {
    if (id && granted(path)) await open({ path, query: { entityId: id } });
  }

  /** Takes keys that have done their work out of the address, those of one moment in one step. */
  async function dropQuery(keys: readonly string[]): Promise<void> {
    keys.forEach((key) => done.add(key));
    // Lets other calls of this moment add their keys first. If one drops `entityId` and another
    // `focusId`, the first to go on removes both and empties the set; the second then finds
    // nothing to remove. Two separate replacements could undo each other.
    await Promise.resolve();
    const { query } = router.currentRoute.value;
    const rest = Object.entries(query).filter(([key]) => !done.has(key));
    done.clear();
    if (!onThisPage() || rest.length === Object.keys(query).length) return;
    // Replaced, not pushed, so that going back does not bring the used keys up again.
    await router
      .replace({ path: pagePath, query: Object.fromEntries(rest) })
      .catch(() => undefined);
  }

  return {
    button: (path: string, code: string) => hasMenuPermission(navigationSnapshot.value, path, code),
    dropQuery,
    granted,
    maintain: canWriteSalesRoute,
    onThisPage,
    open,
    openRecord,
    route,
    router,
    // A key that stands twice in a query arrives as an array and counts as empty here, like a
    // missing one.
    single: (value: unknown) => (typeof value === 'string' ? value : ''),
  };
}
