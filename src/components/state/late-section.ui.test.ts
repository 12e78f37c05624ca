/*
 * Renders a late section beside an input, lets its loader fail twice and then succeed, and checks
 * that only the section's own place changes.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-vue';
import { h } from 'vue';

import { lateSection } from './late-section';

test('a section whose script is gone is asked for again in its place', async () => {
  let gone = true;
  const Section = lateSection(async () => {
    if (gone) throw new TypeError('Failed to fetch dynamically imported module');
    return Promise.resolve({ default: (props: { of: string }) => h('p', `${props.of}的内容`) });
  });
  const screen = await render(() => [
    h('input', { 'aria-label': '备注' }),
    h(Section, { of: '发布计划' }),
  ]);
  // Typed before the retries, so that a rebuilt page would show by losing it.
  await screen.getByLabelText('备注').fill('还没保存');
  const retry = screen.getByRole('button', { name: '重试' });
  await expect.element(screen.getByRole('alert')).toHaveTextContent(/未能载入/);
  await retry.click();
  // A retry that fails as well must leave the alert and its button for another.
  await expect.element(screen.getByRole('alert')).toBeVisible();
  gone = false;
  await retry.click();
  await expect.element(screen.getByText('发布计划的内容')).toBeVisible();
  await expect.element(screen.getByLabelText('备注')).toHaveValue('还没保存');
});
