import { onMounted, onScopeDispose, onUpdated } from 'vue';
import type { Ref } from 'vue';

const SMALLEST_PX = 11;

/** Makes the text of an element smaller until it fits in one line, and lets it wrap only then. */
export function useFittingText(element: Readonly<Ref<HTMLElement | null>>): void {
  const observer = new ResizeObserver(fit);
  onMounted(() => element.value && observer.observe(element.value));
  onUpdated(fit);
  onScopeDispose(() => observer.disconnect());

  function fit() {
    const text = element.value;
    if (!text) return;
    text.style.fontSize = '';
    text.style.whiteSpace = 'nowrap';
    if (text.scrollWidth <= text.clientWidth) return;
    const full = Number.parseFloat(getComputedStyle(text).fontSize);
    const size = Math.floor((full * text.clientWidth) / text.scrollWidth);
    text.style.fontSize = `${Math.max(SMALLEST_PX, size)}px`;
    if (size < SMALLEST_PX) text.style.whiteSpace = 'normal';
  }
}
