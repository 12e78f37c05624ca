/*
 * Checks CrmSelect inside a labelled field, by mouse and by keyboard, from plain choice to search,
 * several values, late options and very long lists. showField mounts it in a form, with a second
 * button beside it as the next place for the focus. The chosen value lives in a ref that goes in
 * as value and is written by the update event, so tests read the result there. Whether an Escape
 * got past the select is seen from a mock on the form.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { h, ref } from 'vue';

import CrmField from './CrmField.vue';
import CrmSelect from './CrmSelect.vue';
import { renderDesktop } from './render-desktop';

const people = ['林若溪', '陈思远', '何静怡'].map((label) => ({ label, value: label }));
const options = [...people, { disabled: true, label: '已离职', value: 'gone' }];

/**
 * A string as start gives a single choice, an array several. The given props may replace options,
 * but not value or its handler, which come after them.
 */
async function showField(start: string | string[], props: Record<string, unknown> = {}) {
  const chosen = ref(start);
  const closes = vi.fn();
  await renderDesktop({
    // The inner function reads chosen on every drawing, so a choice comes back to the select as
    // its new value.
    setup: () => () =>
      h('form', { onKeydown: (event: KeyboardEvent) => event.key === 'Escape' && closes() }, [
        h(CrmField, { label: '负责人' }, () =>
          h(CrmSelect, {
            options,
            ...props,
            'onUpdate:value': (value: string | string[]) => (chosen.value = value),
            value: chosen.value,
          } as never),
        ),
        h('button', { type: 'button' }, '旁边'),
      ]),
  });
  return { chosen, closes, field: page.getByRole('combobox', { name: '负责人' }) };
}

const option = (name: string) => page.getByRole('option', { name });

test('a choice is read out, and made with mouse or keys', async () => {
  const { chosen, closes, field } = await showField('陈思远');
  await expect.element(field).toHaveTextContent('陈思远');
  await field.click();
  await expect.element(option('陈思远')).toHaveAttribute('aria-selected', 'true');
  await option('林若溪').click();
  expect(chosen.value).toBe('林若溪');
  await expect.element(field).toHaveFocus();

  // The last entry cannot be chosen, so the arrow stays on the one before.
  await userEvent.keyboard('{Enter}{ArrowDown}{ArrowDown}{ArrowDown}{Enter}');
  expect(chosen.value).toBe('何静怡');
  // The arrow opens the list again and Escape closes it without a choice. The form must not hear
  // that Escape, or it would close along with the list.
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Escape}');
  expect(closes).not.toHaveBeenCalled();
  await expect.element(option('林若溪')).not.toBeInTheDocument();
  expect(chosen.value).toBe('何静怡');
  // Tab does both at once: it closes the open list and moves on to the next control.
  await userEvent.keyboard('{Enter}{Tab}');
  await expect.element(page.getByRole('button', { name: '旁边' })).toHaveFocus();
  await expect.element(option('林若溪')).not.toBeInTheDocument();
});

test('typing after any click into a filled field begins a search of its own', async () => {
  const { chosen, field } = await showField('陈思远', { showSearch: true });
  // Each round starts with the name chosen before. If typing were added to it, 何静怡若溪 would match
  // nothing.
  for (const [typed, name, before] of [
    ['静怡', '何静怡', ''],
    // The focus is here already,
    ['若溪', '林若溪', ''],
    // and the text under the pointer selected, as where a form begins with this field.
    ['思远', '陈思远', '{Tab}{Shift>}{Tab}{/Shift}'],
  ] as const) {
    if (before) await userEvent.keyboard(before);
    await field.click({ position: { x: 20, y: 15 } });
    await userEvent.keyboard(typed);
    await expect.element(option(name)).toBeVisible();
    await userEvent.keyboard('{Enter}');
    expect(chosen.value).toBe(name);
  }
});

test('names are found by typing; what was only typed is forgotten', async () => {
  const { chosen, field } = await showField('陈思远', { allowClear: true, showSearch: true });
  await expect.element(field).toHaveValue('陈思远');
  await userEvent.tab();
  // Replaces the name in the field, which is why 陈思远 drops out of the list.
  await userEvent.keyboard('静怡');
  await expect.element(option('陈思远')).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  expect(chosen.value).toBe('何静怡');
  await expect.element(field).toHaveValue('何静怡');
  await userEvent.keyboard('无此人');
  await expect.element(page.getByText('没有匹配的选项')).toBeVisible();
  // Leaving the field discards the search without match and puts the chosen name back.
  await userEvent.tab();
  await expect.element(field).toHaveValue('何静怡');
  // Clearing gives an empty string, and the button does not take the focus, which stays where Tab
  // had put it.
  await page.getByRole('button', { name: '清除选择' }).click();
  expect(chosen.value).toBe('');
  await expect.element(page.getByRole('button', { name: '旁边' })).toHaveFocus();
});

test('several can be chosen and dropped again', async () => {
  const { chosen, field } = await showField(['陈思远'], { showSearch: true });
  // One click opens the list for three choices. The second drops 陈思远, who was chosen at the start,
  // leaving 林若溪 and 何静怡.
  await field.click();
  await option('林若溪').click();
  await option('陈思远').click();
  await option('何静怡').click();
  expect(chosen.value).toEqual(['林若溪', '何静怡']);
  await expect.element(field).toHaveValue('林若溪、何静怡');
});

test('options that arrive late leave the user in the field, where they are found by typing', async () => {
  const late = ref(options);
  const { chosen, field } = await showField('陈思远', { options: () => late.value });
  await userEvent.tab();
  await expect.element(field).toHaveFocus();
  // Thirty options turn the field into one that can be typed in, though showSearch is not set.
  // Neither the focus nor the name may be lost, even though 陈思远 is not among the new options.
  late.value = Array.from({ length: 30 }, (_, nth) => ({ label: `同事${nth}`, value: `${nth}` }));
  await expect.element(field).toHaveValue('陈思远');
  await expect.element(field).toHaveFocus();
  // Only one label contains 同事29, so Enter needs no arrow keys.
  await userEvent.keyboard('同事29{Enter}');
  expect(chosen.value).toBe('29');
});

test('of thousands only those around what is looked at are drawn', async () => {
  const customers = Array.from({ length: 5000 }, (_, nth) => ({
    label: `客户${nth}`,
    value: `${nth}`,
  }));
  const { chosen, field } = await showField('4990', { options: customers, showSearch: true });
  await field.click();
  await expect.element(option('客户4990')).toBeInViewport();
  // The list opens around entry 4990 of 5000, with a small part of the entries in the DOM.
  expect(page.getByRole('option').length).toBeLessThan(300);

  // Scrolling brings those before, and what was in view stays there.
  const list = page.getByRole('listbox').element();
  list.scrollTop = 100;
  await expect.element(option('客户4800')).toBeInTheDocument();
  // Entries added above push the rest down. Had scrollTop stayed near 100, the view would have
  // jumped to other entries, so it must grow by their height.
  expect(list.scrollTop).toBeGreaterThan(1000);

  // This matches all 5000, and the results show from their beginning, so 4990 is not drawn. Adding
  // 4999 then leaves one match.
  await userEvent.keyboard('客户');
  await expect.element(option('客户4990')).not.toBeInTheDocument();
  await userEvent.keyboard('4999');
  await userEvent.keyboard('{Enter}');
  expect(chosen.value).toBe('4999');
});
