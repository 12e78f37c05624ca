/*
 * Measures the box that useRecordWorkspace gives for a page whose work area is fixed at a chosen
 * place in a window of known size. The drawer's flag is true from the start, so measuring begins
 * without opening anything.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { defineComponent, h, ref } from 'vue';

import { useRecordWorkspace } from './use-record-workspace';

/** A page whose work area lies at the given place in a window of 1000 by 600. */
async function openPage(tag: 'div' | 'main', place: string) {
  await page.viewport(1000, 600);
  let workspace: ReturnType<typeof useRecordWorkspace> | undefined;
  const Page = defineComponent({
    setup() {
      const anchor = ref<HTMLElement>();
      workspace = useRecordWorkspace(anchor, ref(true));
      return () => h(tag, { style: `position: fixed; ${place}` }, h('p', { ref: anchor }));
    },
  });
  await render(Page);
  return () => workspace;
}

test('a drawer lies over the part of the work area that is in the window', async () => {
  // The area reaches from 300 to 1200 and from -40 to 460. Cut to the window of 1000 by 600, that
  // leaves 1000 - 300 = 700 wide and 460 - 0 = 460 high.
  const workspace = await openPage('main', 'top: -40px; left: 300px; width: 900px; height: 500px');
  await expect
    .poll(() => workspace()?.workspaceStyle.value)
    .toMatchObject({ height: '460px', left: '300px', top: '0px', width: '700px' });
  expect(workspace()?.workspaceWidth.value).toBe(700);
});

test('without a work area nothing is shown', async () => {
  // With no main around the anchor, measuring stops early and the starting values stay.
  const workspace = await openPage('div', 'inset: 0');
  expect(workspace()?.workspaceStyle.value).toEqual({ position: 'fixed', visibility: 'hidden' });
  expect(workspace()?.workspaceWidth.value).toBe(640);
});
