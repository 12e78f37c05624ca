import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page, userEvent } from 'vitest/browser';
import { h, ref } from 'vue';

import '@/styles/index.css';

import CrmDateField from './CrmDateField.vue';

const late = vi.hoisted(() => ({ arrival: Promise.resolve() }));
vi.mock('./date/calendar', async (original) => {
  await late.arrival;
  return original();
});
// The page is not closed while a field still asks for its calendar.
afterAll(() => import('./date/calendar'));

async function showField(props: InstanceType<typeof CrmDateField>['$props'], value = '') {
  const held = ref(value);
  const changed = vi.fn((next: string) => (held.value = next));
  await render(() => [
    h('label', { for: 'day' }, '日期'),
    h(CrmDateField, { id: 'day', ...props, onChange: changed, value: held.value }),
    h('button', '旁边'),
  ]);
  return { changed, input: page.getByLabelText('日期') };
}

test('until its calendar arrives, a field takes whole dates, and none opens behind the user', async () => {
  let arrive = () => {};
  late.arrival = new Promise((resolve) => (arrive = resolve));
  onTestFinished(() => arrive());
  const { changed, input } = await showField({}, '2024-05-01');
  await input.click();
  await userEvent.keyboard('{Control>}a{/Control}2024-06{Tab}');
  await expect.element(input).toHaveValue('2024-05-01');
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  arrive();
  await expect.poll(() => document.querySelector('.ant-picker')).not.toBeNull();
  await expect.element(input).toHaveFocus();
  expect(document.querySelector('.ant-picker-dropdown')).toBeNull();
  await userEvent.keyboard('2024-06-02');
  expect(changed.mock.calls).toEqual([['2024-06-02']]);
});

test('a date may be typed, is taken when it is whole, and may be typed away', async () => {
  const { changed, input } = await showField({ mode: 'datetime' });
  await expect.element(input).toHaveAttribute('placeholder', '年-月-日 时:分');
  await input.click();
  await userEvent.keyboard('2024-05-01 10:3');
  expect(changed).not.toHaveBeenCalled();
  await userEvent.keyboard('0');
  expect(changed.mock.calls).toEqual([['2024-05-01T10:30']]);
  await expect.element(input).toHaveValue('2024-05-01 10:30');
  await userEvent.clear(input);
  expect(changed.mock.calls).toEqual([['2024-05-01T10:30'], ['']]);
  await userEvent.keyboard('{Tab}');
  expect(changed).toHaveBeenCalledTimes(2);
});

test('a month is picked from the panel and the same one again changes nothing', async () => {
  const { changed, input } = await showField({ mode: 'month' }, '2024-05');
  // In tests the kit takes every press of the mouse for one outside its panel.
  const pick = (month: string) => (page.getByTitle(month).last().element() as HTMLElement).click();
  await expect.element(input).toHaveValue('2024-05');
  await input.click();
  pick('2024-05');
  expect(changed).not.toHaveBeenCalled();
  await expect.element(page.getByTitle('2024-06')).not.toBeVisible();
  await input.click();
  pick('2024-06');
  expect(changed.mock.calls).toEqual([['2024-06']]);
});

test('clearing does not open the panel', async () => {
  const { changed, input } = await showField({}, '2024-05-01');
  await input.hover();
  await page.getByRole('button', { name: 'close-circle' }).click();
  expect(changed.mock.calls).toEqual([['']]);
  expect(document.querySelector('.ant-picker-dropdown')).toBeNull();
});

test('a field that is never empty keeps its month while another is typed', async () => {
  const { changed, input } = await showField({ allowClear: false, mode: 'month' }, '2024-05');
  await input.click();
  await userEvent.keyboard('{Control>}a{/Control}{Delete}2024-06');
  expect(changed.mock.calls).toEqual([['2024-06']]);
});
