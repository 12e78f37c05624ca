import { onBeforeUnmount, onMounted } from 'vue';
import type { Ref } from 'vue';

/**
 * Where a scroll bar takes room of its own, as on most PCs, it gets that of the panel's padding:
 * lists are as wide there as elsewhere.
 */
export function useScrollbarRoom(panel: Readonly<Ref<HTMLElement | null>>): void {
  const observer = new ResizeObserver(measure);
  onMounted(() => panel.value && observer.observe(panel.value, { box: 'border-box' }));
  onBeforeUnmount(() => observer.disconnect());

  function measure() {
    if (!panel.value) return;
    const { clientLeft, clientWidth, offsetWidth, style } = panel.value;
    const bar = offsetWidth - clientLeft - clientWidth;
    style.paddingRight = bar > 0 ? `max(0px, calc(var(--space-6) - ${bar}px))` : '';
  }
}
