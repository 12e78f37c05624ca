import { nextTick, watch } from 'vue';

import { isFocusNowhere } from '@/shell/focusable-elements';

/** Whoever knows a better place for the focus has taken it by then. */
const OTHERS_FIRST = 300;

/** A closed panel gives the focus back, also to a button that was drawn anew meanwhile. */
export function usePanelFocus(options: {
  createButton: () => HTMLElement | undefined;
  focusHeading: () => void;
  panelOpen: () => boolean;
}) {
  const { createButton, focusHeading, panelOpen } = options;
  let openedByCreate = false;

  watch(panelOpen, async (isOpen) => {
    if (isOpen) return;
    const button = openedByCreate ? createButton : () => undefined;
    openedByCreate = false;
    // The button is hidden until the keyboard of the last field has gone.
    await new Promise((resolve) => setTimeout(resolve));
    await nextTick();
    if (panelOpen() || !isFocusNowhere()) return;
    button()?.focus({ preventScroll: true });
    if (isFocusNowhere()) focusHeading();
  });

  return {
    /** A pressed button often goes with what it changed. */
    followFocus: ({ target }: FocusEvent) => {
      setTimeout(() => {
        const gone = target instanceof Element && !target.isConnected;
        if (gone && isFocusNowhere()) focusHeading();
      }, OTHERS_FIRST);
    },
    noteCreate: () => {
      openedByCreate = true;
    },
  };
}
