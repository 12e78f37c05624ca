import { onScopeDispose } from 'vue';
import type { Router } from 'vue-router';

let inView = new AbortController();

/** Aborted when the page in view is left. */
export const pageInView = (): AbortSignal => inView.signal;

/** What a page still asks when it is left is gone with it, and answered with no. */
export function useQuestionsOfPage(router: Router): void {
  const stop = router.afterEach((to, from, failure) => {
    if (failure || to.path === from.path) return;
    inView.abort();
    inView = new AbortController();
  });
  onScopeDispose(stop);
}
