import { expect, phone, test } from './fixtures';

test('a start without an answer says so, and the reload leads on', async ({
  gateway,
  page,
  signIn,
}) => {
  gateway.fail({ kind: 'status', path: '/admin/user/info', status: 500 });
  await signIn('sales');
  await page.goto('/#/overview');
  await expect(page.getByRole('heading', { name: '页面没有打开' })).toBeVisible();
  await page.getByRole('button', { name: '重新加载' }).click();
  await expect(page.getByRole('heading', { name: '页面没有打开' })).toBeHidden();
  await expect(page).toHaveTitle('今日经营 - Corvane CRM');
});

test('a network that is lost during the start leaves no empty window', async ({ page, signIn }) => {
  await signIn('sales');
  await page.route('**/admin/user/info', async (route) => {
    await page.route('**/assets/**', (script) => script.abort());
    await route.abort();
  });
  await page.goto('/#/overview');
  await expect(page.getByRole('heading', { name: '无法连接服务器' })).toBeVisible();
  await page.unrouteAll();
  await page.getByRole('button', { name: '重新加载' }).click();
  await expect(page).toHaveTitle('今日经营 - Corvane CRM');
});

test.describe('on a phone', () => {
  test.use(phone);

  test('a page whose script does not arrive is offered again once the network is back', async ({
    context,
    page,
    signIn,
  }) => {
    await signIn('sales');
    await page.goto('/#/overview');
    await expect(page).toHaveTitle('今日经营 - Corvane CRM');
    await context.setOffline(true);
    await page.goto('/#/mobile/features');
    await expect(page.getByRole('heading', { name: '无法连接服务器' })).toBeVisible();
    await context.setOffline(false);
    await expect(page.getByRole('heading', { name: '无法连接服务器' })).toBeHidden();
    await expect(page).toHaveURL(/#\/mobile\/features$/);
  });
});
