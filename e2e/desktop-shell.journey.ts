/*
 * These journeys check the frame around the pages of the desktop layout: sidebar, dock, tabs,
 * notifications, page search, preferences and screen lock. They sign in with the role whose menu
 * they need and act by mouse or keyboard. Then they look at what the user is left with, such as
 * the shown tab, the focus or typed text that has to survive. Several reload the page on purpose,
 * because a choice that lived only in memory would be gone after that.
 */
import type { Page } from '@playwright/test';

import { expect, test } from './fixtures';
import { tab } from './questions';

const account = (page: Page) => page.getByRole('button', { name: '账号菜单' });
const dock = (page: Page) => page.getByRole('region', { name: 'CRM智能体指挥台' });

test('signing out asks first and ends on the sign-in page', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto('/');
  // The first round cancels and has to leave everything as it was, which is also what lets the
  // second round start from the same page. That one goes through with it.
  for (const answer of ['取消', '退出登录']) {
    await account(page).click();
    await page.getByRole('menuitem', { name: '退出登录' }).click();
    const question = page.getByRole('dialog').filter({ hasText: '退出登录？' });
    await question.getByRole('button', { name: answer }).click();
    await expect(question).toBeHidden();
    if (answer === '取消') await expect(tab(page, '今日经营')).toBeVisible();
  }
  await expect(page).toHaveURL(/auth\/login/);
  await expect(page.getByText('已退出登录')).toBeVisible();
});

test('the sidebar keeps the width it was dragged to, within its limit', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/');
  const edge = page.getByRole('separator', { name: '拖动调整侧边栏宽度' });
  // The box is null for an element that is not shown, and then 0 stands in for its place.
  const { x = 0 } = (await edge.boundingBox()) ?? {};
  // A few pixels in from the left side of the handle, so that the press lands on it and not beside
  // it.
  await page.mouse.move(x + 3, 400);
  await page.mouse.down();
  // Moves in four steps because a drag consists of several move events. The pointer goes to 600,
  // but the width stops at 460.
  await page.mouse.move(600, 400, { steps: 4 });
  await page.mouse.up();
  await expect(edge).toHaveAttribute('aria-valuenow', '460');
  await page.reload();
  await expect(edge).toHaveAttribute('aria-valuenow', '460');

  // Dragged all the way in it is a rail, from which the button brings back the usual width.
  await page.mouse.move(459, 400);
  await page.mouse.down();
  await page.mouse.move(10, 400);
  await page.mouse.up();
  await expect(edge).toHaveAttribute('aria-valuenow', '48');
  await page.getByRole('button', { name: '展开菜单' }).click();
  // The usual 300 and not the 460 from before the closing.
  await expect(edge).toHaveAttribute('aria-valuenow', '300');
});

test('a window made narrow gives the page its whole width', async ({ page, signIn }) => {
  await page.setViewportSize({ height: 800, width: 390 });
  await page.goto('/?layout=desktop#/auth/login');
  const enter = page.getByRole('button', { name: '前往Corvane统一认证平台' });
  // A ratio of 1 asks for the whole button, so one that is cut off at the side of the narrow
  // window would fail.
  await expect(enter).toBeInViewport({ ratio: 1 });

  await signIn('sales');
  await page.setViewportSize({ height: 800, width: 1280 });
  await page.goto('/');
  const menu = page.getByRole('navigation', { name: '左侧导航菜单滚动区' });
  await expect(menu).toBeVisible();
  // The window changes under the running page without a reload, so the layout has to follow by
  // itself.
  await page.setViewportSize({ height: 800, width: 600 });
  await expect(menu).toBeHidden();

  const toggle = page.getByRole('button', { name: '展开侧边栏' });
  await toggle.press('Enter');
  // The opened menu takes the focus with it, and closing gives it back to the button that opened
  // it.
  await expect(menu.getByRole('link', { name: '今日经营' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(menu).toBeHidden();
  await expect(toggle).toBeFocused();
  await page.setViewportSize({ height: 800, width: 1280 });
  await expect(menu).toBeVisible();
});

test('a browser that refuses full screen still gives the page the window', async ({
  page,
  signIn,
}) => {
  // Runs before the scripts of the page at each load, so the page never sees the browser's real
  // method. The rejected promise is how a browser reports its refusal.
  await page.addInitScript(() => {
    Element.prototype.requestFullscreen = () => Promise.reject(new TypeError('refused'));
  });
  await signIn('sales');
  await page.goto('/');
  await page.getByRole('button', { name: '全屏显示' }).click();
  await expect(page.getByRole('button', { name: '退出全屏' })).toBeVisible();
  await expect(dock(page)).toBeHidden();
  // The browser never went into full screen, so it has nothing to leave on Escape. The page itself
  // has to react to the key.
  await page.keyboard.press('Escape');
  await expect(dock(page)).toBeVisible();
  await expect(page.getByRole('button', { name: '全屏显示' })).toBeVisible();
});

test('the bell counts, its panel marks as read and leads to the matter', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/');
  await page.getByRole('button', { name: /^通知中心，\d+条未读$/ }).click();
  const panel = page.getByRole('region', { name: '通知中心' });
  await panel.getByRole('button', { name: '提醒全部已读' }).click();
  // The first button marks the reminders and leaves the current batch, which is still 5. It takes
  // the second one to reach 0.
  await expect(panel.getByText('5 未读')).toBeVisible();
  await panel.getByRole('button', { name: '本批全部已读' }).click();
  await expect(panel.getByText('0 未读')).toBeVisible();
  // The bell outside the panel has to follow the panel's count.
  await expect(page.getByRole('button', { name: '通知中心，0条未读' })).toBeVisible();
  await panel.getByRole('button', { name: '前往处理' }).first().click();
  await expect(panel).toBeHidden();
  await expect(page).toHaveURL(/sales\/follow-ups/);

  // The next one, over a record that is open by now
  await page.getByRole('link', { exact: true, name: '线索' }).click();
  await page.getByRole('button', { exact: true, name: '查看' }).first().click();
  await expect(page.getByRole('dialog', { name: '线索详情' })).toBeVisible();
  await page.getByRole('button', { name: /^通知中心/ }).click();
  // The second entry this time, pressed while the dialog of a lead is open. That dialog must not
  // hold up the way to the other page.
  await panel.getByRole('button', { name: '前往处理' }).nth(1).click();
  await expect(page).toHaveURL(/sales\/customers/);
});

for (const width of [1024, 1920]) {
  test(`a menu of all pages scrolls by itself above the dock at ${width} px`, async ({
    page,
    signIn,
  }) => {
    await page.setViewportSize({ height: 720, width });
    await signIn('everything');
    await page.goto('/');
    const menu = page.getByRole('navigation', { name: '左侧导航菜单滚动区' });
    // A narrow window leaves the room to the page until somebody wants the menu, also later.
    if (width < 1200) {
      await page.getByRole('button', { name: '展开菜单' }).click();
      await page.reload();
    }
    await menu.getByRole('button', { name: '办公协作' }).click();
    await menu.getByRole('link', { name: '员工报告' }).click();
    await expect(tab(page, '员工报告')).toHaveAttribute('aria-selected', 'true');
    // The text is compared without separators: 办公协作 and 员工报告 are two steps of the path that run
    // together.
    await expect(page.getByRole('navigation', { name: '当前位置' })).toHaveText('办公协作员工报告');
    await expect(dock(page)).toBeInViewport({ ratio: 1 });
    const overflow = await page.evaluate(() => {
      const { clientHeight, clientWidth, scrollHeight, scrollWidth } = document.documentElement;
      // Content size minus visible size, for width and height. Both are 0 when the document itself
      // does not scroll: 720 of content in a height of 720 gives 0, while 760 would give 40.
      return [scrollWidth - clientWidth, scrollHeight - clientHeight];
    });
    expect(overflow).toEqual([0, 0]);

    const edge = dock(page).getByRole('separator', { name: '拖动调整智能指挥台高度' });
    // Raises the dock step by step, which takes room from the menu. The link of the open page has
    // to stay in view all the same.
    for (let step = 0; step < 8; step++) await edge.press('ArrowUp');
    await expect(menu.getByRole('link', { name: '员工报告' })).toBeInViewport({ ratio: 1 });
  });
}

test('pages are found, opened and closed by keyboard alone', async ({ page, signIn }) => {
  await signIn('everything');
  await page.goto('/');
  await expect(tab(page, '今日经营')).toBeVisible();
  for (const name of ['联系人', '我的日程']) {
    await page.keyboard.press('Control+k');
    await page.getByRole('combobox', { name: '搜索页面' }).fill(name);
    // Enter takes the page that the search offers, without a step to the result.
    await page.keyboard.press('Enter');
    await expect(tab(page, name)).toHaveAttribute('aria-selected', 'true');
  }
  // The open tabs have to come back after the reload, as the next steps close one of them.
  await page.reload();
  await tab(page, '我的日程').focus();
  await page.keyboard.press('Delete');
  await expect(tab(page, '我的日程')).toBeHidden();
  // After the closing, the remaining neighbour is both shown and focused, so the keyboard does not
  // lose its place.
  await expect(tab(page, '联系人')).toHaveAttribute('aria-selected', 'true');
  await expect(tab(page, '联系人')).toBeFocused();

  const account = page.getByRole('button', { name: '账号菜单' });
  await account.focus();
  // The arrow key opens the menu and goes to its first entry in one step; Escape gives the focus
  // back.
  await page.keyboard.press('ArrowDown');
  await expect(page.getByRole('menu').getByRole('menuitem').first()).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(account).toBeFocused();
});

test('the page search presses nothing of the form that it was opened over', async ({
  page,
  signIn,
}) => {
  const saved: string[] = [];
  // Listens before the form is opened and notes each PUT, the method by which an edit would be
  // saved.
  page.on('request', (request) => {
    if (request.method() === 'PUT') saved.push(request.url());
  });
  await signIn('sales');
  await page.goto('/#/sales/customers');
  await page.getByRole('button', { exact: true, name: '编辑' }).first().click();
  const name = page.getByRole('textbox', { name: '客户名称' });
  await name.fill('半个名');
  await page.keyboard.press('Control+k');
  await page.getByRole('combobox', { name: '搜索页面' }).fill('联系人');
  // This Enter belongs to the search. If it reached the form underneath, the half-typed name would
  // be saved.
  await page.keyboard.press('Enter');
  const question = page.getByRole('dialog', { name: /^放弃尚未保存的.*并离开？$/ });
  await question.getByRole('button', { name: '取消' }).click();
  await expect(name).toHaveValue('半个名');
  await expect(tab(page, '客户')).toHaveAttribute('aria-selected', 'true');
  // Checked last, when the question and the cancelling are over and a save set off by the key
  // would have been noted.
  expect(saved).toEqual([]);
});

test('clearing the preferences asks before it signs out', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto('/');
  await page.getByRole('button', { name: /偏好设置/ }).click();
  await page.getByRole('button', { name: '清除偏好并退出登录' }).click();
  const question = page.getByRole('dialog', { name: '退出登录？' });
  await question.getByRole('button', { name: '取消' }).click();
  // Cancelling leads back to the open preferences, with the user still signed in.
  await expect(page.getByRole('dialog', { name: /偏好设置/ })).toBeVisible();
  await expect(account(page)).toBeVisible();
});

test('a page is read anew once the user agrees to lose what was typed there; other tabs keep theirs', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/customer-operations');
  await page.getByRole('region', { name: '选择对象' }).getByRole('button').nth(2).click();
  const typed = page.getByRole('textbox', { exact: true, name: '客户名称' });
  await typed.fill('改到一半的名字');
  await tab(page, '今日经营').click();
  const refresh = page.getByRole('button', { name: '刷新当前页' });
  // Refreshes the tab shown now, where nothing was typed. It has to do so without a question and
  // leave the other tab's text alone.
  await refresh.click();
  await tab(page, '客户协作与公海').click();
  await expect(typed).toHaveValue('改到一半的名字');

  const question = page.getByRole('dialog', { name: '放弃尚未保存的内容并刷新本页？' });
  // The same button now concerns the tab with the typed text and therefore asks. The first answer
  // keeps the text, the second gives it up.
  await refresh.click();
  await question.getByRole('button', { name: '取消' }).click();
  await expect(typed).toHaveValue('改到一半的名字');
  await refresh.click();
  await question.getByRole('button', { name: '确认' }).click();
  // The page starts anew without a chosen customer, so the whole field is gone and not just its
  // content.
  await expect(typed).toBeHidden();
});

test('of many open pages the shown one stays in view, and its menu closes only the others', async ({
  page,
  signIn,
}) => {
  // Narrow enough that the tabs opened below need more room than their strip has.
  await page.setViewportSize({ height: 768, width: 1024 });
  await signIn('everything');
  await page.goto('/#/sales/customers');
  await page.getByRole('button', { name: '展开菜单' }).click();
  for (const name of ['线索', '市场活动', '留资接入管理', '客户协作与公海', '联系人', '跟进动态']) {
    await page.getByRole('link', { name, exact: true }).click();
    await expect(tab(page, name)).toHaveAttribute('aria-selected', 'true');
  }
  // The close button is at the end of the last tab, so seeing it whole means that the strip moved
  // far enough.
  await expect(page.getByRole('button', { name: '关闭跟进动态' })).toBeInViewport({ ratio: 1 });

  await tab(page, '联系人').click({ button: 'right' });
  await page.getByRole('menuitem', { name: '关闭右侧标签页' }).click();
  // The shown tab was to the right and has been closed, so the one whose menu was used takes over.
  await expect(tab(page, '联系人')).toHaveAttribute('aria-selected', 'true');
  await tab(page, '线索').click({ button: 'right' });
  await page.getByRole('menuitem', { name: '关闭其他标签页' }).click();
  const strip = page.getByRole('navigation', { name: '已打开的页面' });
  // Compares the full list in order. 今日经营 stays although it is one of the others.
  await expect(strip.getByRole('tab')).toHaveText(['今日经营', '线索']);
  await expect(tab(page, '线索')).toHaveAttribute('aria-selected', 'true');
});

test('a locked screen stays locked over a reload', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto('/');
  await account(page).click();
  await page.getByRole('menuitem', { name: '锁定屏幕' }).click();
  await page.getByRole('textbox', { name: '锁屏密码' }).fill('潮汐 42');
  await page.keyboard.press('Enter');
  const lock = page.getByRole('dialog', { name: '屏幕已锁定' });
  await expect(lock).toBeVisible();
  // Spreading turns the storage into a plain object that can be written as text. The lock is kept
  // over a reload, but the password must not be readable there.
  expect(await page.evaluate(() => JSON.stringify({ ...sessionStorage }))).not.toContain('潮汐');

  await page.reload();
  await lock.getByLabel('锁屏密码').fill('猜');
  await lock.getByRole('button', { name: '解锁' }).click();
  await expect(lock.getByRole('alert')).toHaveText('密码不正确，请重新输入');
  // While the screen is locked the account button must not show, neither after the reload nor
  // after a wrong password.
  await expect(account(page)).toBeHidden();
  await lock.getByLabel('锁屏密码').fill('潮汐 42');
  await page.keyboard.press('Enter');
  await expect(account(page)).toBeVisible();
});

// Two parts that are loaded only when needed, each with the button that opens it. One name is a
// pattern because the bell's label goes on after its beginning.
for (const [script, name] of [
  ['InboxPanel', /^通知中心/],
  ['ApprovalPanels', '提交办公申请'],
] as const) {
  test(`${script}: lost once, it opens the next time`, async ({ page, signIn }) => {
    // Aborts the script before the page is opened. The star stands for the part of the file name
    // that may differ.
    await page.route(`**/${script}-*.js`, (route) => route.abort());
    await signIn('everything');
    await page.goto('/#/office/approvals');
    const opener = page.getByRole('button', { name });
    await opener.click();
    await expect(page.getByText('页面的这一部分未能载入')).toBeVisible();

    await page.unroute(`**/${script}-*.js`);
    // Pressed again without a reload: the earlier failure must not be remembered as final.
    await opener.click();
    // Any focused element within the dialog will do, as the two parts need not begin with the same
    // field.
    await expect(page.getByRole('dialog').locator(':focus')).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(opener).toBeFocused();
  });
}

test('choices in the preferences hold at once and after a reload', async ({ page, signIn }) => {
  await signIn('tenantAdmin');
  await page.goto('/');
  await page.getByRole('button', { name: '偏好设置' }).click();
  const dialog = page.getByRole('dialog', { name: '偏好设置' });
  await dialog.getByText('深色').click();
  await dialog.getByRole('tab', { name: '布局' }).click();
  await dialog.getByText('双列菜单').click();
  await dialog.getByRole('tab', { name: '业务偏好' }).click();
  await dialog.getByLabel('默认分页条数').fill('10');
  await dialog.getByLabel('报表默认标题').fill('华东区销售总结');
  await dialog.getByRole('button', { name: '完成' }).click();
  await page.reload();
  // The button offers the light theme, which means that the dark one is in force.
  await expect(page.getByRole('button', { name: '切换亮色主题' })).toBeVisible();
  await expect(page.getByRole('navigation', { name: '一级菜单' })).toBeVisible();
  await expect(dock(page)).toBeHidden();
  for (const path of ['/sales/customers', '/settings/business']) {
    await page.goto(`/#${path}`);
    // Rows are recognised by their view button, which leaves out the header. Both lists have to
    // keep to the 10 that were chosen.
    await expect(page.getByRole('main').getByRole('row', { name: /查看/ })).toHaveCount(10);
  }
  await page.goto('/#/bi/reports');
  await page.getByRole('button', { name: /^阶段销售总结/ }).click();
  // The title is filled in from the preferences when a new report is begun.
  await expect(page.getByLabel(/^报告标题/)).toHaveValue('华东区销售总结');
});
