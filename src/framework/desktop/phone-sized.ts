import { shallowRef } from 'vue';

/** Whether the window is too narrow for the sidebar to stand beside the page. */
export const phoneSized = shallowRef(false);

if (typeof window !== 'undefined') {
  const query = window.matchMedia('(max-width: 767px)');
  phoneSized.value = query.matches;
  query.addEventListener('change', (event) => {
    phoneSized.value = event.matches;
  });
}
