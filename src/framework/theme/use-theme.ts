import { onUnmounted, watchEffect } from 'vue';

import { preferences } from '../preferences';
import { startMutedTextColor } from './muted-text-color';

/** Tells the style sheets what to go by, beside light and dark. For the root component. */
export function useTheme({ touch = false } = {}): void {
  const root = document.documentElement;
  watchEffect(() => {
    root.classList.toggle('compact', preferences.app.compact);
    root.classList.toggle('touch', touch);
  });
  // While the page is empty: it reads computed styles, and changing them restyles all that stands.
  const { stop } = startMutedTextColor(root);
  onUnmounted(stop);
}
