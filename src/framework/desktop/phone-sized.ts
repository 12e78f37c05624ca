import { readonly, shallowRef } from 'vue';
import type { Ref } from 'vue';

/** Whether the window is too narrow for the sidebar to stand beside the page. */
export const phoneSized = narrowerThan(768);

/** Whether the page needs the room of an open sidebar for itself. */
export const cramped = narrowerThan(1200);

function narrowerThan(width: number): Readonly<Ref<boolean>> {
  const narrow = shallowRef(false);
  if (typeof window === 'undefined') return narrow;
  const query = window.matchMedia(`(max-width: ${width - 1}px)`);
  narrow.value = query.matches;
  query.addEventListener('change', (event) => {
    narrow.value = event.matches;
  });
  return readonly(narrow);
}
