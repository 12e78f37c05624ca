/*
 * Draws the status tag in a browser and checks its explanation by pointer, keyboard and accessible
 * description, and its look without an entry.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page, userEvent } from 'vitest/browser';

import { lookupCrmEnum } from '@/shared/crm-enum';

import CrmStatusTag from './CrmStatusTag.vue';

test('the tag explains itself on hover, on keyboard focus and to screen readers', async () => {
  await render(CrmStatusTag, { props: { entry: lookupCrmEnum('leadStatus', 'NEW') } });
  const tag = page.getByText('待跟进', { exact: true });
  const tip = page.getByRole('tooltip');
  // Looked up before any hover: the description must not depend on the tip being open.
  const described = document.querySelector('[aria-describedby]');
  expect(described).toHaveAccessibleDescription('尚待跟进确认的线索。');

  await tag.hover();
  await expect.element(tip).toHaveTextContent('尚待跟进确认的线索。');
  // The pointer stays on the tag, so the tip must close first to show that focus alone opens it
  // again.
  await userEvent.keyboard('{Escape}');
  await expect.element(tip).not.toBeInTheDocument();

  await userEvent.tab();
  await expect.element(tip).toBeVisible();
});

test('without an entry it shows a dash', async () => {
  await render(CrmStatusTag);
  await expect.element(page.getByText('—')).toBeVisible();
});
