/*
 * Checks the empty state's text and its clear button, and when and with how many cards the
 * skeleton shows. The clear button needs both the kind 'no-match' and clearable, so each is
 * changed in turn.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page } from 'vitest/browser';

import MobileEmptyState from './MobileEmptyState.vue';
import MobileSkeleton from './MobileSkeleton.vue';

afterEach(() => vi.useRealTimers());

test('conditions can be cleared where they exclude everything, and only there', async () => {
  const onClear = vi.fn();
  const clear = page.getByRole('button', { name: '清除条件' });
  const screen = await render(MobileEmptyState, {
    props: { kind: 'no-match', onClear, subject: '线索', title: '  ' },
  });
  // The title of blanks counts as none, and the text is built from the subject instead.
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent('没有符合条件的线索，请调整查询条件');
  await clear.click();
  expect(onClear).toHaveBeenCalledOnce();

  await screen.rerender({ clearable: false });
  await expect.element(clear).not.toBeInTheDocument();
  await screen.rerender({ clearable: true, kind: 'no-data' });
  await expect.element(clear).not.toBeInTheDocument();
});

test('shapes appear only when loading lasts', async () => {
  vi.useFakeTimers();
  const screen = await render(MobileSkeleton, { props: { count: 10, retrying: true } });
  const shapes = () => screen.container.querySelectorAll('.crm-m-skeleton__card').length;
  // The words about the retry do not wait for the delay; the cards do.
  expect(screen.container.textContent).toContain('正在重试……');
  expect(shapes()).toBe(0);
  vi.advanceTimersByTime(300);
  // The number of cards is kept between 1 and 6: 10 gives 6, and 0 below gives 1.
  await expect.poll(shapes).toBe(6);
  await screen.rerender({ count: 0 });
  expect(shapes()).toBe(1);
});
