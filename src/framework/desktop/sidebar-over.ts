import { computed, useTemplateRef, watch } from 'vue';
import type { ComponentPublicInstance, Ref } from 'vue';

import { phoneSized } from './phone-sized';

/**
 * On a narrow window the sidebar lies over the page: it takes the focus and closes when that goes
 * elsewhere. Reads the template's `sidebar` and the `toggle` that opens it.
 */
export function useSidebarOver(options: { close: () => void; shown: Readonly<Ref<boolean>> }) {
  const sidebar = useTemplateRef<ComponentPublicInstance>('sidebar');
  const toggle = useTemplateRef<ComponentPublicInstance>('toggle');
  const over = computed(() => phoneSized.value && options.shown.value);

  watch(
    over,
    (isOver) => {
      if (isOver) firstLink(elementOf(sidebar))?.focus();
      else if (document.activeElement === document.body) elementOf(toggle)?.focus();
    },
    { flush: 'post' },
  );

  function onFocusOut({ relatedTarget }: FocusEvent) {
    const left = relatedTarget instanceof Node && !elementOf(sidebar)?.contains(relatedTarget);
    if (over.value && left) options.close();
  }

  function onEscape() {
    if (over.value) options.close();
  }

  return { onEscape, onFocusOut, over };
}

function elementOf(component: Readonly<Ref<ComponentPublicInstance | null>>) {
  return component.value?.$el as HTMLElement | undefined;
}

function firstLink(sidebar?: HTMLElement): HTMLElement | null | undefined {
  return sidebar?.querySelector<HTMLElement>('nav [aria-current]') ?? sidebar?.querySelector('a');
}
