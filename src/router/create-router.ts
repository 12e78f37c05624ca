import { shallowRef } from 'vue';
import { createRouter, START_LOCATION } from 'vue-router';
import type { Router, RouterHistory, RouterScrollBehavior } from 'vue-router';

import { installChunkLoadRecovery, isChunkLoadFailure } from './chunk-recovery';
import { coreRouteNames, coreRoutes, notFoundRoute } from './core-routes';
import { installAccessGuard } from './guard';
import { installRouteProgress } from './progress';

const publicForms = ['/inbound/submit', '/marketing/submit'];

/** Raised while not even the first navigation of the page load has come to an end. */
export const firstNavigationFailed = shallowRef(false);

const scrollBehavior: RouterScrollBehavior = (to, _from, saved) => {
  if (saved) return saved;
  // The fragment of a public form is its token, no place in the page.
  if (to.hash && !publicForms.includes(to.path)) return { el: to.hash, behavior: 'smooth' };
  return { top: 0, left: 0 };
};

export function createCrmRouter(history: RouterHistory): Router {
  const created = createRouter({
    history,
    routes: [...coreRoutes, notFoundRoute],
    scrollBehavior,
  });
  installRouteProgress(created);
  installAccessGuard(created);
  installChunkLoadRecovery(created);
  watchFirstNavigation(created);
  followEarlyLinks(created);
  return created;
}

function watchFirstNavigation(target: Router): void {
  target.onError((error: unknown, to, from) => {
    const recovering = isChunkLoadFailure(error) && to.name !== 'FallbackOffline';
    if (from === START_LOCATION && !recovering) firstNavigationFailed.value = true;
  });
  target.afterEach((_to, _from, failure) => {
    if (!failure) firstNavigationFailed.value = false;
  });
}

/** Until the first page stands, the router hears of no address that the user goes to meanwhile. */
function followEarlyLinks(target: Router): void {
  let asked = '';
  const stopListening = target.options.history.listen((to) => {
    asked = to;
  });
  const stop = target.afterEach(({ fullPath }, _from, failure) => {
    if (failure) return;
    stop();
    stopListening();
    if (asked && asked !== fullPath) void target.replace(asked);
  });
}

export function removeGrantedRoutes(target: Router): void {
  for (const { name } of target.getRoutes()) {
    const kept = coreRouteNames.has(String(name)) || name === notFoundRoute.name;
    if (name && !kept) target.removeRoute(name);
  }
}
