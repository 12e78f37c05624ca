import { nextTick, onUnmounted, watch } from 'vue';
import type { Ref } from 'vue';

/**
 * Reading starts at the title of what has opened, and again when the title changes. Afterwards the
 * focus returns to where it was.
 */
export function useTitleFocus(
  title: Readonly<Ref<HTMLElement | null>>,
  text: () => string = () => '',
): void {
  const before = document.activeElement;
  watch(
    text,
    async () => {
      await nextTick();
      title.value?.focus({ preventScroll: true });
    },
    { immediate: true },
  );
  onUnmounted(() => {
    if (before instanceof HTMLElement && before !== document.body && before.isConnected) {
      before.focus({ preventScroll: true });
    }
  });
}
