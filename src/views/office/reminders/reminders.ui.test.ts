/*
 * Browser tests of the two reminder pages against a simulated gateway: what a row shows must come
 * from the service, even when answers are late, capped or lost. Each test opens a page, then
 * holds, adds or fails something at the gateway before the click or return that meets it.
 */
import { staff } from '@gateway/core/people';
import { salesInbox } from '@gateway/services/reminders/sales-inbox';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { openPage } from '@/testing/open-page';
import { button, row, text } from '@/testing/questions';

import OfficeEventReminders from './OfficeEventReminders.vue';
import SalesReminders from './SalesReminders.vue';

/**
 * Leaving the window and returning makes the sales page read its list again.
 */
function comeBack() {
  window.dispatchEvent(new Event('blur'));
  window.dispatchEvent(new Event('focus'));
}

test('a list read on return neither takes the rows away nor undoes what is read', async () => {
  const { holdAnswer } = await openPage(SalesReminders, { path: '/sales/reminders' });
  // Row 0 is the header.
  const first = page.getByRole('row').nth(1);
  const read = first.getByRole('button', { exact: true, name: '已读' });
  await expect.element(read).toBeVisible();

  // Held before the return, so the list read is still on its way when the row is marked.
  const letThrough = holdAnswer(/\/workbench-notifications$/);
  comeBack();
  await read.click();
  await expect.element(text('提醒已标记为已读')).toBeVisible();
  // The list from before the click arrives only now and must not bring the button back.
  await letThrough();
  await expect.element(read).not.toBeInTheDocument();
  await expect.element(first.getByText('已读', { exact: true })).toBeVisible();
});

test('says when there may be more than the 500 that come, and pages them', async () => {
  const { gateway } = await openPage(SalesReminders, { path: '/sales/reminders' });
  const book = gateway.part(salesInbox);
  const reminders = Array.from({ length: 500 }, (_, nth) => ({
    id: `reminder-${nth}`,
    itemType: 'CONTRACT_EXPIRING',
    reference: `合同 ${nth}`,
    severity: 'INFO' as const,
    status: 'UNREAD' as const,
  }));
  book.add(staff.sales, ...reminders);
  comeBack();
  await expect.element(text(/^已达到 500 条返回上限/)).toBeVisible();
  // The header and a page of 20.
  expect(page.getByRole('row').elements()).toHaveLength(21);
  // The blanks around the words must not matter; the header and one match are left.
  await page.getByRole('textbox', { name: '搜索关联记录' }).fill(' 合同 499 ');
  await expect.element(row('合同 499')).toBeVisible();
  expect(page.getByRole('row').elements()).toHaveLength(2);
});

test('marked as read is what the service says, also after a lost answer', async () => {
  const { gateway } = await openPage(OfficeEventReminders, { path: '/office/event-reminders' });
  const mark = button('标记已读');
  const failure = text(/^提醒可能已失效，未能标记已读。/);
  await expect.element(mark.first()).toBeVisible();
  const read = { method: 'POST', path: /\/read$/ };
  gateway.fail({ ...read, kind: 'status', status: 503 });
  await mark.first().click();
  await expect.element(failure).toBeVisible();
  // After the 503 the row is still unread, so both buttons remain.
  expect(mark.elements()).toHaveLength(2);
  gateway.fail({ ...read, kind: 'lose-answer' });
  await mark.first().click();
  // Here only the answer was lost: the renewed list has one unread row fewer, so no failure is
  // told.
  await expect.poll(() => mark.elements()).toHaveLength(1);
  await expect.element(failure).not.toBeInTheDocument();
});
