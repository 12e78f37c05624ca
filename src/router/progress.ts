import type { Router } from 'vue-router';

import { preferences } from '@/framework/preferences';
import { finishProgress, startProgress } from '@/framework/progress-bar';

/** A thin bar on the first visit of each address in this page load. */
export function installRouteProgress(router: Router): void {
  const visited = new Set<string>();

  router.beforeEach((to) => {
    to.meta.loaded = visited.has(to.path);
    if (!to.meta.loaded && preferences.transition.progress) startProgress();
  });
  router.afterEach((to) => {
    visited.add(to.path);
    if (preferences.transition.progress) finishProgress();
  });
  router.onError(finishProgress);
}
