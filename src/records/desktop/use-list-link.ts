import { nextTick, watch } from 'vue';
import { useRoute, useRouter } from 'vue-router';

import { navigateForAgent } from '../page-bridge';
import { stripSalesRouteQuery } from '../sales/route-context';

/**
 * What a link asks of a list stands in the address for as long as the list shows it. `leave` takes
 * it out for a query of the user's own, so that the same link works again.
 */
export function useListLink(options: { follow: () => unknown; keys: readonly string[] }) {
  const route = useRoute();
  const router = useRouter();
  const { path } = route;
  let leaving = false;

  watch(
    options.keys.map((key) => () => route.query[key]),
    () => {
      if (!leaving && route.path === path) options.follow();
    },
  );

  return { leave };

  /** With `met`, only the one request that has been met goes. */
  async function leave(met?: string): Promise<void> {
    const ended = met ? [met] : options.keys;
    const left = Object.entries(met ? route.query : stripSalesRouteQuery(route.query));
    const query = Object.fromEntries(left.filter(([key]) => !ended.includes(key)));
    if (Object.keys(query).length === Object.keys(route.query).length) return;
    leaving = true;
    try {
      // No change of place by the user, and none that would end a plan of the assistant.
      await navigateForAgent(() => router.replace({ hash: route.hash, query }));
      await nextTick();
    } finally {
      leaving = false;
    }
  }
}
