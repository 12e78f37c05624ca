import { onScopeDispose } from 'vue';
import type { Router } from 'vue-router';

/**
 * A page opened by a link is the first of its window: back would leave the application in place of
 * closing what lies over the page. So the first touch gives it a step of its own.
 */
export function useOwnStep(router: Router): void {
  const { history } = router.options;
  const isFirst = () => history.state.back === null;
  const takeStep = () => isFirst() && history.push(history.location);

  // Browsers pass over steps that nobody's touch has caused.
  document.addEventListener('pointerdown', takeStep, { capture: true });
  // With nothing left over the page, the same press leads on.
  const remove = router.afterEach((to, from, failure) => {
    // What explains a page that is closed meanwhile stands at the same address.
    const repeats = to.name === from.name && to.fullPath === from.fullPath;
    if (!failure && repeats && isFirst()) history.go(-1);
  });
  onScopeDispose(() => {
    document.removeEventListener('pointerdown', takeStep, { capture: true });
    remove();
  });
}
