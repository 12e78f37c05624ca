/** Brings the focus back to where it was before something opened above it. */
export function createFocusReturn() {
  let opener: HTMLElement | null = null;
  return {
    /** Call it before the focus moves. */
    remember: () => {
      const focused = document.activeElement;
      opener = focused instanceof HTMLElement && focused !== document.body ? focused : null;
    },
    restore: () => {
      if (opener?.isConnected && !opener.matches(':disabled'))
        opener.focus({ preventScroll: true });
      opener = null;
    },
  };
}
