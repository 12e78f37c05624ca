/*
 * Follows leads on a phone through failures: a number not saved, answers lost, a colleague's
 * change in between, and a deletion or conversion that went through although an error came back.
 * Most journeys sign in, pick or prepare a lead in the gateway's book, set one fault and then act
 * through the page. What counts is that the page offers a look at the real state and that nothing
 * is stored twice. Leads are taken from the signed-in salesperson's own, as the page has to show
 * them.
 */
import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { customerBook } from '../gateway/services/customers/customer-book';
import { leadBook } from '../gateway/services/leads/lead-book';
import type { StoredLead } from '../gateway/services/leads/lead-book';
import { expect, phone, staff, test } from './fixtures';
import { button, field, title } from './questions';
import { show } from './window-sight';

test.use(phone);

/**
 * Returns the book's own records, so a change to one of them is what the page reads next.
 */
function leadsOf(gateway: GatewayInstance, test: (stored: StoredLead) => boolean) {
  return gateway
    .part(leadBook)
    .ofTenant(staff.sales.tenantId)
    .filter((stored) => stored.lead.ownerUserId === staff.sales.id && test(stored));
}

/** Ready to become a customer */
function confirmedLead(gateway: GatewayInstance) {
  const [stored] = leadsOf(gateway, ({ lead }) => lead.status === 'NEW');
  if (!stored) throw new Error('No lead to work with');
  // Written straight into the book, which skips the confirmation in the page. Call this before the
  // lead is opened, or the page still shows it as new and offers no conversion.
  stored.lead.status = 'QUALIFIED';
  return stored;
}

async function refresh(page: Page) {
  await page.getByRole('banner').getByRole('button', { name: '更多操作' }).click();
  await page.getByRole('menuitem', { name: '刷新' }).click();
}

/**
 * Ends with the press on 保存 and waits for nothing, because the outcome depends on the fault the
 * caller has set before.
 */
async function fillNewLead(page: Page, name: string) {
  await page.goto('/#/sales/leads');
  await button(page, '新增线索').click();
  await field(page, '线索名称').fill(name);
  await field(page, '手机号').fill('13861204477');
  await field(page, '使用目的和修改依据').fill('客户来电咨询');
  await button(page, '保存').click();
}

test('a new lead whose number was not saved asks for it; in plain it goes with the app', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  // Hits only the request for the number, which follows the creation. The lead therefore exists,
  // and the page may ask again for the number but not create a second lead.
  gateway.fail({ kind: 'status', method: 'PUT', path: /contact-values$/, status: 503 });
  await fillNewLead(page, '昆山启明 · 视觉检测');
  await expect(title(page, '昆山启明 · 视觉检测')).toBeVisible();
  await expect(page.getByText(/^线索已建立，联系方式未保存。/)).toBeVisible();
  await button(page, '填写联系方式').click();
  // The number typed in the first form is carried over, so the user only has to save again.
  await expect(field(page, '新手机号')).toHaveValue('13861204477');
  await button(page, '保存').click();
  await expect(page.getByText('联系方式已更新，列表仅显示掩码。')).toBeVisible();
  await expect(page.getByText(/^线索已建立，联系方式未保存。/)).toBeHidden();

  await button(page, '查看明文').click();
  const sheet = page.getByRole('dialog', { name: '查看授权联系方式' });
  await field(page, '使用目的和修改依据').fill('回电确认演示时间');
  await sheet.getByRole('button', { name: '查看明文' }).click();
  await expect(sheet.getByText('13861204477')).toBeVisible();
  await expect(sheet.getByRole('link', { name: '拨打手机号' })).toBeVisible();
  // Puts the page out of sight, as when the user turns to another app. The plain number has to go
  // at once and not come back by itself.
  await show(page, false);
  await expect(sheet.getByText(/^应用切到后台时已隐藏明文。/)).toBeVisible();
  await expect(sheet.getByText('13861204477')).toBeHidden();
});

test('a new lead whose answer got lost exists once, with its number', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /lead-records$/ });
  await fillNewLead(page, '昆山启明 · 视觉检测');
  await button(page, '刷新核对').click();
  await expect(title(page, '昆山启明 · 视觉检测')).toBeVisible();
  const created = leadsOf(gateway, ({ lead }) => lead.name === '昆山启明 · 视觉检测');
  // One entry with the number proves two things: the lost answer led to no second lead, and the
  // number was still saved after the look.
  expect(created.map(({ contactValues }) => contactValues.mobile)).toEqual(['13861204477']);
});

test('a lead that a colleague changed is converted at the second try', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  const stored = confirmedLead(gateway);
  await page.goto(`/#/sales/leads?entityId=${stored.lead.id}`);
  await button(page, '转客户').click();
  await field(page, '联系人角色（可选）').fill('采购负责人');
  // Changed only now, with the sheet already open, so that the page sends its command on the
  // strength of an outdated lead.
  stored.control.intention = '预算已获批';
  gateway.part(leadBook).touch(stored);
  await button(page, '确认转客户').click();
  await expect(page.getByText('线索或任务状态已变化，请刷新后重新确认。')).toBeVisible();
  await button(page, '取消').click();
  await refresh(page);
  await expect(page.getByText('预算已获批')).toBeVisible();
  await button(page, '转客户').click();
  // The role typed before the refused attempt has outlived both the closed sheet and the refresh.
  await expect(field(page, '联系人角色（可选）')).toHaveValue('采购负责人');
  await button(page, '确认转客户').click();
  await expect(page.getByRole('heading', { name: '已转为客户' })).toBeVisible();
  await button(page, '查看客户').click();
  await expect(page.getByText(`主联系人 ${stored.control.contactName}`).first()).toBeVisible();
});

test('a lead that was deleted although the service failed is found deleted', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  const [stored] = leadsOf(gateway, ({ lead }) => lead.status === 'NEW');
  await page.goto(`/#/sales/leads?entityId=${stored?.lead.id}`);
  await button(page, '更多记录操作').click();
  await button(page, '删除').click();
  // The service deletes the lead and then answers 503, so the page cannot tell from the answer
  // what happened. It is set after the lead was opened, just ahead of the deletion.
  gateway.fail({ kind: 'status-after', method: 'POST', path: /management-action$/, status: 503 });
  // The dialog opened last is the one that asks; the exact name keeps out longer labels that
  // contain 删除.
  await page.getByRole('dialog').last().getByRole('button', { exact: true, name: '删除' }).click();
  await button(page, '刷新核对').click();
  await expect(page.getByText(/^线索已删除，可在保留期内恢复/)).toBeVisible();
  await expect(button(page, '恢复')).toBeVisible();
});

test('a lead makes no second customer of the same name unasked', async ({
  gateway,
  page,
  signIn,
}) => {
  const { customers } = gateway.part(customerBook);
  const [customer] = [...customers.values()].filter(
    ({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'ACTIVE',
  );
  const name = customer?.name ?? '';
  // Counts anew at each call. The journey expects 1 while nothing is decided and 2 after the user
  // insisted on another customer.
  const count = () => [...customers.values()].filter((known) => known.name === name).length;
  await signIn('sales');
  await page.goto(`/#/sales/leads?entityId=${confirmedLead(gateway).lead.id}`);
  await button(page, '转客户').click();
  await field(page, '客户名称').fill(name);
  // Fails the search for customers of the same name. The page must then stop, since going on would
  // create the second customer without having asked.
  gateway.fail({ kind: 'status', path: /conversion-targets$/, status: 500 });
  await button(page, '确认转客户').click();
  await expect(page.getByText(/^服务暂时不可用，请稍后重试/)).toBeVisible();
  // The first press ended at the failed search; this one finds the customer and asks. 返回修改 leaves
  // the count at 1, and only 仍要另建 after a further press raises it to 2.
  await button(page, '确认转客户').click();
  await button(page, '返回修改').click();
  expect(count()).toBe(1);
  await button(page, '确认转客户').click();
  await button(page, '仍要另建').click();
  await expect(page.getByRole('heading', { name: '已转为客户' })).toBeVisible();
  expect(count()).toBe(2);
});

test('a conversion whose answer got lost waits for a look, even with the sheet closed', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  const { lead } = confirmedLead(gateway);
  await page.goto(`/#/sales/leads?entityId=${lead.id}`);
  await button(page, '转客户').click();
  // The conversion is stored although the answer is 503, so a second attempt could create the
  // customer twice.
  gateway.fail({ kind: 'status-after', method: 'POST', path: /workflow-action$/, status: 503 });
  await button(page, '确认转客户').click();
  await expect(page.getByText('服务暂时不可用，提交未确认。')).toBeVisible();
  // Closing the sheet and refreshing must not make the page forget the open question; it still
  // shows that the result has to be looked up.
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).last().click();
  await refresh(page);
  await expect(page.getByText('转客户结果未核对')).toBeVisible();
  await button(page, '刷新核对').click();
  await expect(page.getByRole('heading', { name: '已转为客户' })).toBeVisible();
  await expect(page.getByText('以客户详情为准')).toBeVisible();
});

test('of the ticked leads those are deleted that can be, though the answer got lost', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/leads');
  // The journey needs three new leads, as the button pressed later names that number.
  const ticked = leadsOf(gateway, ({ lead }) => lead.status === 'NEW').slice(0, 3);
  await page.getByRole('banner').getByRole('button', { name: '更多操作' }).click();
  await page.getByRole('menuitem', { name: '批量选择' }).click();
  for (const { lead } of ticked) {
    await page.getByRole('checkbox', { name: `选择：${lead.name}` }).check();
  }
  // Turns one lead into a converted one after it was ticked, while the page still takes it for
  // new. Of the 3 sent, 2 are deleted and 1 stays, which is what the final message must say.
  Object.assign(ticked[0]?.lead ?? {}, { status: 'CONVERTED' });
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /execute$/ });
  await button(page, '删除选中的 3 条线索').click();
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  // The answer with the counts was lost, so the numbers shown after this press come from looking
  // the task up.
  await button(page, '刷新核对').click();
  await expect(
    page.getByText('已删除 2 条线索，1 条未删除（状态已变化或不能删除），请刷新后核对。'),
  ).toBeVisible();
});
