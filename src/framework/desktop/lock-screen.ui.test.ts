/*
 * Mounts the lock screen in a real browser and checks two promises: key presses stay within it,
 * and leaving for the login takes a second, informed click.
 */
import { createPinia } from 'pinia';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-vue';

import { button, text } from '@/testing/questions';

import LockScreen from './LockScreen.vue';

test('no shortcut reaches the covered page, whose search would open there', async () => {
  // Stands for the shortcuts of the covered page: a key press that bubbles up to the document
  // would call it.
  const onKey = vi.fn();
  document.addEventListener('keydown', onKey);
  onTestFinished(() => document.removeEventListener('keydown', onKey));
  await render(LockScreen, {
    global: { plugins: [createPinia()] },
    props: { avatar: '', name: '林若溪' },
  });
  // Keys go to the focused element, so the test must wait for the field before it types.
  await expect.element(page.getByPlaceholder('锁屏密码')).toHaveFocus();
  await userEvent.keyboard('{Control>}k{/Control}');
  expect(onKey).not.toHaveBeenCalled();
});

test('whoever forgot the password of the lock is told first what leaving costs', async () => {
  const onToLogin = vi.fn();
  // Cancelling `beforeunload` is how a page objects to being left; the listener is removed
  // afterwards so that it can't hold up the test page.
  const hold = (event: Event) => event.preventDefault();
  window.addEventListener('beforeunload', hold);
  onTestFinished(() => window.removeEventListener('beforeunload', hold));
  await render(LockScreen, {
    global: { plugins: [createPinia()] },
    props: { avatar: '', name: '林若溪', onToLogin },
  });
  await button('返回登录').click();
  await expect.element(text('返回登录会退出当前账号，页面上没有保存的内容会丢失。')).toBeVisible();
  // The first click only shows the warning; the event comes with the second.
  expect(onToLogin).not.toHaveBeenCalled();
  await button('仍然返回登录').click();
  expect(onToLogin).toHaveBeenCalledOnce();
});
