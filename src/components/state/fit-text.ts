import { onScopeDispose, onUpdated, watch } from 'vue';
import type { Ref } from 'vue';

/** Makes the text of an element smaller until it fits in its one line, however long it is. */
export function useFittingText(element: Readonly<Ref<HTMLElement | null>>): void {
  const observer = new ResizeObserver(fit);
  watch(
    element,
    (text, before) => {
      if (before) observer.unobserve(before);
      if (text) observer.observe(text);
    },
    { flush: 'post', immediate: true },
  );
  onUpdated(fit);
  onScopeDispose(() => observer.disconnect());

  function fit() {
    const text = element.value;
    if (!text) return;
    text.style.fontSize = '';
    if (text.scrollWidth <= text.clientWidth) return;
    const full = Number.parseFloat(getComputedStyle(text).fontSize);
    text.style.fontSize = `${Math.floor((full * text.clientWidth) / text.scrollWidth)}px`;
  }
}
