/*
 * Changes which pages a salesperson may open while that person is signed in, and checks how the
 * browser follows. The grant is altered directly in the gateway, which leaves the open window
 * unaware of it. The window learns of it when its user asks for a refresh, or through comeBack,
 * which lets time pass and then focuses the window. Pages being added, pages being withdrawn, and
 * text typed on a withdrawn page are tried on the desk and again on a phone.
 */
import type { Page } from '@playwright/test';

import { grant } from '../gateway/core/pages';
import type { GatewayInstance } from '../gateway/core/types';
import type { Time } from './fixtures';
import { expect, phone, staff, test } from './fixtures';
import { button, field, tab, title } from './questions';

/**
 * The starting grant of the tests here unless they call grantSales before signing in. It holds
 * customers but not leads, so one can be withdrawn and the other added.
 */
const first = ['/overview', '/sales/customers', '/office/tasks'];
test.use({ granted: { sales: first } });

/**
 * Replaces the whole list instead of adding to it, so a caller must repeat the pages that are to
 * stay. Nothing is sent to the browser; the change shows once navigation is read again.
 */
function grantSales(gateway: GatewayInstance, paths: string[]) {
  for (const user of gateway.users) if (user.id === staff.sales.id) user.pages = grant(paths);
}

/** To a window that was out of sight for a while */
async function comeBack(page: Page, time: Time) {
  await time.pass(6 * 60 * 1000);
  // Waiting starts before the focus event, because an answer that arrived before anyone listened
  // would be missed and the test would hang until its timeout.
  const read = page.waitForResponse('**/crm-api/v1/navigation');
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await read;
}

test('a page is granted while its user works, and another withdrawn', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/leads');
  await expect(page.getByRole('heading', { name: '无法访问' })).toBeVisible();
  // Nothing was granted yet, so this first refresh must say that nothing changed. The same button
  // then opens the page once the grant is wider.
  await button(page, '刷新授权').click();
  await expect(page.getByText('授权没有变化，如需开通请联系管理员。')).toBeVisible();
  grantSales(gateway, [...first, '/sales/leads']);
  await button(page, '刷新授权').click();
  await expect(button(page, '新增')).toBeEnabled();
  await expect(tab(page, '线索')).toBeVisible();

  // What was typed on a page that is withdrawn stays until its user leaves it.
  await page.goto('/#/sales/customers');
  await button(page, '编辑').first().click();
  await field(page, '客户名称').fill('改到一半的名字');
  // Leaves out customers, whose form is open with unsaved text, and keeps leads.
  grantSales(gateway, ['/overview', '/sales/leads', '/office/tasks']);
  await comeBack(page, time);
  await expect(field(page, '客户名称')).toHaveValue('改到一半的名字');
  // Saving is refused for want of the right, and the refusal must not cost the typed name either.
  await button(page, '保存').click();
  await expect(page.getByText('权限').first()).toBeVisible();
  await expect(field(page, '客户名称')).toHaveValue('改到一半的名字');
  await button(page, '取消').click();
  await button(page, '确认').click();
  // Only now, with the form given up, may the next reading of navigation close the page and remove
  // its tab.
  await comeBack(page, time);
  await expect(page.getByRole('heading', { name: '无法访问' })).toBeVisible();
  await expect(tab(page, '客户')).toBeHidden();
});

test('no reminder leads to a page that is not granted', async ({ gateway, page, signIn }) => {
  grantSales(gateway, ['/sales/reminders', '/sales/workbench']);
  await signIn('sales');
  await page.goto('/#/sales/reminders');
  // Waiting for a loaded reminder comes first: a count of zero would also hold on a page that is
  // still empty.
  await expect(button(page, '忽略').first()).toBeVisible();
  await expect(button(page, '查看记录')).toHaveCount(0);
  await page.goto('/#/sales/workbench');
  await tab(page, '补充业务提醒').click();
  await expect(button(page, '查看').first()).toBeVisible();
  await expect(button(page, '关联记录')).toHaveCount(0);
});

test.describe('on a phone', () => {
  test.use(phone);

  test('a page is granted while its user works', async ({ gateway, page, signIn }) => {
    await signIn('sales');
    await page.goto('/#/sales/leads');
    await expect(title(page, '无法访问')).toBeVisible();
    grantSales(gateway, [...first, '/sales/leads']);
    await button(page, '刷新授权').click();
    await expect(title(page, '线索')).toBeVisible();
    await expect(button(page, '新增线索')).toBeVisible();
  });

  test('a withdrawn page gives way, though not before what was typed there', async ({
    gateway,
    page,
    signIn,
    time,
  }) => {
    grantSales(gateway, [...first, '/sales/leads']);
    await signIn('sales');
    await page.goto('/#/sales/leads');
    await expect(title(page, '线索')).toBeVisible();
    // Nothing was typed on leads, so here the page gives way at the next reading.
    grantSales(gateway, first);
    await comeBack(page, time);
    await expect(title(page, '无法访问')).toBeVisible();

    await page.goto('/#/sales/customers');
    await button(page, '新增客户').click();
    const name = field(page, '客户名称');
    await name.fill('写到一半的客户');
    grantSales(gateway, ['/overview', '/office/tasks']);
    await comeBack(page, time);
    await expect(name).toHaveValue('写到一半的客户');
    await button(page, /^返回/).click();
    await button(page, '放弃修改').click();
    // Customers was withdrawn while the form was open. The first round grants it again and the
    // second withdraws it with nothing typed, which must lead back to the workbench with a notice.
    for (const paths of [first, ['/overview', '/office/tasks']]) {
      grantSales(gateway, paths);
      await comeBack(page, time);
    }
    await expect(page.getByText('部分功能已调整，已为您回到工作台')).toBeVisible();
    await expect(title(page, '今日经营')).toBeVisible();
  });
});
