import { readonly, ref } from 'vue';
import type { Ref } from 'vue';

let narrow: Ref<boolean> | undefined;

/** Whether the window is so narrow that record pages take their one-column form. */
export function useNarrowWidth(): Readonly<Ref<boolean>> {
  if (!narrow) {
    const query = window.matchMedia('(max-width: 767px)');
    const state = ref(query.matches);
    query.addEventListener('change', () => (state.value = query.matches));
    narrow = state;
  }
  return readonly(narrow);
}
