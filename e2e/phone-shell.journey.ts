/*
 * Drives the phone layout through what happens to a phone: the page is hidden and shown again, the
 * network goes, hours pass, an answer is lost. The clock is moved by `time` and visibility by
 * `show`, so nothing here waits for real minutes. Several tests change the gateway's books behind
 * the page's back; the new value can then reach the screen only if the page asks again.
 */
import type { Page } from '@playwright/test';

import { staff } from '../gateway/core/people';
import { customerBook } from '../gateway/services/customers/customer-book';
import { salesInbox } from '../gateway/services/reminders/sales-inbox';
import { expect, phone, test } from './fixtures';
import { button, title } from './questions';
import { show } from './window-sight';

test.use(phone);

const tabs = (page: Page) => page.getByRole('navigation', { name: '主导航' });
/**
 * The name is matched as a part of the whole, so a badge text such as ，16 条未读 finds the tab that
 * carries it.
 */
const tab = (page: Page, name: string) => tabs(page).getByRole('button', { name });

test('badges follow the counters every minute, but not while nobody looks', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  const inbox = gateway.part(salesInbox);
  // Each call makes a new id, so the reminders count separately: 16 becomes 17 and then 18.
  const remind = () =>
    inbox.add(staff.everything, {
      id: crypto.randomUUID(),
      itemType: 'FOLLOW_UP_DUE',
      reference: '云杉精密',
      severity: 'INFO',
      status: 'UNREAD',
    });
  await signIn('everything');
  await page.goto('/');
  await expect(tab(page, '，16 条未读')).toBeVisible();
  await expect(tab(page, ' 项待办')).toBeVisible();

  remind();
  await time.pass(60_000);
  await expect(tab(page, '，17 条未读')).toBeVisible();

  // Hidden before the next reminder is added; otherwise a poll of the visible page could already
  // count it.
  await show(page, false);
  remind();
  // By then the access token has run out.
  await time.pass(60 * 60_000);
  // The inbox holds 18 by now. An hour of polling would have shown it, so the old number proves
  // that the hidden page did not update its badge.
  await expect(tab(page, '，17 条未读')).toBeVisible();
  // No more time passes after this: being shown must itself set off the reading, and the page has
  // to get past its expired token to do so.
  await show(page, true);
  await expect(tab(page, '，18 条未读')).toBeVisible();

  await tab(page, '消息').click();
  await expect(page.getByRole('button', { name: '通知 14' })).toBeVisible();
});

test('after a night the lists tell of today, also those behind other tabs, and so does an open record', async ({
  context,
  gateway,
  page,
  signIn,
  time,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/customers');
  const name = '长沙岳麓生物科技有限公司';
  // The customers, the calendar and the workbench are each opened and waited for, so that all
  // three hold yesterday's content when the night begins.
  await expect(button(page, `查看：${name}`)).toBeVisible();
  await page.goto('/#/office/calendar');
  await expect(page.getByRole('heading', { name: '今天 · 12 月 18 日' })).toBeVisible();
  await page.goto('/#/sales/workbench');
  await expect(page.getByText(/截至 09:30$/)).toBeVisible();

  await show(page, false);
  const customers = gateway.part(customerBook).ofTenant(staff.sales.tenantId);
  const customer = customers.find((known) => known.name === name);
  if (customer) customer.name = '岳麓生物';
  await context.setOffline(true);
  // The workbench was read at 09:30, and 23 hours later it is 08:30 on the next day, which gives
  // both the new time and the 19th below.
  await time.pass(23 * 60 * 60_000);
  // The phone wakes before its network does.
  await show(page, true);
  // The page is shown while still offline, so a reading tried at that moment fails; the return of
  // the network has to bring another.
  await context.setOffline(false);
  await expect(page.getByText(/截至 08:30$/)).toBeVisible();
  await page.goto('/#/sales/customers');
  // The customers were loaded under the old name and left behind another page. Finding the new
  // name shows that this list was read again too.
  await button(page, '查看：岳麓生物').click();
  await expect(title(page, '岳麓生物')).toBeVisible();
  await show(page, false);
  // The name is set back while the record is open and the page hidden, to see that an open record
  // is refreshed like a list.
  if (customer) customer.name = name;
  await time.pass(10 * 60_000);
  await show(page, true);
  await expect(title(page, name)).toBeVisible();
  await page.goto('/#/office/calendar');
  await expect(page.getByRole('heading', { name: '今天 · 12 月 19 日' })).toBeVisible();
});

test('a lost network is told, and its return', async ({ context, page, signIn }) => {
  await signIn('sales');
  await page.goto('/');
  await expect(title(page, '今日经营')).toBeVisible();
  const banner = page.getByText('网络已断开，内容可能不是最新，联网后再保存。');
  await context.setOffline(true);
  await expect(banner).toBeVisible();
  await context.setOffline(false);
  await expect(banner).toBeHidden();
  await expect(page.getByText('网络已恢复')).toBeVisible();
});

test('every page is found by its name, and back leads where the user came from', async ({
  page,
  signIn,
}) => {
  await signIn('everything');
  await page.goto('/#/mobile/features');
  // The spaces around the word must not count in the search.
  await page.getByRole('searchbox', { name: '搜索功能' }).fill(' 流程 ');
  await page.getByRole('button', { name: /^流程管理/ }).click();
  await expect(title(page, '流程管理')).toBeVisible();
  await page.getByRole('button', { name: '返回全部功能' }).click();
  await page.getByRole('searchbox', { name: '搜索功能' }).fill('没有这个');
  await expect(page.getByText('没有符合条件的功能，请调整查询条件')).toBeVisible();

  await page.getByRole('button', { name: '返回我的' }).click();
  await tab(page, '客户').click();
  await page.getByRole('button', { exact: true, name: '联系人' }).click();
  await expect(title(page, '联系人')).toBeVisible();
  await tab(page, '工作台').click();
  await tab(page, '客户').click();
  // The tab leads back to the contacts, the page last open under it, and not to the customers it
  // started with.
  await expect(title(page, '联系人')).toBeVisible();
});

test('a page sent to the computer arrives once, even when the answer is lost', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('everything');
  await page.goto('/#/settings/business');
  await page.getByRole('button', { name: '发送到电脑' }).click();
  const sheet = page.getByRole('dialog', { name: '发送到电脑' });
  // The reminder is stored although its answer never arrives, so the page has to call the result
  // unknown and offer to send again.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /desktop-links$/ });
  await sheet.getByRole('button', { name: '发到我的电脑端提醒' }).click();
  await expect(sheet.getByText('结果未知，请先在电脑上登录后', { exact: false })).toBeVisible();
  await sheet.getByRole('button', { name: '重新发送到我的电脑端提醒' }).click();
  await expect(page.getByText('已发到你的电脑端提醒')).toBeVisible();
  await expect(sheet).toBeHidden();

  const sent = gateway.part(salesInbox).of(staff.everything);
  // Two presses, one reminder: the second sending must be recognised as the first one repeated.
  expect(sent.filter(({ linkPath }) => linkPath === '/settings/business')).toHaveLength(1);
});
