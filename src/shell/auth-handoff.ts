/** How a sign-in in the system browser ended without one. */
export type AuthHandoffOutcome = 'cancelled' | 'failed';

export const NATIVE_AUTH_HANDOFF_EVENT = 'corvane-native:auth-handoff';

/** Calls back when the container reports such an end; answers the function that stops listening. */
export function onNativeAuthHandoff(
  callback: (outcome: AuthHandoffOutcome) => void,
  target: EventTarget = window,
): () => void {
  const listener = (event: Event) => {
    const detail = event instanceof CustomEvent ? (event.detail as { outcome?: unknown }) : null;
    const outcome = detail?.outcome;
    if (outcome === 'cancelled' || outcome === 'failed') callback(outcome);
  };
  target.addEventListener(NATIVE_AUTH_HANDOFF_EVENT, listener);
  return () => target.removeEventListener(NATIVE_AUTH_HANDOFF_EVENT, listener);
}
