import { grant } from '../gateway/core/pages';
import type { GatewayInstance } from '../gateway/core/types';
import { expect, phone, staff, test } from './fixtures';
import { button, field, tab, title } from './questions';

const first = ['/overview', '/sales/customers', '/office/tasks'];
test.use({ granted: { sales: first } });

const sixMinutes = 6 * 60 * 1000;

function grantSales(gateway: GatewayInstance, paths: string[]) {
  for (const user of gateway.users) if (user.id === staff.sales.id) user.pages = grant(paths);
}

test('a page is granted while its user works, and another withdrawn', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  const comeBack = async () => {
    await time.pass(sixMinutes);
    const read = page.waitForResponse('**/crm-api/v1/navigation');
    await page.evaluate(() => window.dispatchEvent(new Event('focus')));
    await read;
  };
  await signIn('sales');
  await page.goto('/#/sales/leads');
  await expect(page.getByRole('heading', { name: '无法访问' })).toBeVisible();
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
  grantSales(gateway, ['/overview', '/sales/leads', '/office/tasks']);
  await comeBack();
  await expect(field(page, '客户名称')).toHaveValue('改到一半的名字');
  await button(page, '保存').click();
  await expect(page.getByText('权限').first()).toBeVisible();
  await expect(field(page, '客户名称')).toHaveValue('改到一半的名字');
  await button(page, '取消').click();
  await button(page, '确认').click();
  await comeBack();
  await expect(page.getByRole('heading', { name: '无法访问' })).toBeVisible();
  await expect(tab(page, '客户')).toBeHidden();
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
});
