import { inject } from 'vue';
import { onBeforeRouteUpdate, routerKey } from 'vue-router';

/** Back from a record that a link opened on this very page leads to the list, and so closes it. */
export function onBackFromLink(keys: readonly string[], close: () => void): void {
  const router = inject(routerKey, undefined);

  onBeforeRouteUpdate((to, from) => {
    const isLeft = keys.some((key) => from.query[key] && !to.query[key]);
    // Only then does the browser stand there already.
    if (!isLeft || router?.options.history.location !== to.fullPath) return;
    const stop = router.afterEach((_to, _from, failure) => {
      stop();
      if (!failure) close();
    });
  });
}
