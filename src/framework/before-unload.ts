import { onScopeDispose } from 'vue';

import { hydratePeerPaliskSession } from './session/palisk-session';

type HoldsInput = () => boolean;

const holders = new Set<HoldsInput>();

/**
 * Has the browser ask before its window is closed or loaded anew with typed input in it. Whoever
 * signs out was asked by the page.
 */
export function askBeforeUnload(holdsInput: HoldsInput): void {
  if (holders.size === 0) window.addEventListener('beforeunload', ask);
  holders.add(holdsInput);
  onScopeDispose(() => {
    holders.delete(holdsInput);
    if (holders.size === 0) window.removeEventListener('beforeunload', ask);
  });
}

function ask(event: BeforeUnloadEvent): void {
  if (!hydratePeerPaliskSession() || ![...holders].some((holdsInput) => holdsInput())) return;
  event.preventDefault();
  event.returnValue = '';
}
