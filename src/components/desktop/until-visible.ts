import { nextTick } from 'vue';

/** A panel that opens stands in the page with the next turn, and can be seen a little later. */
export async function untilVisible(panel: () => HTMLElement | null): Promise<void> {
  await nextTick();
  for (let frame = 0; frame < 10 && !isVisible(panel()); frame += 1) {
    await new Promise(requestAnimationFrame);
  }
}

/** Only then does it take the focus. */
function isVisible(element: HTMLElement | null): boolean {
  if (!element?.getClientRects().length) return false;
  return getComputedStyle(element).visibility === 'visible';
}
