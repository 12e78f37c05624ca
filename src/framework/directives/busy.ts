import type { Directive } from 'vue';

import './busy.css';

const APPEARS_AFTER = 300;

interface BusyElement extends HTMLElement {
  busyTimer?: ReturnType<typeof setTimeout>;
}

/** Marks an element as busy once the wait is long enough to be noticed. */
function busyDirective(className: string): Directive<BusyElement, boolean> {
  const stop = (element: BusyElement) => {
    clearTimeout(element.busyTimer);
    element.classList.remove(className);
    element.removeAttribute('aria-busy');
  };
  const update = (element: BusyElement, busy: boolean) => {
    stop(element);
    if (!busy) return;
    element.setAttribute('aria-busy', 'true');
    element.busyTimer = setTimeout(() => element.classList.add(className), APPEARS_AFTER);
  };
  return {
    mounted: (element, { value }) => update(element, value),
    updated(element, { oldValue, value }) {
      if (value !== oldValue) update(element, value);
    },
    beforeUnmount: stop,
  };
}

/** `v-loading="busy"`: the old content stays, dimmed, and takes no clicks. */
export const loadingDirective = busyDirective('crm-is-loading');
/** `v-spinning="busy"`: the same with a spinner in the middle. */
export const spinningDirective = busyDirective('crm-is-spinning');
