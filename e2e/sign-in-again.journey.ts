/*
 * Plays out the loss of a session while a page is open, and checks that signing in again gives the
 * page back with what was typed. A test signs in, fills a form or opens a list, lets the gateway
 * expire the token and refuse the refresh, then presses a button so that the page notices. The
 * dialog that follows leads to the platform in a popup, in the page itself or, in the container,
 * in a separate browser page. The helpers build on one another: openPlatform presses what enter
 * finds inside dialog, and endSession must have run before a form test can use them.
 */
import type { Locator, Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { test as inContainer, startAndAgree } from './container-fixtures';
import { expect, phone, signInAs, staff, test } from './fixtures';
import { button, field } from './questions';

const typed = '嘉兴南湖光伏科技有限公司';
const refresh = '/crm-session/oauth/refresh';
const scripts = '**/*.js';

const dialog = (page: Page) => page.getByRole('dialog', { name: '重新登录' });
/**
 * The label differs with the state of the dialog, so three wordings are accepted; if several
 * match, the last in document order is taken.
 */
const enter = (page: Page) =>
  dialog(page)
    .getByRole('button', { name: /^(前往Corvane统一认证平台|登录|重新登录)$/ })
    .last();

/** The dialog may lie over it already: the page also reads by itself. */
const press = (below: Locator) => below.dispatchEvent('click');

async function openPlatform(page: Page): Promise<Page> {
  // The wait starts before the click and is awaited after it; a popup that opened at once would
  // otherwise be missed.
  const opened = page.waitForEvent('popup');
  await enter(page).click();
  return opened;
}

/**
 * The session ends in the moment in which the network is gone for a second, and no script can be
 * fetched any more: what leads on has to be there by then.
 */
async function endSession(page: Page, gateway: GatewayInstance) {
  // Scripts are cut off before the token expires, so a dialog that still had to fetch its code
  // could not appear at the end.
  await page.route(scripts, (route) => route.abort());
  gateway.tokens.expire(staff.sales.id);
  // An aborted refresh gives no verdict on the session, unlike the status 400 set below. The first
  // save therefore brings a message about the sign-in state, and the dialog is expected after the
  // second.
  await page.route(`**${refresh}`, (route) => route.abort());
  await press(button(page, '保存'));
  await expect(page.getByText(/登录状态/).first()).toBeVisible();
  // The refusal is in place before the route is lifted; in the other order a refresh could slip
  // through and renew the session. Nine times leaves room for repeated tries by the page.
  gateway.fail({ kind: 'status', path: refresh, status: 400, times: 9 });
  await page.unroute(`**${refresh}`);
  await press(button(page, '保存'));
  await expect(dialog(page)).toBeVisible();
  await page.unroute(scripts);
}

/** F5, whose question is answered with no */
async function expectQuestionBeforeReload(page: Page) {
  const asked = page.waitForEvent('dialog');
  // Not awaited here: the reload hangs on the question, so waiting for it before the answer would
  // block the test.
  const reload = page.evaluate(() => window.location.reload());
  const question = await asked;
  expect(question.type()).toBe('beforeunload');
  // Dismissing a beforeunload question means staying, which keeps the document and its form for
  // the steps that follow.
  await question.dismiss();
  await reload;
}

test.describe('on a computer', () => {
  test.beforeEach(async ({ gateway, page, signIn }) => {
    await signIn('sales');
    await page.goto('/#/sales/customers');
    await page.getByRole('button', { exact: true, name: '编辑' }).first().click();
    await page.getByRole('textbox', { name: '客户名称' }).fill(typed);
    await endSession(page, gateway);
  });

  test('after signing in again in a window of its own, the full form is there and can be saved', async ({
    page,
  }) => {
    await expectQuestionBeforeReload(page);
    // Closed, and refused: the page still waits for the next try.
    await (await openPlatform(page)).close();
    const refused = await openPlatform(page);
    await refused.getByRole('link', { name: '取消登录' }).click();
    await expect(dialog(page).getByText('统一认证未完成本次登录')).toBeVisible();
    // isClosed reads the state of the moment, so it is polled until the window has gone.
    await expect.poll(() => refused.isClosed()).toBe(true);

    const platform = await openPlatform(page);
    await signInAs(platform, 'sales');
    await expect(dialog(page)).toBeHidden();
    await expect.poll(() => platform.isClosed()).toBe(true);
    await expect(page.getByRole('textbox', { name: '客户名称' })).toHaveValue(typed);
    await expect(page.getByText(/^登录已失效/)).toBeHidden();
    await page.getByRole('button', { exact: true, name: '保存' }).click();
    await expect(page.getByRole('row').filter({ hasText: typed })).toBeVisible();
  });

  test('somebody else gets nothing of the open page', async ({ page }) => {
    await signInAs(await openPlatform(page), 'manager');
    const { name } = staff.manager;
    await expect(dialog(page).getByText(`当前登录的是${name}`)).toBeVisible();
    await expect(page.getByRole('textbox', { name: '客户名称' })).toHaveValue(typed);
    const asked: string[] = [];
    // With no listener Playwright dismisses dialogs itself, which would hide a question here. This
    // one notes its type and accepts it, so the change of user can go on and the empty list at the
    // end proves that nothing was asked.
    page.on('dialog', (question) => {
      asked.push(question.type());
      void question.accept();
    });

    // By mistake: the platform asks anew.
    await signInAs(await openPlatform(page), 'manager');
    await dialog(page)
      .getByRole('button', { name: `以${name}的身份进入` })
      .click();
    await expect(page).toHaveURL(/#\/overview$/);
    await expect(page.getByRole('button', { name: /账号菜单/ })).toBeVisible();
    const strip = page.getByRole('navigation', { name: '已打开的页面' });
    // A list of one text demands exactly one tab, so the customer page of the former user must be
    // gone from the strip.
    await expect(strip.getByRole('tab')).toHaveText(['今日经营']);
    await expect(dialog(page)).toBeHidden();
    expect(asked).toEqual([]);
  });

  test('where no window may open, the page is left only after saying what that costs', async ({
    page,
  }) => {
    await page.evaluate(() => {
      // A null from window.open is what a page gets when the popup is blocked. The replacement
      // lasts as long as this document does.
      window.open = () => null;
    });
    await enter(page).click();
    await expect(dialog(page).getByText(/没有保存的内容会丢失/)).toBeVisible();
    await dialog(page).getByRole('button', { name: '在本页面登录' }).click();
    await signInAs(page, 'sales');
    await expect(page).toHaveURL(/#\/overview$/);
  });
});

test('a list that could not be read for want of a session is there after signing in again', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/leads');
  // Counted from zero, so the second row. The locator is looked up anew at each use and serves for
  // the row before, during and after the lost session.
  const first = page.getByRole('row').nth(1);
  await expect(first).toBeVisible();
  gateway.tokens.expire(staff.sales.id);
  gateway.fail({ kind: 'status', path: refresh, status: 400, times: 9 });
  await press(button(page, '查询'));
  await expect(first).toBeHidden();
  await signInAs(await openPlatform(page), 'sales');
  await expect(first).toBeVisible();
});

test('the own settings go on after signing in again', async ({ gateway, page, signIn }) => {
  await signIn('sales');
  await page.goto('/#/profile');
  await page.getByLabel('昵称').fill('若溪');
  gateway.tokens.expire(staff.sales.id);
  gateway.fail({ kind: 'status', path: refresh, status: 400, times: 9 });
  await press(button(page, '更新基本信息'));
  await signInAs(await openPlatform(page), 'sales');
  await expect(page.getByLabel('昵称')).toHaveValue('若溪');
  await expect(page.getByText(/^保存未完成/)).toBeHidden();
  // The save that failed is not taken as done: the typed name is still there and has to be sent by
  // a second press.
  await button(page, '更新基本信息').click();
  await expect(page.getByText('基本信息已保存')).toBeVisible();
});

test.describe('on a phone', () => {
  test.use(phone);

  test('a form is still there after signing in again', async ({ gateway, page, signIn }) => {
    await signIn('sales');
    await page.goto('/#/sales/customers');
    await button(page, '新增客户').click();
    await field(page, '客户名称').fill(typed);
    await field(page, '建档依据').fill('渠道推荐');
    await endSession(page, gateway);
    await expectQuestionBeforeReload(page);
    await signInAs(await openPlatform(page), 'sales');
    await expect(dialog(page)).toBeHidden();
    await button(page, '保存').click();
    await expect(page.getByText('已新增客户')).toBeVisible();
  });
});

inContainer.describe('in the container', () => {
  inContainer.use(phone);

  inContainer(
    'a form outlasts the sign-in in the system browser',
    async ({ baseURL, context, gateway, native, page, signIn }) => {
      await signIn('sales');
      await startAndAgree(page);
      await page.goto('/#/sales/customers');
      await button(page, '新增客户').click();
      await field(page, '客户名称').fill(typed);
      await field(page, '建档依据').fill('渠道推荐');
      gateway.tokens.expire(staff.sales.id);
      gateway.fail({ kind: 'status', path: refresh, status: 400, times: 9 });
      await press(button(page, '保存'));

      // The page must not leave for the platform itself, yet its request is still announced and
      // carries the full address. The route belongs to this page, so the second one can open that
      // same address.
      await page.route('**/auth/oauth2/authorize?*', (route) => route.abort('aborted'));
      const asked = page.waitForRequest('**/auth/oauth2/authorize?*');
      await enter(page).click();
      const browser = await context.newPage();
      await browser.goto((await asked).url());
      // Caught before signing in, because the code and state in the callback address are what the
      // waiting page needs to finish.
      const returned = browser.waitForRequest(`${baseURL}/oauth/callback?*`);
      await signInAs(browser, 'sales');
      const url = (await returned).url();
      // Hands the callback to the first page as an event of the native side; that page has stayed
      // open with its form throughout.
      await native.emit('CorvaneShell.authHandoff', { outcome: 'callback', url });
      await expect(dialog(page)).toBeHidden();
      await button(page, '保存').click();
      await expect(page.getByText('已新增客户')).toBeVisible();
    },
  );
});
