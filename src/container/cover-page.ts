/** Takes everything beside the element out of reach, also what joins the page meanwhile. */
export function createPageCover(element: HTMLElement): (covers: boolean) => void {
  const covered = new Set<Element>();
  const additions = new MutationObserver(cover);

  function cover() {
    for (const other of element.parentElement?.children ?? []) {
      // A modal dialog of the browser lies above the container too.
      const above = other === element || other instanceof HTMLDialogElement;
      if (above || other.hasAttribute('inert')) continue;
      other.setAttribute('inert', '');
      covered.add(other);
    }
  }

  return (covers) => {
    additions.disconnect();
    if (covers) {
      cover();
      if (element.parentElement) additions.observe(element.parentElement, { childList: true });
      return;
    }
    for (const other of covered) other.removeAttribute('inert');
    covered.clear();
  };
}
