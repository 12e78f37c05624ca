import type { ObjectDirective } from 'vue';

import './fading-edge.css';

const observers = new WeakMap<HTMLElement, ResizeObserver>();

function measure(element: HTMLElement) {
  const { clientWidth, scrollLeft, scrollWidth } = element;
  element.toggleAttribute('data-fades', scrollLeft + clientWidth < scrollWidth - 1);
}

// <div v-fading-edge><table>…</table></div>
/** What scrolls sideways fades at its far edge while there is more: nobody takes 1 for 100. */
export const fadingEdge: ObjectDirective<HTMLElement> = {
  beforeUnmount: (element) => observers.get(element)?.disconnect(),
  mounted(element) {
    const observer = new ResizeObserver(() => measure(element));
    for (const part of [element, ...element.children]) observer.observe(part);
    observers.set(element, observer);
    element.addEventListener('scroll', () => measure(element), { passive: true });
  },
};
