import { nextTick, onActivated, onDeactivated, onScopeDispose, watch } from 'vue';

import type { ListReload } from '@/components/mobile/list/query';
import { onNewDay } from '@/framework/new-day';

/** Refreshes a page once each time the user comes back to it, and when a new day begins in view. */
export function useFocusRefresh(
  refresh: () => unknown,
  options: { enabled?: () => boolean } = {},
): { markRefreshed: () => void } {
  const enabled = options.enabled ?? (() => true);
  let away = false;
  let shown = true;

  function leave() {
    away = true;
  }

  function comeBack() {
    if (!away || !shown || document.visibilityState !== 'visible' || !enabled()) return;
    if (navigator.onLine === false) return;
    away = false;
    void refresh();
  }

  function followVisibility() {
    if (document.visibilityState === 'visible') comeBack();
    else leave();
  }

  // Not once it is mounted: the list in the page hears of it later, and finds itself being read.
  window.addEventListener('blur', leave);
  window.addEventListener('focus', comeBack);
  // A device that wakes has no network yet.
  window.addEventListener('online', comeBack);
  document.addEventListener('visibilitychange', followVisibility);
  onScopeDispose(() => {
    window.removeEventListener('blur', leave);
    window.removeEventListener('focus', comeBack);
    window.removeEventListener('online', comeBack);
    document.removeEventListener('visibilitychange', followVisibility);
  });
  onDeactivated(() => {
    shown = false;
    leave();
  });
  onActivated(() => {
    shown = true;
    comeBack();
  });
  onNewDay(() => {
    leave();
    comeBack();
  });
  // A return behind an open record counts when the record closes.
  watch(enabled, (now) => now && comeBack());

  return {
    markRefreshed() {
      away = false;
    },
  };
}

/** Reloads and puts the page body back where it was: a list scrolls to its top after a reload. */
export async function refreshKeepingScroll(
  element: Element | null | undefined,
  reload: (how: ListReload) => Promise<unknown>,
): Promise<void> {
  // A page that comes back is put in its place first.
  await nextTick();
  const body = element?.closest('.crm-m-body');
  const position = body?.scrollTop ?? 0;
  await reload({ keepsPlace: true });
  await nextTick();
  if (body && body.scrollTop !== position) body.scrollTop = position;
}
