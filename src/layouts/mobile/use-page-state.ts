/*
 * Mirrors the browser's network and visibility state into refs that change only through the
 * listeners here, so callers get them read-only. Each listener reads the state afresh instead of
 * relying on which event came.
 */
import { onScopeDispose, readonly, ref } from 'vue';

/** Whether the browser has a network and somebody sees the page. */
export function usePageState() {
  const online = ref(navigator.onLine);
  const visible = ref(document.visibilityState === 'visible');
  const listeners = new AbortController();
  const { signal } = listeners;

  const readNetwork = () => {
    online.value = navigator.onLine;
  };
  window.addEventListener('online', readNetwork, { signal });
  window.addEventListener('offline', readNetwork, { signal });
  document.addEventListener(
    'visibilitychange',
    () => {
      visible.value = document.visibilityState === 'visible';
    },
    { signal },
  );
  // One abort removes all three listeners.
  onScopeDispose(() => listeners.abort());
  return { online: readonly(online), visible: readonly(visible) };
}
