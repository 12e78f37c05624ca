const FOCUSABLE = [
  'a[href]',
  'button:not([disabled])',
  'input:not([type="hidden"]):not([disabled])',
  'select:not([disabled])',
  'textarea:not([disabled])',
  '[tabindex]:not([tabindex="-1"])',
  '[contenteditable="true"]',
].join(',');

/** What Tab can reach inside the root, in document order. */
export function focusableElements(root: Element | null | undefined): HTMLElement[] {
  if (!root) return [];
  return [...root.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.tabIndex >= 0 && isVisible(element),
  );
}

function isVisible(element: HTMLElement): boolean {
  if (element.closest('[hidden], [inert]')) return false;
  // No rectangle means that the element or one around it is not displayed.
  return element.getClientRects().length > 0 && getComputedStyle(element).visibility !== 'hidden';
}

/** No element has the focus, as after the one that had it was removed. */
export function isFocusNowhere(): boolean {
  const active = document.activeElement;
  return !active || active === document.body || !active.isConnected;
}
