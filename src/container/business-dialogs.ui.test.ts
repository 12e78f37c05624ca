/*
 * Renders real dialogs in a browser and checks which one a back press would find. The answer of
 * topmostDialog goes on to closeDialogByEscape or staysOpen, so each test also covers how the
 * helpers fit together.
 */
import { createPinia, setActivePinia } from 'pinia';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { h, nextTick, ref } from 'vue';

import { Modal } from '@/components/controls';
import { renderPhone } from '@/components/mobile/render-phone';
import { MobileConfirmSheet, MobileSheet } from '@/components/mobile/sheet';
import LockScreen from '@/framework/desktop/LockScreen.vue';

import { closeDialogByEscape, staysOpen, topmostDialog } from './business-dialogs';

test('a back press closes a dialog that a tap beside it took the focus from', async () => {
  const close = vi.fn();
  const title = '前往修改？';
  const props = { confirmLabel: '前往', 'onUpdate:open': close, open: true, title };
  await renderPhone(() => h(MobileConfirmSheet, props));
  const confirm = page.getByRole('button', { name: '前往' });
  await expect.element(confirm).toHaveFocus();
  // With the focus gone from the dialog, closeDialogByEscape has to fall back to the first panel
  // or tabindex element inside it.
  (confirm.element() as HTMLElement).blur();
  const dialog = topmostDialog(document);
  if (dialog) closeDialogByEscape(dialog);
  expect(close).toHaveBeenCalledWith(false);
});

test.each([Modal, MobileSheet])('a dialog on its way out takes no back press', async (dialog) => {
  const open = ref(true);
  await renderPhone(() => h(dialog, { open: open.value, title: '筛选' }));
  expect(topmostDialog(document)).toBeDefined();
  open.value = false;
  // Vue patches the page on the next tick. A leave transition may still be drawing the element
  // then, yet it must no longer count.
  await nextTick();
  expect(topmostDialog(document)).toBeUndefined();
});

test('back goes nowhere behind the lock screen', async () => {
  setActivePinia(createPinia());
  await renderPhone(() => h(LockScreen, { avatar: '', name: '林若溪' }));
  const lock = topmostDialog(document);
  // An undefined lock fails toBe(true), so this also demands that the lock screen is found.
  expect(lock && staysOpen(lock)).toBe(true);
});
