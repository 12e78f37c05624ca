import type { Router } from 'vue-router';

import { finishProgress, startProgress } from '@/framework/progress-bar';

/** A thin bar on the first visit of each address in this page load. */
export function installRouteProgress(router: Router): void {
  const visited = new Set<string>();

  router.beforeEach((to) => {
    to.meta.loaded = visited.has(to.path);
    if (!to.meta.loaded) startProgress();
  });
  router.afterEach((to) => {
    visited.add(to.path);
    finishProgress();
  });
  router.onError(finishProgress);
}
