import { onScopeDispose } from 'vue';

import { useAccessStore } from './stores';

type HoldsInput = () => boolean;

const holders = new Set<HoldsInput>();

/**
 * Has the browser ask before its window is closed or loaded anew with typed input in it. Not without
 * a session: whoever signs out was asked by the page, and somebody else who signs in gets none of it.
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
  if (![...holders].some((holdsInput) => holdsInput())) return;
  const { accessToken, loginExpired } = useAccessStore();
  if (Boolean(accessToken) === loginExpired) return;
  event.preventDefault();
  event.returnValue = '';
}
