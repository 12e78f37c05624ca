import { onScopeDispose, onUpdated, watch } from 'vue';
import type { Ref } from 'vue';

/** Pixels; what is smaller cannot be read. */
const SMALLEST = 12;

/** Makes the text of an element smaller until it fits in its one line; a very long one takes more. */
export function useFittingText(element: Readonly<Ref<HTMLElement | null>>): void {
  let frame = 0;
  let fittedWidth: number | undefined;
  const observer = new ResizeObserver(() => {
    if (element.value?.clientWidth !== fittedWidth) fitSoon();
  });
  watch(
    element,
    (text, before) => {
      if (before) observer.unobserve(before);
      if (!text) return;
      observer.observe(text);
      fitSoon();
    },
    { flush: 'post', immediate: true },
  );
  onUpdated(fitSoon);
  onScopeDispose(() => {
    cancelAnimationFrame(frame);
    observer.disconnect();
  });

  /** With the next frame: several figures may come before it, and each would be laid out by itself. */
  function fitSoon() {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(fit);
  }

  function fit() {
    const text = element.value;
    if (!text) return;
    text.style.fontSize = '';
    text.style.lineHeight = '';
    text.style.whiteSpace = '';
    fittedWidth = text.clientWidth;
    if (text.scrollWidth <= fittedWidth) return;
    const full = Number.parseFloat(getComputedStyle(text).fontSize);
    const fitting = Math.floor((full * fittedWidth) / text.scrollWidth);
    text.style.fontSize = `${Math.max(fitting, SMALLEST) / zoomOf(text, full)}px`;
    if (fitting >= SMALLEST) return;
    text.style.lineHeight = '1.5';
    text.style.whiteSpace = 'normal';
  }
}

/** A phone set to larger text draws each size that much larger than it was asked for. */
function zoomOf(text: HTMLElement, size: number): number {
  text.style.fontSize = `${size}px`;
  return Number.parseFloat(getComputedStyle(text).fontSize) / size;
}
