import { onDeactivated, onScopeDispose, watch } from 'vue';

import { ask } from './confirm';
import type { Question } from './confirm';

/**
 * Questions about what is in view: they are gone, and answered with no, as soon as that changes or
 * the component ends.
 */
export function useScopedConfirmation(scope: () => unknown = () => undefined) {
  let inView = new AbortController();
  watch(scope, withdraw, { flush: 'sync' });
  onDeactivated(withdraw);
  onScopeDispose(withdraw);

  return {
    confirm: (content: string, look: Partial<Question> = {}): Promise<boolean> =>
      ask('确认操作', content, { ...look, signal: inView.signal }),
  };

  function withdraw() {
    inView.abort();
    inView = new AbortController();
  }
}
