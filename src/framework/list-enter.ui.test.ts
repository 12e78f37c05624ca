/*
 * Checks in a browser that the first Enter only opens a closed select and that a later one
 * chooses.
 */
import { Select } from 'ant-design-vue';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page, userEvent } from 'vitest/browser';

import { openListsByEnter } from './list-enter';

test('Enter opens a list and chooses only with the next press', async () => {
  openListsByEnter();
  const onChange = vi.fn();
  const options = ['林若溪', '陈思远'].map((name) => ({ label: name, value: name }));
  await render(Select, { props: { onChange, options } });
  const list = page.getByRole('combobox');
  (list.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(list).toHaveAttribute('aria-expanded', 'true');
  expect(onChange).not.toHaveBeenCalled();
  // The opened list has its first entry active, so ArrowDown moves on to the second. Enter on an
  // open list is let through to the control, which chooses 陈思远.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(list).toHaveAttribute('aria-expanded', 'false');
  expect(onChange.mock.calls.map(([value]) => value)).toEqual(['陈思远']);
});
