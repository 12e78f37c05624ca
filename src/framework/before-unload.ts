import { hasInjectionContext, inject, onScopeDispose } from 'vue';
import { routeLocationKey } from 'vue-router';

import { useAccessStore } from './stores';

type HoldsInput = () => boolean;

/** Each with the path of its page */
const holders = new Map<HoldsInput, string | undefined>();

/** Whether anything typed is not saved yet: whatever would have the browser ask, on both faces. */
export const holdsInput = (): boolean =>
  !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

/** Whether something typed on the page at this path is not saved yet. */
export const holdsInputAt = (path: string): boolean =>
  [...holders].some(([holdsInput, at]) => at === path && holdsInput());

/**
 * Has the browser ask before its window is closed or loaded anew with typed input in it. Not without
 * a session: whoever signs out was asked by the page, and somebody else who signs in gets none of it.
 */
export function askBeforeUnload(holdsInput: HoldsInput): void {
  if (holders.size === 0) window.addEventListener('beforeunload', ask);
  const route = hasInjectionContext() ? inject(routeLocationKey, undefined) : undefined;
  holders.set(holdsInput, route?.path);
  onScopeDispose(() => {
    holders.delete(holdsInput);
    if (holders.size === 0) window.removeEventListener('beforeunload', ask);
  });
}

/** The user is signed in, or has to sign in again over the page, which keeps what was typed. */
export function isPageOfUser(): boolean {
  const { accessToken, loginExpired } = useAccessStore();
  return Boolean(accessToken) !== loginExpired;
}

function ask(event: BeforeUnloadEvent): void {
  if (!isPageOfUser() || ![...holders.keys()].some((holdsInput) => holdsInput())) return;
  event.preventDefault();
  event.returnValue = '';
}
