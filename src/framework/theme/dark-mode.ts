import { computed, shallowRef, watch } from 'vue';

import { preferences } from '../preferences';

const systemPrefersDark = shallowRef(false);

if (typeof window !== 'undefined') {
  const query = window.matchMedia('(prefers-color-scheme: dark)');
  systemPrefersDark.value = query.matches;
  query.addEventListener('change', (event) => {
    systemPrefersDark.value = event.matches;
  });
}

/** Whether the page is shown dark: the chosen theme, or the system's when the choice is left to it. */
export const isDark = computed(() =>
  preferences.theme.mode === 'auto' ? systemPrefersDark.value : preferences.theme.mode === 'dark',
);

/** Keeps the class `dark` of the document in step with the theme; the start-up calls it once. */
export function followDarkMode(): void {
  watch(isDark, (dark) => document.documentElement.classList.toggle('dark', dark), {
    flush: 'sync',
    immediate: true,
  });
}
