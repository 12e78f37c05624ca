/*
 * Fills in a new announcement in the browser, addresses it to all staff with one press, saves it
 * as a draft and looks it up in the gateway's content book.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { h } from 'vue';

import { staff } from '@gateway/core/people';
import { contentBook } from '@gateway/services/office-content/content-book';

import { openPage } from '@/testing/open-page';
import { button, dialog } from '@/testing/questions';

import ContentRecords from './ContentRecords.vue';

const Announcements = { render: () => h(ContentRecords, { kind: 'ANNOUNCEMENT' }) };

test('an announcement goes to the whole enterprise at once', async () => {
  const user = staff.tenantAdmin;
  const { gateway } = await openPage(Announcements, { path: '/office/announcements', user });
  await button('新增').click();
  await page.getByRole('textbox', { name: '标题' }).fill('年会安排');
  await page.getByRole('textbox', { name: '正文' }).fill('周五下午全体参加。');
  // The pattern asks for exactly three digits, so the button matches only with 100 to 999 people.
  await button(/^选择全部 \d{3} 人$/).click();
  await button('保存草稿').click();
  // Waiting for the dialog keeps the test from looking into the book straight after the click.
  await expect.element(dialog('查看公告与通知')).toBeVisible();
  const saved = gateway
    .part(contentBook)
    .of(user)
    .find(({ title }) => title === '年会安排');
  expect(saved?.recipients.length).toBeGreaterThan(100);
});
