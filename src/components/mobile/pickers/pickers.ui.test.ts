/*
 * Renders the pickers in a real browser of phone size and works them as a user does, by role,
 * label and keyboard. Hosts with reactive state hand emitted values back as props where a test
 * depends on the round trip. The application's styles are loaded because some checks rest on
 * layout, such as whether a table overflows.
 */
import { Form, FormItem } from '@/components/controls';
import '@/styles/index.css';

import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { h, nextTick, reactive, ref } from 'vue';

import type { DateRangeValue } from '@/shared/date-range';
import { topSheet } from '@/shell/sheet-stack';
import { button } from '@/testing/questions';

import {
  MobileDateRange,
  MobileDateTimeField,
  MobilePickField,
  MobilePickList,
  MobileTableScroll,
  ObjectChoiceList,
  type MobileTableRow,
} from '.';
import { fieldRule } from '../form/field-rule';

beforeEach(() => page.viewport(390, 844));

/**
 * Finds a choice of a pick list by its label, both in the page and in a sheet.
 */
const option = (name: string) => page.getByRole('radio', { name });

test('a custom range starts with this month and refuses an end before its start', async () => {
  // With no fake timers on, this fixes only the date, so clicks and polling go on in real time.
  vi.setSystemTime('2026-12-18T10:00:00+08:00');
  // Registered before anything can fail, so that the fixed date does not leak into the next test.
  onTestFinished(() => void vi.useRealTimers());
  const range = ref<DateRangeValue>({ preset: 'all' });
  const control = ref<InstanceType<typeof MobileDateRange> | null>(null);
  const RangeHost = {
    name: 'RangeHost',
    setup: () => () =>
      h(MobileDateRange, {
        label: '更新时间',
        modelValue: range.value,
        'onUpdate:modelValue': (value: DateRangeValue) => (range.value = value),
        ref: control,
      }),
  };
  await render(RangeHost);
  await button('自定义').click();
  // The custom range runs from the first of the current month to today.
  await expect.element(page.getByLabelText('开始日期')).toHaveValue('2026-12-01');
  await expect.element(page.getByLabelText('结束日期')).toHaveValue('2026-12-18');

  await page.getByLabelText('结束日期').click();
  await button('上个月').click();
  // One day before the start of 1 December, the closest end that is refused. The control keeps the
  // choice visible with an alert and reports itself invalid.
  await button('2026年11月30日').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('结束日期不能早于开始日期');
  expect(control.value?.isValid).toBe(false);
  // A preset needs no dates of its own, so it clears both the alert and the invalid state.
  await button('近 7 天').click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  expect(control.value?.isValid).toBe(true);
});

test('a long pick list begins with some and the chosen one; search finds all', async () => {
  const options = Array.from({ length: 600 }, (_, nth) => ({
    label: `同事${nth}`,
    value: `${nth}`,
  }));
  // The chosen option is the very last of 600, so it can only be in sight if the list adds it to
  // its beginning.
  await render(MobilePickList, {
    props: { label: '负责人', modelValue: '599', options, searchable: true },
  });
  await expect.element(option('同事599')).toBeChecked();
  await expect.element(option('同事60')).not.toBeInTheDocument();
  // 600 less 549 leaves 51 in sight: 50 from the start and the chosen one. That is why 同事60 was
  // absent until now.
  await button('加载更多（还有 549 条）').click();
  await expect.element(option('同事60')).toBeVisible();
  await page.getByRole('searchbox').fill('598');
  await expect.element(option('同事598')).toBeVisible();
});

test('the pick list is searched, walked with the arrow keys and chosen from', async () => {
  const onSelect = vi.fn();
  await render(MobilePickList, {
    props: {
      label: '负责人',
      modelValue: 'b',
      onSelect,
      options: [
        { description: 'ABC 部', label: '林若溪', value: 'a' },
        { label: '陈思远', value: 'b' },
        { disabled: true, label: '周明哲', value: 'c' },
      ],
      searchable: true,
    },
  });
  // Only one option is a tab stop, and it is the chosen one while the list shows it.
  await expect.element(option('陈思远')).toHaveAttribute('tabindex', '0');
  await option('陈思远').click();
  await userEvent.keyboard('{ArrowDown}');
  // A disabled option takes the focus, so that keyboard users can reach and read it.
  await expect.element(option('周明哲')).toHaveFocus();
  // Enter on the disabled option chooses nothing, and the arrow goes round from the last option to
  // the first. The single call expected below comes from the click on 陈思远.
  await userEvent.keyboard('{Enter}{ArrowDown}');
  await expect.element(option('林若溪')).toHaveFocus();
  expect(onSelect).toHaveBeenCalledExactlyOnceWith('b');

  const box = page.getByRole('searchbox', { name: '负责人' });
  // Spaces around the text and letter case do not matter, and the match is in the description: 林若溪
  // has "ABC 部" there.
  await box.fill(' abc ');
  await expect.poll(() => page.getByRole('radio').elements().length).toBe(1);
  // The chosen 陈思远 is filtered out, so the tab stop moves to an option still in the list;
  // otherwise Tab could not reach any.
  await expect.element(option('林若溪')).toHaveAttribute('tabindex', '0');
  await box.fill('没有这个人');
  await expect.element(page.getByRole('status')).toHaveTextContent('没有匹配的选项');
});

/**
 * The props that both pickers take, so that one test body can draw either of them.
 */
interface OwnerList {
  label: string;
  modelValue: string;
  'onUpdate:modelValue': (value: string) => void;
  options: { label: string; value: string }[];
  searchPlaceholder: string;
}

test.each([
  ['in the page', (list: OwnerList) => h(MobilePickList, { ...list, searchable: true })],
  ['in a sheet', (list: OwnerList) => h(MobilePickField, list)],
])('a search %s judges no field, a choice takes its error away', async (place, draw) => {
  const model = reactive({ owner: '' });
  // The rule reads the model when it runs, so it passes only once a choice has been written there.
  const rules = { owner: fieldRule(() => (model.owner ? '' : '请选择负责人。'), true) };
  const form = ref<{ validate: () => Promise<unknown> }>();
  const field = () =>
    draw({
      label: '负责人',
      modelValue: model.owner,
      'onUpdate:modelValue': (value) => (model.owner = value),
      options: [{ label: '林若溪', value: 'a' }],
      searchPlaceholder: '搜索姓名',
    });
  await render({
    setup: () => () => h(Form, { ref: form, rules }, () => h(FormItem, { name: 'owner' }, field)),
  });
  const error = page.getByText('请选择负责人。');

  // The sheet's search box exists only after the field is opened. The button's name lacks the full
  // stop of the error, which keeps the two texts apart.
  if (place === 'in a sheet') await button('负责人：请选择负责人').click();
  // The search box sits inside the form item, yet typing in it must not count as a change of the
  // field.
  await page.getByRole('searchbox').fill('林');
  await nextTick();
  await expect.element(error).not.toBeInTheDocument();
  // Shows that the error can appear at all, which gives weight to its absence before. A rejected
  // validation is expected here and must not end the test.
  await form.value?.validate().catch(() => undefined);
  await expect.element(error).toBeInTheDocument();
  await option('林若溪').click();
  await expect.element(error).not.toBeInTheDocument();
});

// The range starts with the custom preset, since its date boxes are needed to open a calendar.
test.each([
  ['form', () => h(MobileDateTimeField, { value: '' })],
  ['filter', () => h(MobileDateRange, { label: '创建时间', modelValue: { preset: 'custom' } })],
])('back closes the calendar and not the %s below', async (_, field) => {
  await render({ render: field });
  const calendar = button('下个月');
  await page.getByRole('textbox').first().click();
  await expect.element(calendar).toBeVisible();
  // Back closes whatever lies on top of the sheet stack. An empty stack afterwards shows that the
  // calendar took its own entry away.
  topSheet()?.close('back');
  await expect.element(calendar).not.toBeInTheDocument();
  expect(topSheet()).toBeUndefined();
});

test('the object list pages by ten and follows its items', async () => {
  const items = (count: number) =>
    Array.from({ length: count }, (_, index) => ({ id: `${index}`, name: `客户${index + 1}` }));
  const props = { beside: false, items: items(25), value: '' };
  const screen = await render(ObjectChoiceList, { props });
  const shown = () => page.getByRole('button', { name: /^客户/ }).elements().length;
  // 25 items make pages of 10, 10 and 5.
  await page.getByRole('button', { name: '第 3 页' }).click();
  await expect.poll(shown).toBe(5);
  // Twelve items leave two pages, so the third is gone and the list must fall back to the page
  // with 客户11.
  await screen.rerender({ items: items(12) });
  await expect.element(button('客户11')).toBeVisible();
  await page.getByRole('textbox').fill('客户1');
  await expect.element(button('客户1')).toBeVisible();
  await page.getByRole('textbox').fill('');
  // The 25 items return with the last one chosen. It belongs on the third page, so the list has to
  // turn there by itself.
  await screen.rerender({ ...props, beside: true, value: props.items.at(-1)?.id ?? '' });
  await expect.element(page.getByRole('button', { pressed: true })).toBeVisible();
});

test('a table tells that it scrolls only when columns are out of sight', async () => {
  const columns = [
    { key: 'name', label: '负责人' },
    { key: 'amount', label: '合同额', numeric: true },
  ];
  const rows: MobileTableRow[] = [{ cells: { name: '林若溪' }, key: 'a' }];
  const screen = await render(MobileTableScroll, { props: { columns, label: '业绩', rows } });
  // The exact name matters: the name of a scrolling table also begins with 业绩 and would match too.
  await expect.element(page.getByRole('region', { exact: true, name: '业绩' })).toBeVisible();
  // The row has no amount, and a dash stands in for it.
  await expect.element(page.getByRole('cell')).toHaveTextContent('—');
  // Eight amounts in one cell are wider than the 390 px window, which pushes the table out of
  // sight at the side.
  const amount = '1,286,000.00 '.repeat(8);
  await screen.rerender({ rows: [{ cells: { amount, name: '林若溪' }, key: 'a' }] });
  await nextTick();
  await expect.element(page.getByRole('region', { name: '业绩，可左右滑动' })).toBeVisible();
  await expect.element(page.getByText('左右滑动查看更多列')).toBeVisible();
});
