import { nextTick } from 'vue';

/** When first opened, the control kit builds and shows its panels over several turns. */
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
