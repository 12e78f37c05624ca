/*
 * Checks the search bar and the option chips in a real browser. The search bar runs under a small
 * host that feeds each typed value back as `modelValue`, so clearing is seen as its owner sees it.
 * The chips get fixed props and are judged by the events they emit.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { h, ref } from 'vue';

import '@/styles/index.css';
import { button } from '@/testing/questions';

import { MobileOptionChips, MobileSearchBar } from '.';

test('Enter searches and puts the on-screen keyboard away, but not while an input method composes', async () => {
  const text = ref('');
  const onSearch = vi.fn();
  const onClear = vi.fn();
  await render({
    name: 'SearchHost',
    setup: () => () =>
      h(MobileSearchBar, {
        modelValue: text.value,
        onClear,
        onSearch,
        placeholder: '客户名称',
        'onUpdate:modelValue': (value: string) => (text.value = value),
      }),
  });
  const box = page.getByRole('searchbox', { name: '客户名称' });
  await box.fill('云杉');
  // A dispatched event can carry `isComposing`, which marks the Enter that only confirms an input
  // method's candidate.
  const composing = { bubbles: true, isComposing: true, key: 'Enter' };
  box.element().dispatchEvent(new KeyboardEvent('keydown', composing));
  expect(onSearch).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(onSearch).toHaveBeenCalledExactlyOnceWith('云杉');
  await expect.element(box).toHaveFocus();
  // Every media query now matches, so the bar takes the device for a touch one. The same Enter
  // that kept the focus above now has to drop it.
  const touch = { matches: true } as MediaQueryList;
  const media = vi.spyOn(window, 'matchMedia').mockReturnValue(touch);
  await userEvent.keyboard('{Enter}');
  await expect.element(box).not.toHaveFocus();
  media.mockRestore();

  await button('清除关键词').click();
  await expect.element(box).toHaveFocus();
  expect([text.value, onClear.mock.calls.length]).toEqual(['', 1]);
  expect(button('清除关键词').elements()).toHaveLength(0);
});

const options = [
  { label: '甲', value: 'A' },
  { label: '乙', value: 'B' },
  { disabled: true, label: '丙', value: 'C' },
];

// `A` is chosen at the start. 全部 is not among the options: the chips add it themselves, and it
// stands for no choice, hence `undefined`.
test.each([
  { press: '乙', emits: 'B' },
  { press: '全部', emits: undefined },
])('chips: pressing $press gives $emits', async ({ emits, press }) => {
  const { emitted } = await render(MobileOptionChips, {
    props: { label: '类型', modelValue: 'A', options },
  });
  await expect.element(button('甲')).toHaveAttribute('aria-pressed', 'true');
  await expect.element(button('丙')).toBeDisabled();
  await button(press).click();
  // One entry per event, each a list of arguments: exactly one event with one value.
  expect(emitted('update:modelValue')).toEqual([[emits]]);
});
