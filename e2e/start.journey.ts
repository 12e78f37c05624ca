/*
 * Checks what a user sees while the app starts and when parts of the start fail: the user's data,
 * the network, or a single script. Requests are failed in the gateway, aborted by a route or held
 * back by holdRequests, whose returned function lets them go. Most steps then look for a way
 * onward, a retry or another sign-in, and for the title of the page that finally comes. Addresses
 * differ behind the hash, so going to another one keeps the running document, and a reload is used
 * where the start itself has to happen again.
 */
import type { Page } from '@playwright/test';

import { expect, phone, samplePassword, staff, test } from './fixtures';
import { holdRequests } from './hold-requests';

// The same two tests run with both looks, which makes four in all.
for (const [face, look] of [
  ['on a computer', {}],
  ['on a phone', phone],
] as const) {
  test.describe(`a user who cannot be read, ${face}`, () => {
    test.use(look);

    const failure = (page: Page) => page.getByRole('alert').getByText('账号信息加载失败');
    const startFailure = (page: Page) =>
      page.getByRole('heading', { name: /页面没有打开|服务暂时不可用/ }).last();

    async function signInAtPlatform(page: Page) {
      // One pattern for both faces: the phone's button is just the two characters for signing in,
      // while the computer's names the platform.
      await page.getByRole('button', { name: /^登录$|统一认证平台/ }).click();
      await page.getByLabel('账号').fill(staff.sales.username);
      await page.getByLabel('密码').fill(samplePassword());
      await page.getByRole('button', { name: '登录' }).click();
    }

    test('once: the next try leads on', async ({ gateway, page, signIn }) => {
      // The fault is kept in a constant because it is set twice, once for the return from the
      // platform and once for a start with a session.
      const fault = { kind: 'status', path: '/admin/user/info', status: 500 } as const;
      gateway.fail(fault);
      await page.goto('/#/overview');
      await signInAtPlatform(page);
      await expect(failure(page)).toBeVisible();
      await page.reload();
      await expect(page).toHaveTitle('今日经营 - Corvane CRM');

      await signIn('sales');
      // Now the session exists before the fault, so the failure meets the start of the app and
      // shows as a heading instead of an alert.
      gateway.fail(fault);
      await page.reload();
      await expect(startFailure(page)).toBeVisible();
      await page.getByRole('button', { name: /重新加载|重试/ }).click();
      await expect(page).toHaveTitle('今日经营 - Corvane CRM');
    });

    test('for good: another account can be chosen', async ({ gateway, page, signIn }) => {
      // Ninety-nine times outlasts the test, so each sign-in and reload below meets the same
      // refusal.
      gateway.fail({ kind: 'status', path: '/admin/user/info', status: 403, times: 99 });
      await page.goto('/#/overview');
      await signInAtPlatform(page);
      await expect(failure(page)).toBeVisible();
      await page.reload();
      await expect(failure(page)).toBeVisible();
      await page.getByRole('button', { name: '重新登录' }).click();
      await expect(page.getByText('已退出登录')).toBeVisible();
      await signInAtPlatform(page);
      await expect(failure(page)).toBeVisible();

      await signIn('sales');
      await page.goto('/#/sales/leads');
      // The step before changed the address behind the hash; it takes the reload to ask for the
      // user again.
      await page.reload();
      await expect(startFailure(page)).toBeVisible();
      await page.getByRole('button', { name: '退出登录' }).click();
      await expect(page.getByText('已退出登录')).toBeVisible();
    });
  });
}

test('a network that is lost during the start leaves no empty window', async ({ page, signIn }) => {
  await signIn('sales');
  await page.route('**/admin/user/info', async (route) => {
    // The assets are cut off before the request for the user fails. The error page therefore has
    // to make do with what is loaded by then.
    await page.route('**/assets/**', (script) => script.abort());
    await route.abort();
  });
  await page.goto('/#/overview');
  await expect(page.getByRole('heading', { name: '无法连接服务器' })).toBeVisible();
  await page.unrouteAll();
  await page.getByRole('button', { name: '重新加载' }).click();
  await expect(page).toHaveTitle('今日经营 - Corvane CRM');
});

test('an address that is asked for while the first page is still being fetched is followed', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  const deliver = await holdRequests(page, /\/assets\/CustomersPage-.*\.js$/);
  // The wait is set up before the address is opened, or the answer could pass unseen.
  const granted = page.waitForResponse('**/v1/navigation');
  await page.goto('/#/sales/customers');
  await (await granted).finished();
  // By now it is decided which page comes.
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve)));
  await page.goto('/#/sales/leads');
  // Released after the second address was asked for: the late script of the customer page must not
  // win over it.
  deliver();
  await expect(page).toHaveTitle('线索 - Corvane CRM');
  await expect(page).toHaveURL(/#\/sales\/leads$/);
});

test('a page whose script does not arrive takes only its own place, and is fetched again', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/customers');
  const typed = page.getByRole('textbox', { name: '输入智能指挥指令' });
  // The text lives in the open document alone. Finding it at the end shows that the missing page
  // was fetched without a reload.
  await typed.fill('写到一半的指令');
  await page.route('**/assets/LeadsPage-*.js', (route) => route.abort());
  await page.goto('/#/sales/leads');
  const missing = page.getByRole('main').getByRole('heading', { name: '无法连接服务器' });
  await expect(missing).toBeVisible();
  await expect(page).toHaveURL(/#\/sales\/leads$/);
  const again = page.getByRole('button', { name: '重新加载' });
  // Pressed while the script is still blocked; after this second failure a reload of the browser
  // page is offered as well.
  await again.click();
  await expect(page.getByRole('button', { name: '刷新浏览器页面' })).toBeVisible();
  await page.unrouteAll();
  await again.click();
  await expect(page).toHaveTitle('线索 - Corvane CRM');
  await expect(typed).toHaveValue('写到一半的指令');
});

for (const [face, other, look] of [
  ['phone', 'desktop', phone],
  ['desktop', 'phone', {}],
] as const) {
  test.describe(`the scripts of the ${face}`, () => {
    test.use(look);

    test(`a list, its records and a page of both faces bring none of the ${other} along`, async ({
      page,
      signIn,
    }) => {
      const asked: string[] = [];
      // Listens before signing in, so the files of the very first load are counted too.
      page.on('request', (request) => asked.push(new URL(request.url()).pathname));
      await signIn('manager');
      await page.goto('/#/sales/customers');
      const open = face === 'phone' ? /^查看：/ : '查看';
      await page.getByRole('button', { name: open }).first().click();
      await expect(page.getByText('系统资料（只读）')).toBeVisible();
      await page.goto('/#/agent/sales-intelligence');
      await expect(page.getByText('分析结果不代表成交概率')).toBeVisible();
      // Bundles are recognised by their prefix: for phone, a path starting with /assets/phone-
      // counts.
      const files = (name: string) => asked.filter((path) => path.startsWith(`/assets/${name}-`));
      // Proves that the prefix still finds something; without it the empty list for the other face
      // could come from renamed files.
      expect(files(face)).not.toEqual([]);
      expect(files(other)).toEqual([]);
    });
  });
}

test.describe('on a phone', () => {
  test.use(phone);

  test('grey bars stand in the page while its styles and scripts are on their way', async ({
    page,
    signIn,
  }) => {
    const arrive = await holdRequests(page, /\/assets\//);
    await signIn('sales');
    // By default goto waits for the load event, which held styles and scripts would keep from
    // coming. Here it returns as soon as the document begins to arrive.
    await page.goto('/#/overview', { waitUntil: 'commit' });
    const bars = page.locator('#start');
    await expect(bars).toHaveCSS('opacity', '1');
    arrive();
    await expect(page.getByRole('heading', { name: '今日经营' })).toBeVisible();
    await expect(bars).toHaveCount(0);
  });

  test('back closes the open sheet, also on an address that was asked for before the router ran', async ({
    page,
    signIn,
  }) => {
    await signIn('sales');
    const deliver = await holdRequests(page, /\/assets\/bootstrap-.*\.js$/);
    // Two addresses in a row while the bootstrap script is held give the history two entries
    // before the router runs.
    await page.goto('/#/overview');
    await page.goto('/#/sales/customers');
    deliver();
    await page
      .getByRole('button', { name: /^更多操作：/ })
      .first()
      .click();
    const sheet = page.getByRole('dialog');
    await expect(sheet).toBeVisible();
    // The first step back is spent on the sheet and leaves the address alone; the second goes from
    // customers to the overview.
    await page.goBack();
    await expect(sheet).toBeHidden();
    await expect(page).toHaveURL(/#\/sales\/customers$/);
    await page.goBack();
    await expect(page).toHaveTitle('今日经营 - Corvane CRM');
  });

  test('a page whose script does not arrive is offered again once the network is back', async ({
    context,
    page,
    signIn,
  }) => {
    await signIn('sales');
    await page.goto('/#/overview');
    await expect(page).toHaveTitle('今日经营 - Corvane CRM');
    // Lets running requests finish first, so that going offline hits the next page and not the
    // remains of this one.
    await page.waitForLoadState('networkidle');
    await context.setOffline(true);
    await page.goto('/#/mobile/features');
    await expect(page.getByRole('heading', { name: '无法连接服务器' })).toBeVisible();
    await context.setOffline(false);
    // Nothing is pressed here: the page has to notice the returning network by itself.
    await expect(page.getByRole('heading', { name: '无法连接服务器' })).toBeHidden();
    await expect(page).toHaveURL(/#\/mobile\/features$/);
  });
});
