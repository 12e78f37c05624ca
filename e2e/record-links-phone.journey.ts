/*
 * Follows addresses that carry a condition, a record or an action into the phone pages, and checks
 * what opens and where going back leads. Conditions in an address narrow a list, while an entityId
 * or an action opens a record or a form and then disappears from the address. Forms with typed
 * text must ask before a new address or a step back drops them. The tests use both the browser's
 * own history and the return button in the page's header, since the two can go wrong separately.
 */
import type { Page } from '@playwright/test';

import { customerBook } from '../gateway/services/customers/customer-book';
import { expect, phone, staff, test } from './fixtures';
import { button, field, title } from './questions';

test.use(phone);

/**
 * The button of the page itself, as opposed to page.goBack(), which is the browser's.
 */
const back = (page: Page) => page.getByRole('banner').getByRole('button', { name: /^返回/ });

test('a figure of the overview opens the customers behind it', async ({ page, signIn }) => {
  // The figure 3 and its time travel in the address, while the length of the list is counted
  // afresh, so the notice may show two different numbers. 01:00 UTC is shown as 09:00, eight hours
  // ahead.
  const figure = (status: string) =>
    `/#/sales/customers?status=${status}&source=overview&metric=customers-active&metricValue=3&asOf=2026-12-18T01:00:00Z`;
  await signIn('manager');
  await page.goto(figure('ACTIVE'));
  const notice = page.getByText(/^来自今日经营：合作中客户，截至 09:00 为 3 个；当前列表共 \d+ 个/);
  await expect(notice).toBeVisible();
  await button(page, '移除条件：业务状态 合作中').click();
  await expect(button(page, '移除条件：业务状态 合作中')).toBeHidden();
  // The page is already open with its condition removed; only the address changes, and its
  // condition must still be applied.
  await page.goto(figure('INACTIVE'));
  await expect(button(page, '移除条件：业务状态 已停用')).toBeVisible();
});

test('a link that narrows a list does so each time it is followed', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto('/#/sales/customers');
  await button(page, '查看：长沙岳麓生物科技有限公司').click();
  const people = button(page, '全部联系人与联系方式');
  const condition = button(page, '移除条件：所属客户 长沙岳麓生物科技有限公司');
  await people.click();
  await condition.click();
  await expect(condition).toBeHidden();
  // Waits for a contact to be listed, so the step back is taken from a list that has loaded.
  await expect(button(page, '查看：张婉清').first()).toBeVisible();
  await page.goBack();
  // The same link as before. The condition removed earlier must not be remembered as already dealt
  // with.
  await people.click();
  await expect(condition).toBeVisible();
});

test('links open a record or a new one, and leave the address', async ({
  gateway,
  page,
  signIn,
}) => {
  const [customer] = gateway.part(customerBook).customers.values();
  await signIn('sales');
  await page.goto(`/#/sales/customers?entityId=${customer?.id}`);
  await expect(title(page, customer?.name ?? '')).toBeVisible();
  // The pattern ends at the path, so it fails while any query is left. A query that stayed would
  // open the record again on reload.
  await expect(page).toHaveURL(/\/sales\/customers$/);
  await back(page).click();
  // With both given, the action counts and the entityId is passed over: a new form opens instead
  // of a search for that record.
  await page.goto('/#/sales/customers?action=create&entityId=12345');
  await expect(title(page, '新增客户')).toBeVisible();
  await expect(page).toHaveURL(/\/sales\/customers$/);
  await back(page).click();

  // Without an answer nobody knows a customer to whom a contact could be added.
  gateway.fail({ kind: 'status', path: /customer-options$/, status: 500 });
  await page.goto('/#/sales/contacts?action=create');
  await expect(page.getByText('当前账号不能新增联系人')).toBeVisible();
  await expect(button(page, '新增联系人')).toBeHidden();
});

test('a new address leads there over an open form, and asks before it drops what was typed', async ({
  gateway,
  page,
  signIn,
}) => {
  // Two customers of the same owner, because the test moves between records that this user can
  // open and edit.
  const [customer, other] = gateway
    .part(customerBook)
    .ofTenant(staff.sales.tenantId)
    .filter(({ ownerUserId }) => ownerUserId === staff.sales.id);
  await signIn('sales');
  await page.goto(`/#/sales/customers?entityId=${customer?.id}`);
  const edit = button(page, '编辑客户');
  await edit.click();
  await page.goto(`/#/sales/customers?entityId=${other?.id}`);
  // Nothing was typed in the form, so the other record opens without a question.
  await expect(title(page, other?.name ?? '')).toBeVisible();

  await edit.click();
  await field(page, '客户名称').fill('只写了一半');
  await page.goto(`/#/sales/customers?entityId=${customer?.id}`);
  // Staying has to keep both the form and its text, although the address had already been changed.
  await button(page, '继续编辑').click();
  await expect(field(page, '客户名称')).toHaveValue('只写了一半');
  await page.goto('/#/sales/contacts');
  await button(page, '放弃修改').click();
  await expect(title(page, '联系人')).toBeVisible();
});

test('back from a page that was opened from outside closes what is open, one step at a time', async ({
  gateway,
  page,
  signIn,
}) => {
  // A customer owned by the user who signs in, so that the button for editing is offered.
  const customer = gateway
    .part(customerBook)
    .ofTenant(staff.sales.tenantId)
    .find(({ ownerUserId }) => ownerUserId === staff.sales.id);
  const name = customer?.name ?? '';
  await signIn('sales');
  await page.goto(`/#/sales/customers?entityId=${customer?.id}`);
  await button(page, '编辑客户').click();
  await field(page, '客户名称').fill('只写了一半');
  // The record was opened by its address, so no list was visited before it. Back must still close
  // the form first, then the record, and end at the list.
  await page.goBack();
  await button(page, '继续编辑').click();
  await expect(field(page, '客户名称')).toHaveValue('只写了一半');
  // The question has to come a second time: having chosen to stay once must not let the next step
  // back through.
  await page.goBack();
  await button(page, '放弃修改').click();
  await expect(title(page, name)).toBeVisible();
  await page.goBack();
  await expect(title(page, '客户')).toBeVisible();
  // The record is now opened from the list, and one step back must lead to the list just the same.
  await button(page, `查看：${name}`).click();
  await expect(title(page, name)).toBeVisible();
  await page.goBack();
  await expect(title(page, '客户')).toBeVisible();
});

test('back from a record leads to where its link was', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto('/#/sales/reminders');
  const reminder = page.getByRole('region', { name: '我的提醒' }).getByRole('article').first();
  const open = reminder.getByRole('button', { name: '去处理' });
  await open.click();
  await expect(title(page, '我的提醒')).toBeHidden();
  // The first return uses the browser's history, the second the header's button. Both must end
  // where the link was.
  await page.goBack();
  await expect(open).toBeVisible();
  await open.click();
  await back(page).click();
  await expect(open).toBeVisible();
});
