/*
 * Drives the date field in a real browser, by keyboard and by pointer, inside a small form with a
 * label, a submit button and a reset button. `showField` plays the parent that holds the value,
 * and its mocks record what the field emits and which submits get through. Most checks compare the
 * whole list of emitted values, so one emitted too often fails as well as one that is missing.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page, userEvent } from 'vitest/browser';
import { h, ref } from 'vue';

import '@/styles/index.css';

import CrmDateField from './CrmDateField.vue';

/**
 * This button stands only in the open panel, so looking for it tells whether the panel is open.
 */
const panel = page.getByRole('button', { name: '下一年' });

/**
 * Keeps a submit from leaving the test page, and the browser from resetting the inputs itself:
 * what a reset brings back has to come from the field.
 */
const prevent = (event: Event) => event.preventDefault();

/**
 * Each emitted value goes back into the field through `held`, as with a real parent. `sent` counts
 * only the submits that the browser lets through, and it raises none while an input of the form is
 * invalid.
 */
async function showField(props: InstanceType<typeof CrmDateField>['$props'], value = '') {
  const held = ref(value);
  const changed = vi.fn((next: string) => (held.value = next));
  const sent = vi.fn();
  await render(() =>
    h('form', { onReset: prevent, onSubmit: [prevent, sent] }, [
      h('label', { for: 'day' }, '日期'),
      h(CrmDateField, { id: 'day', ...props, onChange: changed, value: held.value }),
      h('button', '查询'),
      h('button', { type: 'reset' }, '重置'),
    ]),
  );
  return { changed, input: page.getByLabelText('日期'), sent };
}

test('what is no date stays in view and is not sent; other spellings are read on leaving', async () => {
  const { changed, input, sent } = await showField({}, '2024-05-01');
  const type = (text: string) => userEvent.keyboard(`{Control>}a{/Control}${text}{Tab}`);
  const fault = page.getByRole('alert');
  await input.click();
  await expect.element(panel).toBeVisible();
  // A month alone has no day, so this is no date for the field. Tab leaves the field, which is
  // when the text is judged.
  await type('2024-06');
  await expect.element(input).toHaveValue('2024-06');
  await expect.element(fault).toHaveTextContent('请按“年-月-日”填写有效日期。');
  await expect.element(panel).not.toBeInTheDocument();
  await page.getByRole('button', { name: '查询' }).click();
  expect(sent).not.toHaveBeenCalled();
  await page.getByRole('button', { name: '重置' }).click();
  await expect.element(input).toHaveValue('2024-05-01');
  await expect.element(fault).not.toBeInTheDocument();
  // Neither the unreadable text nor the reset may reach the parent; its value was 2024-05-01 all
  // along.
  expect(changed).not.toHaveBeenCalled();

  await input.click();
  await type('2024/6/3');
  await expect.element(input).toHaveValue('2024-06-03');
  await page.getByRole('button', { name: '查询' }).click();
  expect(changed.mock.calls).toEqual([['2024-06-03']]);
  expect(sent).toHaveBeenCalledOnce();
});

test('saving by keyboard takes what was just typed, and leaves the focus in the field', async () => {
  const { changed, input } = await showField({}, '2024-05-01');
  await input.click();
  // With one digit each for month and day the text is not yet whole while it is typed, so nothing
  // is emitted. The shortcut has to have it read as if the field were left, though the focus
  // stays.
  await userEvent.keyboard('{Control>}a{/Control}2024/6/3');
  expect(changed).not.toHaveBeenCalled();
  await userEvent.keyboard('{Control>}s{/Control}');
  expect(changed.mock.calls).toEqual([['2024-06-03']]);
  await expect.element(input).toHaveFocus();
});

test('a date may be typed, is taken when it is whole, and may be typed away', async () => {
  const { changed, input } = await showField({ mode: 'datetime' });
  await expect.element(input).toHaveAttribute('placeholder', '年-月-日 时:分');
  await input.click();
  // The minute lacks its second digit here, so the text does not count yet; the next key completes
  // it. It is typed with a space and emitted with a T.
  await userEvent.keyboard('2024-05-01 10:3');
  expect(changed).not.toHaveBeenCalled();
  await userEvent.keyboard('0');
  expect(changed.mock.calls).toEqual([['2024-05-01T10:30']]);
  await expect.element(input).toHaveValue('2024-05-01 10:30');
  await userEvent.clear(input);
  expect(changed.mock.calls).toEqual([['2024-05-01T10:30'], ['']]);
  await userEvent.keyboard('{Tab}');
  // Leaving the emptied field must not emit the empty value a second time.
  expect(changed).toHaveBeenCalledTimes(2);
});

test('a month is picked from the panel and the same one again changes nothing', async () => {
  const { changed, input } = await showField({ mode: 'month' }, '2024-05');
  const month = (name: string) => page.getByRole('button', { exact: true, name });
  await input.click();
  await month('5月').click();
  expect(changed).not.toHaveBeenCalled();
  await expect.element(month('6月')).not.toBeInTheDocument();
  // The pick has closed the panel, so the first two presses open it and enter the grid at May. One
  // to the right is June, and one down in rows of three is September: 5 + 1 + 3 = 9.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowRight}{ArrowDown}{Enter}');
  expect(changed.mock.calls).toEqual([['2024-09']]);
});

test('a day is reached with the arrow keys, its time is set beside it', async () => {
  const { changed, input } = await showField({ mode: 'datetime' }, '2024-05-01T10:30');
  await input.click();
  // The panel is open already, so the first press only enters the grid at the 1st. One week down
  // and one day to the right give 1 + 7 + 1 = 9.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowRight}{Enter}');
  expect(changed).toHaveBeenLastCalledWith('2024-05-09T10:30');
  await page.getByRole('button', { name: '下个月' }).click();
  await expect.element(page.getByText('2024年6月', { exact: true })).toBeVisible();
  // Turning the page to June has chosen no day, so the new hour still belongs to 9 May.
  await userEvent.selectOptions(page.getByLabelText('小时'), '14');
  expect(changed).toHaveBeenLastCalledWith('2024-05-09T14:30');
  await userEvent.keyboard('{Escape}');
  await expect.element(panel).not.toBeInTheDocument();
  await expect.element(input).toHaveFocus();
});

test('a time that is picked first says what it is, and has no seconds of its own', async () => {
  const valueFormat = 'YYYY-MM-DDTHH:mm:ss';
  const { changed, input } = await showField({ mode: 'datetime', valueFormat });
  await input.click();
  await expect.element(page.getByLabelText('小时')).toHaveDisplayValue('时');
  await page.getByRole('button', { name: '此刻' }).click();
  await userEvent.selectOptions(page.getByLabelText('小时'), '09');
  await userEvent.selectOptions(page.getByLabelText('分钟'), '05');
  // The day is that of the test run, so only the time is compared. The seconds must be 00,
  // whatever the moment was when the button for now was pressed.
  expect(changed).toHaveBeenLastCalledWith(expect.stringMatching(/T09:05:00$/));
});

test('clearing does not open the panel, and leaves the focus where it is', async () => {
  const { changed, input } = await showField({}, '2024-05-01');
  // Comes in by Tab, as a click into the input would open the panel by itself.
  await userEvent.keyboard('{Tab}');
  await page.getByRole('button', { name: '清除' }).click();
  expect(changed.mock.calls).toEqual([['']]);
  await expect.element(panel).not.toBeInTheDocument();
  await expect.element(input).toHaveFocus();
});

test('in a low window the panel scrolls instead of leaving it', async () => {
  await page.viewport(800, 400);
  const { input } = await showField({}, '2024-05-01');
  // Puts the input near the middle of the 400 pixels, so that neither side offers the panel the
  // whole height. Both of its edges are checked for that reason.
  input.element().style.marginTop = '180px';
  await input.click();
  const box = panel.element().closest('.crm-date-panel')?.getBoundingClientRect();
  expect(box?.top).toBeGreaterThanOrEqual(0);
  expect(box?.bottom).toBeLessThanOrEqual(400);
});

test('a field that is never empty keeps its month while another is typed', async () => {
  const { changed, input } = await showField({ allowClear: false, mode: 'month' }, '2024-05');
  await input.click();
  await userEvent.keyboard('{Control>}a{/Control}{Delete}2024-06');
  // Deleting the old text emits no empty value here, unlike in a field that may be cleared; the
  // parent goes straight from May to June.
  expect(changed.mock.calls).toEqual([['2024-06']]);
});
