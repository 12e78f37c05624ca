/*
 * Covers the life of a session: reading the grant, renewing tokens, locking, signing out, and
 * coming back after it has ended. Tokens expire and services fail on the gateway's side, while the
 * page's timers are moved on by the test instead of being waited for. Listeners for requests,
 * answers and popups are mostly set up before the step that causes them, since an event that has
 * passed cannot be awaited. Several journeys open more than one tab, because tabs have to agree on
 * who is signed in and whether the screen is locked.
 */
import type { Page } from '@playwright/test';

import { expect, phone, signInAs, staff, test } from './fixtures';
import { button, field, row } from './questions';

test('a grant that cannot be read is explained and read again', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  // Both failures have to be used up before 刷新授权 is pressed, or the new read would fail as well.
  gateway.fail({ kind: 'status', path: '/crm-api/v1/navigation', status: 503, times: 2 });
  await signIn('sales');
  await page.goto('/');
  await page.waitForRequest('**/crm-api/v1/navigation');
  await time.pass(1000);
  await expect(page.getByText('用户中心应用或菜单暂不可用，请刷新授权。')).toBeVisible();
  await expect(page).toHaveURL(/#\/access\/setup$/);
  await page.getByRole('button', { name: '刷新授权' }).click();
  await expect(page).toHaveURL(/#\/overview$/);
});

test('a platform administrator is led to the management site', async ({ page, signIn }) => {
  await signIn('platformAdmin');
  await page.goto('/');
  await expect(page.getByText('当前账号是平台系统管理员')).toBeVisible();
  await expect(page.getByRole('button', { name: '刷新授权' })).toBeHidden();
  await page.getByRole('button', { name: '前往基础管理' }).click();
  await expect(page.getByRole('heading', { name: '基础管理' })).toBeVisible();
});

test('reads with an expired token share one refresh', async ({ gateway, page, signIn, time }) => {
  const refused: string[] = [];
  const read: string[] = [];
  const refreshes: string[] = [];
  // An address refused with 401 counts as read once a later answer for the same address has
  // another status. The order of the two branches keeps a second 401 from counting as a read.
  page.on('response', (response) => {
    if (response.status() === 401) refused.push(response.url());
    else if (refused.includes(response.url())) read.push(response.url());
    if (response.url().endsWith('/oauth/refresh')) refreshes.push(response.url());
  });
  await signIn('everything');
  // The bell counts all its inboxes at once, now and half a minute later.
  const inboxes = [
    '/notifications',
    'workbench-notifications',
    'office-reminders',
    'event-reminders',
  ];
  // Created before the page is opened, so that the first round of counting cannot be missed.
  const counted = inboxes.map((name) =>
    page.waitForResponse((answer) => answer.url().includes(name)),
  );
  await page.goto('/');
  await Promise.all(counted);
  // 29 seconds and then one more make up the half minute. The token expires in between, so the
  // next round of counting meets it all at once.
  await time.pass(29_000);
  gateway.tokens.expire(staff.everything.id);
  await time.pass(1000);
  // With a single refused read there would be nothing to share, so at least two are required
  // before the refreshes are counted.
  await expect.poll(() => refused.length).toBeGreaterThan(1);
  await expect.poll(() => refused.filter((url) => !read.includes(url))).toEqual([]);
  expect(refreshes).toHaveLength(1);
  await expect(page.getByText('登录认证过期')).toBeHidden();

  // Loaded anew while the next one is on its way back: its new tokens never arrive.
  gateway.tokens.expire(staff.everything.id);
  const renewed = new Promise<void>((resolve) => {
    void page.route(
      '**/oauth/refresh',
      async (route) => {
        // The request reaches the gateway, but its answer is not passed on to the page. The
        // promise resolves once the gateway has answered, so the reload happens when the new
        // tokens exist and the page does not know them.
        await route.fetch();
        resolve();
      },
      { times: 1 },
    );
  });
  await time.pass(30_000);
  await renewed;
  await page.reload();
  await expect(page.getByRole('button', { name: /通知/ })).toBeVisible();
  await expect(page.getByText('登录认证过期')).toBeHidden();

  // A duplicated tab has the same session, which the first one renews for both.
  const opened = page.waitForEvent('popup');
  // A window opened by script starts with a copy of its opener's session storage. The void keeps
  // the window object from being handed back to the test.
  await page.evaluate(() => void window.open(window.location.href));
  const copy = await opened;
  await expect(copy.getByRole('button', { name: /通知/ })).toBeVisible();
  gateway.tokens.expire(staff.everything.id);
  // This tab renews the session first. The copy opens its list a minute later by the gateway's
  // clock and must get its rows without a new sign-in.
  await page.goto('/#/sales/leads');
  await expect(page.getByRole('row').nth(1)).toBeVisible();
  gateway.clock.advance(60_000);
  await copy.goto('/#/sales/leads');
  await expect(copy.getByRole('row').nth(1)).toBeVisible();
});

test('a lock covers all open tabs, and so does signing out; they go on after signing in again', async ({
  context,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/follow-ups');
  const other = await context.newPage();
  await signIn('sales', other);
  await other.goto('/#/overview');
  await expect(other.getByRole('tab', { name: '今日经营' })).toBeVisible();
  const third = await context.newPage();
  await signIn('sales', third);
  await third.goto('/#/sales/customers');
  await third.getByRole('button', { exact: true, name: '编辑' }).first().click();
  // The name is left half changed. It has to outlast two locks, a sign-out and a new sign-in, and
  // is saved at the very end.
  const name = third.getByRole('textbox', { name: '客户名称' });
  await name.fill('改到一半的名字');
  // Locks from one tab and waits until the cover is seen in two of them, whichever one it was
  // locked from.
  const lockAll = async (from: Page) => {
    await from.getByRole('button', { name: /账号菜单/ }).click();
    await from.getByRole('menuitem', { name: '锁定屏幕' }).click();
    await field(from, '锁屏密码').fill('潮汐 42');
    await from.keyboard.press('Enter');
    for (const tab of [page, third]) await expect(tab.getByText('屏幕已锁定')).toBeVisible();
  };
  await lockAll(third);
  // The screen was locked in the third tab and is unlocked here, and the third has to open along
  // with it.
  await field(page, '锁屏密码').fill('潮汐 42');
  await page.keyboard.press('Enter');
  await expect(third.getByText('屏幕已锁定')).toBeHidden();

  await lockAll(page);
  await button(page, '返回登录').click();
  await expect(page.getByText('已退出登录')).toBeVisible();

  // At once, although nobody has touched them
  for (const tab of [other, third]) {
    await expect(tab.getByRole('dialog', { name: '重新登录' })).toContainText(
      '您已在其他标签页退出登录',
    );
    // The page behind the dialog is hidden too, so nothing of the last session can be read.
    await expect(tab.getByRole('main')).toBeHidden();
  }

  // Moving on in a signed-out tab leads to the login page, where the dialog would be out of place.
  await other.goto('/#/sales/follow-ups');
  await expect(other).toHaveURL(/#\/auth\/login/);
  await expect(other.getByRole('dialog')).toBeHidden();
  await expect(other.getByText('登录Corvane CRM')).toBeVisible();

  // The third tab stays where it is and signs in through a popup, which is why its form is still
  // filled in afterwards.
  const opened = third.waitForEvent('popup');
  await button(third, '前往Corvane统一认证平台').click();
  await signInAs(await opened, 'sales');
  await expect(third.getByRole('dialog', { name: '重新登录' })).toBeHidden();
  await expect(name).toHaveValue('改到一半的名字');
  await button(third, '保存').click();
  await expect(row(third, '改到一半的名字').first()).toBeVisible();
});

test('a revocation that hangs is told after five seconds', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  // The delay of 60 seconds is far longer than the five allowed, so the answer cannot arrive in
  // time to decide the outcome.
  gateway.fail({
    delay: 60_000,
    kind: 'delay',
    method: 'DELETE',
    path: '/palisk-auth/token/logout',
  });
  await signIn('sales');
  await page.goto('/');
  await page.getByRole('button', { name: /账号菜单/ }).click();
  await page.getByRole('menuitem', { name: '退出登录' }).click();
  const revocation = page.waitForRequest('**/palisk-auth/token/logout');
  await page.getByRole('button', { name: '退出登录' }).click();
  await revocation;
  const cover = page.getByRole('dialog', { exact: true, name: '退出登录' });
  await expect(cover.getByText('正在退出登录……')).toBeInViewport();
  // Escape, even pressed twice, must not close the cover while signing out is still under way.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect(cover).toBeInViewport({ ratio: 1 });
  await time.pass(5000);
  // The wording keeps two things apart: this device is signed out, while the sign-out on the
  // platform is unconfirmed.
  await expect(page.getByText('已退出此设备，统一认证平台上的退出尚未确认')).toBeVisible();
});

test('an address sent by path opens its page with its query', async ({ page, signIn }) => {
  await signIn('everything');
  await page.goto('/sales/leads?entityId=42');
  await expect(page).toHaveURL(/\/#\/sales\/leads\?entityId=42$/);
  await expect(page.getByRole('heading', { exact: true, name: '线索' })).toBeVisible();
});

test('a session that ended overnight leads back to the page after signing in again', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('everything');
  gateway.tokens.expire(staff.everything.id);
  const refresh = '/crm-session/oauth/refresh';
  // The refresh is set to be refused with 400 and to be slowed by 300 milliseconds. Unlike the 503
  // in the phone journey, this ends the session.
  gateway.fail({ kind: 'status', path: refresh, status: 400 });
  gateway.fail({ delay: 300, kind: 'delay', path: refresh });
  const ended = page.waitForResponse('**/palisk-auth/token/logout');
  await page.goto('/#/sales/leads');
  await ended;
  await expect(page.getByText('登录Corvane CRM')).toBeVisible();
  // The path is encoded twice: / becomes %2F, and its percent sign then becomes %25, which gives
  // %252F.
  await expect(page).toHaveURL(/redirect=%252Fsales%252Fleads$/);
});

test('who signs in after an expired session finds no tabs of the last user', async ({
  page,
  signIn,
}) => {
  const strip = page.getByRole('navigation', { name: '已打开的页面' });
  await signIn('sales');
  await page.goto('/#/sales/customers');
  await expect(strip.getByRole('tab')).toHaveText(['今日经营', '客户']);
  // A reload by the same user keeps the open tabs, so their absence further down is due to the
  // change of user.
  await page.reload();
  await expect(strip.getByRole('tab')).toHaveText(['今日经营', '客户']);
  await signIn('manager');
  // The added query changes the part before the hash, so the browser loads the document anew. A
  // change of the hash alone would keep the running page.
  await page.goto('/?again#/overview');
  await expect(strip.getByRole('tab')).toHaveText(['今日经营']);
});

test('a tab left alone does not report every half minute that services are down', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  await signIn('everything');
  await page.goto('/');
  await expect(page.getByRole('button', { name: /^通知中心，/ })).toBeVisible();
  // Four failures match the four inboxes of one round of counting.
  gateway.fail({ kind: 'status', path: /notifications|reminders/, status: 500, times: 4 });
  const counted = page.waitForResponse(/event-reminders/);
  await time.pass(30_000);
  await counted;
  await expect(page.getByRole('button', { name: '通知中心（状态暂不可用）' })).toBeVisible();
  // Gives a late message time to appear, because count() looks once and does not wait.
  await time.pass(1000);
  expect(await page.getByText('服务暂时不可用。').count()).toBe(0);
});

test.describe('on a phone', () => {
  test.use(phone);

  test('a session service that is away or hangs costs an open form nothing', async ({
    gateway,
    page,
    signIn,
    time,
  }) => {
    const refresh = '/crm-session/oauth/refresh';
    const told = page.getByText('暂时无法确认登录状态，请稍后重试。').first();
    await signIn('sales');
    await page.goto('/#/sales/customers');
    await button(page, '新增客户').click();
    await field(page, '客户名称').fill('嘉兴南湖光伏科技有限公司');
    await field(page, '建档依据').fill('渠道推荐');
    // The token expires while the form is filled in, so saving has to renew the session first.
    gateway.tokens.expire(staff.sales.id);
    gateway.fail({ kind: 'status', path: refresh, status: 503 });
    await button(page, '保存').click();
    await expect(told).toBeVisible();
    // This time the refresh hangs instead of failing at once. The page must give up within ten
    // seconds, long before the 60 are over.
    gateway.fail({ delay: 60_000, kind: 'drop-before', path: refresh });
    const asked = page.waitForRequest(`**${refresh}`);
    await button(page, '保存').click();
    await asked;
    // The old message has to go first; otherwise the check after the ten seconds could be met by
    // the one from the previous press.
    await expect(told).toBeHidden();
    await time.pass(10_000);
    await expect(told).toBeVisible();
    // Nothing is typed again before this press, so the customer is saved from what the form has
    // kept.
    await button(page, '保存').click();
    await expect(page.getByText('已新增客户')).toBeVisible();
  });
});
