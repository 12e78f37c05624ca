let listWasOpen = false;

/**
 * Listeners for what surrounds a form. Escape closes an open list of choices first: the control kit
 * lets the key go on, which would close the drawer or dialog as well, with what was typed there.
 */
export const listEscape = {
  keydown: (event: KeyboardEvent) => {
    if (event.key === 'Escape' && listWasOpen) event.stopPropagation();
  },
  /** By the time the key comes back up, the list has closed. */
  keydownCapture: ({ target }: KeyboardEvent) => {
    listWasOpen =
      target instanceof Element && target.matches('[role="combobox"][aria-expanded="true"]');
  },
};
