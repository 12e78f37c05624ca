import { shallowRef, watch } from 'vue';
import type { Ref, ShallowRef } from 'vue';

import { message } from '@/components/controls';
import { whenIdle } from '@/shared/when-idle';

import { progressDuring } from './progress-bar';

export const PANEL_MISSING_TEXT =
  '页面的这一部分未能载入，请检查网络后重试；仍不成功时请刷新浏览器页面。';

/**
 * A dialog or panel that opens at once, though its script is fetched only then. One that cannot be
 * had closes again, and the next opening asks for it anew.
 */
export function useLatePanel<T>(
  load: () => Promise<{ default: T }>,
  open: Ref<boolean>,
): Readonly<ShallowRef<T | undefined>> {
  const panel = shallowRef<T>();
  watch(
    open,
    async (isOpen) => {
      if (!isOpen || panel.value) return;
      try {
        panel.value = (await progressDuring(load())).default;
      } catch {
        if (!open.value) return;
        message.error(PANEL_MISSING_TEXT);
        open.value = false;
      }
    },
    { immediate: true },
  );
  return panel;
}

/**
 * The same for what is needed when something has gone wrong: the network, or a release whose
 * scripts are gone by then. It is fetched while all goes well.
 */
export function useReadyPanel<T>(
  ...[load, open]: Parameters<typeof useLatePanel<T>>
): ReturnType<typeof useLatePanel<T>> {
  whenIdle(() => void load().catch(() => undefined));
  return useLatePanel(load, open);
}
