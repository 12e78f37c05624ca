/*
 * Drives keepFocusOnPage with real clicks and keys on small pages whose refs switch controls off
 * or change what is shown. The first test takes one page through several cases in turn, each
 * starting from the state the last one left. The second is about Tab inside a dialog.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { defineComponent, h, ref } from 'vue';

import CrmSelect from './CrmSelect.vue';
import { renderDesktop } from './render-desktop';
import { keepFocusOnPage } from './focus-on-page';

test('what turns grey has the focus again; what stays so or went hands it to what stands there now', async () => {
  const busy = ref(false);
  const failed = ref(true);
  const button = (name: string, props = {}) => h('button', props, name);
  await renderDesktop(
    defineComponent(() => {
      keepFocusOnPage();
      return () =>
        h('main', { tabindex: -1 }, [
          h('p', [button('切换', { disabled: busy.value }), button('新增')]),
          h('section', failed.value ? button('重试') : button('编辑')),
        ]);
    }),
  );
  const named = (name: string) => page.getByRole('button', { name });

  await named('切换').click();
  busy.value = true;
  await expect.element(named('切换')).toBeDisabled();
  busy.value = false;
  await expect.element(named('切换')).toHaveFocus();

  await named('切换').click();
  busy.value = true;
  // Still disabled after 150 ms, the button gets another 1000 ms to recover. Then the focus goes
  // to the first usable control in the same paragraph, without climbing further up to main.
  await expect.element(named('新增')).toHaveFocus();
  busy.value = false;

  await named('重试').click();
  failed.value = false;
  await expect.element(named('编辑')).toHaveFocus();

  // Whoever leaves by himself is not called back.
  vi.useFakeTimers({ toFake: ['clearTimeout', 'setTimeout'] });
  // The button is enabled and still in the document when it is blurred, so the composable forgets
  // it and later changes have nothing to bring back.
  (document.activeElement as HTMLElement).blur();
  failed.value = true;
  await expect.element(named('重试')).toBeVisible();
  // This outlasts the 150 ms wait, so a return that was wrongly planned would have happened by
  // now.
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  expect(document.activeElement).toBe(document.body);
});

test('Tab goes on from a choice that turned grey with what was chosen', async () => {
  const reading = ref(false);
  const options = [{ label: '杭州云杉', value: '1' }];
  await renderDesktop(
    defineComponent(() => {
      keepFocusOnPage();
      return () => [
        h('button', '菜单'),
        h('div', { role: 'dialog' }, [
          h(CrmSelect, {
            'aria-label': '客户',
            disabled: reading.value,
            // Choosing disables the very control that has the focus, which drops to the body
            // shortly after.
            onChange: () => (reading.value = true),
            options,
          }),
          h('input', { 'aria-label': '回访目的' }),
        ]),
      ];
    }),
  );
  (page.getByRole('combobox', { name: '客户' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(() => document.activeElement).toBe(document.body);
  // Pressed before the timed return steps in. The input follows the disabled control in the
  // dialog, while the menu button lies outside and is no candidate.
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByLabelText('回访目的')).toHaveFocus();
});
