import { nextTick, watch } from 'vue';
import { useRoute, useRouter } from 'vue-router';

import { stripSalesRouteQuery } from './route-context';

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

  async function leave(): Promise<void> {
    const query = stripSalesRouteQuery(route.query);
    if (Object.keys(query).length === Object.keys(route.query).length) return;
    leaving = true;
    try {
      await router.replace({ hash: route.hash, query });
      await nextTick();
    } finally {
      leaving = false;
    }
  }
}
