const HOLD = 3000;
const TOUCHES = ['touchstart', 'pointerdown', 'wheel', 'keydown'] as const;

/**
 * Scrolls to a part of a page and keeps it there while what stands above is still loading, until
 * the user does anything else.
 */
export function holdInView(element: HTMLElement): void {
  const released = new AbortController();
  const { signal } = released;
  const show = () => element.scrollIntoView({ block: 'start' });
  const release = () => released.abort();
  const resizes = new ResizeObserver(show);

  show();
  if (element.parentElement) resizes.observe(element.parentElement);
  for (const type of TOUCHES) window.addEventListener(type, release, { passive: true, signal });
  const timer = setTimeout(release, HOLD);
  signal.addEventListener('abort', () => {
    clearTimeout(timer);
    resizes.disconnect();
  });
}
