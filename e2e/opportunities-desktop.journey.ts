/*
 * Plays the desktop work on opportunities, and on the contacts of a shared customer, through the
 * browser. Several tests set the page against a gateway that has moved on: an answer is lost, a
 * customer is added, another administrator saves first or a share ends. They then check that the
 * page notices, keeps what was typed and gets to the right state after a refresh or a second try.
 * Direct changes to the gateway come after the page has loaded the older state.
 */
import type { Page } from '@playwright/test';

import { customerBook } from '../gateway/services/customers/customer-book';
import { expect, staff, test } from './fixtures';
import { act, button, dialog, row } from './questions';

const unconfirmed = '操作未确认，请刷新检查最新资料，系统不会自动重发。';
/**
 * Both the opportunity list and the customer list show this customer, so waiting for its row tells
 * that either one has loaded.
 */
const busy = '杭州云杉精密仪器有限公司';

test('an opportunity whose answer was lost is found by refreshing, and made once', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/opportunities');
  await button(page, '新增').click();
  const drawer = dialog(page, '新增商机');
  const fill = async (name: string) => {
    await drawer.getByRole('button', { name: '选择客户' }).click();
    await page.getByPlaceholder('搜索客户名称').fill('云杉精密仪器有限公司');
    await dialog(page, '选择所属客户')
      .getByRole('button', { name: `${busy} 可建立` })
      .click();
    await drawer.getByLabel('商机名称').fill(name);
    await drawer.getByLabel('预计金额').fill('360000');
  };
  await fill('洁净室改造');
  // The opportunity is stored although the drawer can merely say that the outcome is unknown.
  // After the drawer is given up, adding stays disabled until a refresh, so nobody enters the same
  // one again unseen.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: '/crm-api/v1/opportunities' });
  await drawer.getByRole('button', { name: '保存' }).click();
  await expect(drawer.getByText(unconfirmed)).toBeVisible();
  await drawer.getByRole('button', { name: '关闭' }).click();
  await page
    .getByRole('dialog')
    .filter({ hasText: '放弃' })
    .getByRole('button', { name: '确认' })
    .click();
  await expect(drawer).toBeHidden();
  await expect(button(page, '新增')).toBeDisabled();
  await button(page, '刷新').click();
  await expect(row(page, '洁净室改造')).toHaveCount(1);

  await button(page, '新增').click();
  // The leading space must not get round the check for duplicates: the refusal names the stored
  // opportunity without it, and the amount stays in the form.
  await fill(' 洁净室改造');
  await drawer.getByRole('button', { name: '保存' }).click();
  await expect(drawer.getByText(/^该客户已有同名未结束商机“洁净室改造”，/)).toBeVisible();
  await expect(drawer.getByLabel('预计金额')).toHaveValue('360000');
});

test('an opportunity can be made for a customer that is newer than the open page', async ({
  gateway,
  page,
  signIn,
}) => {
  const name = '义乌新客贸易有限公司';
  const link = (to: string) => page.getByRole('link', { exact: true, name: to });
  await signIn('sales');
  await page.goto('/#/sales/opportunities');
  await expect(row(page, busy).first()).toBeVisible();
  await link('客户').click();
  await expect(row(page, busy).first()).toBeVisible();
  const draft = { customerNumber: 'KH-1', name, ownerUserId: staff.sales.id };
  // Created after both lists were on screen, so neither of them can hold this customer. The picker
  // has to ask the gateway again to find it.
  gateway.part(customerBook).create(staff.sales, draft, { reason: '', requestId: '' });
  await link('商机').click();
  await button(page, '新增').click();
  const drawer = dialog(page, '新增商机');
  await drawer.getByRole('button', { name: '选择客户' }).click();
  await page.getByPlaceholder('搜索客户名称').fill('义乌');
  await dialog(page, '选择所属客户')
    .getByRole('button', { name: `${name} 可建立` })
    .click();
  await expect(drawer.getByLabel('所属客户')).toHaveValue(name);
});

test('a written checklist carries an opportunity into its next stage', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto('/#/sales/opportunities?status=PROSPECTING');
  // Row 0 is the header, so this reads the second cell of the first opportunity. The name is kept
  // because the row is looked up again under another status once the stage has changed.
  const name = (await page.getByRole('row').nth(1).getByRole('cell').nth(1).textContent()) ?? '';
  await act(page, name, '推进阶段');
  const stage = dialog(page, '推进商机阶段');
  await expect(stage.getByText('需求确认阶段请填写至少10个字符的详细需求。')).toBeVisible();
  // These 14 characters pass the minimum of 10 that the hint asks for.
  await stage.getByLabel('详细需求').fill('两台桥式测量机，含安装与培训');
  await stage.getByRole('button', { name: 'AI创建需求确认清单 (.xlsx)' }).click();
  await expect(stage.getByRole('combobox', { name: /^需求确认单/ })).toHaveValue(/需求确认清单-V1/);
  await stage.getByRole('button', { name: '预览 Excel' }).click();
  await expect(page.getByText('工作表：需求确认清单')).toBeVisible();
  // Closes the preview; the stage dialog beneath it must stay open for the steps that follow.
  await page.keyboard.press('Escape');
  await stage.getByRole('checkbox').check();
  await stage.getByRole('button', { exact: true, name: '确认' }).click();
  await expect(page.getByText('操作已完成。').first()).toBeVisible();

  await page.goto(`/#/sales/opportunities?status=QUALIFICATION`);
  await act(page, name, '阶段历史');
  await expect(dialog(page, '商机阶段历史').getByText('初步接洽 → 需求确认')).toBeVisible();
});

test('of two administrators who set the gates, the second is refused once and keeps the ticks', async ({
  browser,
  page,
  server,
  signIn,
}) => {
  // Two administrators need two sessions, hence a context of its own. It is given the base URL so
  // that the relative addresses below work in it too.
  const other = await (await browser.newContext({ baseURL: server.origin })).newPage();
  await signIn('tenantAdmin');
  await signIn('everything', other);
  const settings = (at: Page) => dialog(at, '商机推进设置');
  // Both open the settings and clear the tick before either one saves, so the second holds an
  // outdated state when its turn comes.
  for (const at of [page, other]) {
    await at.goto('/#/sales/opportunities');
    await button(at, '商机推进设置').click();
    await settings(at).getByLabel('方案报价：必须提供方案附件').uncheck();
  }
  await settings(page).getByRole('button', { name: '确认' }).click();
  await expect(settings(page)).toBeHidden();
  await settings(other).getByRole('button', { name: '确认' }).click();
  await expect(settings(other).getByRole('alert')).toContainText('您填写的内容仍在');
  await expect(settings(other).getByLabel('方案报价：必须提供方案附件')).not.toBeChecked();
  // Nothing is ticked again: the same confirmation now goes through, so the refusal must have left
  // the dialog ready to save over the newer settings.
  await settings(other).getByRole('button', { name: '确认' }).click();
  await expect(settings(other)).toBeHidden();

  await page.goto('/#/sales/opportunities?status=QUALIFICATION');
  await page.getByRole('row').nth(1).getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { name: '推进阶段' }).click();
  const stage = dialog(page, '推进商机阶段');
  // The visible quotation field comes first because it proves that the form is drawn; a check for
  // something hidden would also pass on an empty dialog.
  await expect(stage.getByRole('combobox', { name: '报价单附件' })).toBeVisible();
  await expect(stage.getByRole('combobox', { name: '方案附件' })).toBeHidden();
});

test('contacts: a new number shows masked in its row, and not after the share ends', async ({
  gateway,
  page,
  signIn,
}) => {
  const customers = gateway.part(customerBook);
  const shared = customers
    .ofTenant(staff.sales.tenantId)
    .find(({ ownerUserId }) => ownerUserId === staff.colleague.id);
  if (!shared) throw new Error('No customer to share');
  // The customer belongs to a colleague, so the sales user's right to edit its contacts rests on
  // this share.
  customers.setShare(shared, staff.colleague, staff.sales.id, 'EDIT');
  await signIn('sales');
  await page.goto(`/#/sales/contacts?customerId=${shared.id}`);
  const first = page.getByRole('row').nth(1);
  await first.getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { name: '联系方式' }).click();
  const points = dialog(page, '联系方式管理');
  await points.getByRole('button', { exact: true, name: '新增' }).click();
  const entry = dialog(page, '新增联系方式');
  await entry.getByLabel('完整新值').fill('13911112222');
  await entry.getByLabel('设为同类型主要联系方式').check();
  await entry.getByRole('button', { name: '保存联系方式' }).click();
  // An asterisk must follow 139 directly, so the full number 13911112222 would not match.
  await expect(first.getByText(/手机 · 139\*+/)).toBeVisible();

  // Null ends the share while the dialog is still open, so the refresh is the first step to meet
  // the lost right.
  customers.setShare(shared, staff.colleague, staff.sales.id, null);
  await points.getByRole('button', { name: '刷新' }).click();
  await expect(page.getByText('权限或对象状态变化，请关闭窗口并刷新。').first()).toBeVisible();
});
