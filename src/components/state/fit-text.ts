import { onScopeDispose, onUpdated, watch } from 'vue';
import type { Ref } from 'vue';

/** Pixels; what is smaller cannot be read. */
const SMALLEST = 12;

/** Makes the text of an element smaller until it fits in its one line; a very long one takes more. */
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
  // With the next frame: several figures may come before it, and each would be laid out by itself.
  let frame = 0;
  onUpdated(() => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(fit);
  });
  onScopeDispose(() => {
    cancelAnimationFrame(frame);
    observer.disconnect();
  });

  function fit() {
    const text = element.value;
    if (!text) return;
    text.style.fontSize = '';
    text.style.lineHeight = '';
    text.style.whiteSpace = '';
    if (text.scrollWidth <= text.clientWidth) return;
    const full = Number.parseFloat(getComputedStyle(text).fontSize);
    const fitting = Math.floor((full * text.clientWidth) / text.scrollWidth);
    text.style.fontSize = `${Math.max(fitting, SMALLEST)}px`;
    if (fitting >= SMALLEST) return;
    text.style.lineHeight = '1.5';
    text.style.whiteSpace = 'normal';
  }
}
