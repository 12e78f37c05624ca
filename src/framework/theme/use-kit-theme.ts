import { onUnmounted, watchEffect } from 'vue';

import { preferences } from '../preferences';
import { startMutedTextColor } from './muted-text-color';

/** Tells the control kit's style sheets what to go by, beside light and dark. For the root component. */
export function useKitTheme({ touch = false } = {}): void {
  const root = document.documentElement;
  watchEffect(() => {
    root.classList.toggle('kit-compact', preferences.app.compact);
    root.classList.toggle('kit-touch', touch);
  });
  // While the page is empty: it reads computed styles, and changing them restyles all that stands.
  const { stop } = startMutedTextColor(root);
  onUnmounted(stop);
}
