/*
 * Follows the figures and rows of the phone's home page to the lists they lead to, and back again.
 * Helpers read a number first, then open the list and compare it with the total stated there.
 * Other tests change the data, hold answers back or let requests fail, to see that the page shows
 * neither outdated numbers nor a premature all-clear. Several of them depend on the order in which
 * answers arrive, so the requests are held until the state in between was seen.
 */
import type { Page } from '@playwright/test';

import { eventBook } from '../gateway/services/calendar/event-book';
import { pendingTasks } from '../gateway/services/approvals/pending-tasks';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { expect, phone, staff, test } from './fixtures';
import { holdRequests } from './hold-requests';
import { button, countIn, dialog, title } from './questions';

test.use(phone);

const link = (page: Page, name: string) => page.getByRole('link', { name: new RegExp(`^${name}`) });
/**
 * Looks in the main navigation alone, so that a button of the same name elsewhere on the page is
 * not pressed.
 */
const tab = (page: Page, name: string) =>
  page.getByRole('navigation', { name: '主导航' }).getByRole('button', { name });

/**
 * Needs the present scope too, as the button is found by it. Waiting for the new name ensures that
 * the choice was taken over before figures are read.
 */
async function chooseScope(page: Page, from: string, to: string) {
  await button(page, `范围：${from}`).click();
  await dialog(page, '统计范围')
    .getByRole('radio', { name: new RegExp(`^${to}`) })
    .click();
  await expect(button(page, `范围：${to}`)).toBeVisible();
}

async function refresh(page: Page) {
  await button(page, '更多操作').click();
  await page.getByRole('menuitem', { name: '刷新' }).click();
}

/**
 * The count is read before the click, because the link is gone once the list is open. A figure of
 * 7 must lead to "共 7 条".
 */
async function openFigure(page: Page, name: string) {
  const count = await countIn(link(page, name));
  await link(page, name).click();
  await expect(page.getByText(new RegExp(`共 ${count} 条`)).first()).toBeVisible();
  await expect(page.getByText(/当前列表共/)).toBeHidden();
}

for (const scope of ['本人', '本部门'])
  test(`each figure of ${scope} opens the list of as many records`, async ({ page, signIn }) => {
    await signIn('manager');
    await page.goto('/#/overview');
    // The page opens with 本人, so only the other scope has to be chosen.
    if (scope !== '本人') await chooseScope(page, '本人', scope);
    for (const name of ['合作中客户', '进行中商机', '已赢单商机', '初步接洽', '方案报价']) {
      await openFigure(page, name);
      await tab(page, '工作台').click();
    }
  });

test('a figure opens its list again and again; the range lasts until the page is loaded anew', async ({
  page,
  signIn,
}) => {
  await signIn('manager');
  await page.goto('/#/overview');
  await chooseScope(page, '本人', '本部门');
  for (const name of ['待跟进线索', '本周待回访']) {
    await openFigure(page, name);
    await tab(page, '工作台').click();
  }
  await expect(link(page, '合作中客户')).toContainText('本部门（华东销售一部） · 截至 09:30');

  await link(page, '合作中客户').click();
  // Removing the condition changes the list that stays behind the tab. Opening the figure again
  // must bring the condition back, or the list would hold more than the figure counts.
  const condition = button(page, '移除条件：业务状态 合作中');
  await condition.click();
  await expect(condition).toBeHidden();
  await tab(page, '工作台').click();
  await openFigure(page, '合作中客户');
  await expect(condition).toBeVisible();

  await page.goto('/#/overview');
  // Going to an address that differs only after the # does not load the document again; the reload
  // does, and with it the chosen range is forgotten.
  await page.reload();
  await expect(button(page, '范围：本人')).toBeVisible();
});

test('a deleted lead no longer counts', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto('/#/overview');
  const figure = link(page, '待跟进线索');
  const count = await countIn(figure);
  await figure.click();
  await page
    .getByRole('button', { name: /^更多操作：/ })
    .first()
    .click();
  await button(page, '删除').click();
  await page
    .getByRole('dialog', { name: '删除这条线索？' })
    .getByRole('button', { name: '删除' })
    .click();
  await expect(page.getByText('已删除 1 条线索')).toBeVisible();
  // The list must count one fewer at once, while the home page is asked to refresh before its
  // figure is compared.
  await expect(page.getByText(`共 ${count - 1} 条`).first()).toBeVisible();
  await tab(page, '工作台').click();
  await refresh(page);
  await expect.poll(() => countIn(figure)).toBe(count - 1);
});

test('what comes first leads to as many to-dos and approvals', async ({
  gateway,
  page,
  signIn,
}) => {
  // Asks the gateway's book at each call, so it gives the number before the approval and again
  // after it.
  const waiting = () => gateway.part(pendingTasks).of(staff.manager).length;
  const count = waiting();
  await signIn('manager');
  await page.goto('/#/overview');
  const all = link(page, '查看全部');
  const todos = await countIn(all);
  await all.click();
  await expect(page.getByText(`共 ${todos} 项`)).toBeVisible();
  await button(page, '今日经营').click();

  await link(page, `${count} 个审批等您处理`).click();
  await page
    .getByRole('button', { name: /^办理：/ })
    .last()
    .click();
  await button(page, '通过').click();
  await button(page, '确认通过').click();
  // The click returns before the decision has reached the gateway, so the book is polled until the
  // task has left it.
  await expect.poll(waiting).toBeLessThan(count);
  await page.getByRole('banner').getByRole('button', { name: /^返回/ }).click();
  await tab(page, '工作台').click();
  await refresh(page);
  // Uses the number the book gives now instead of count - 1, as the test asks only that fewer are
  // waiting.
  await expect(link(page, `${waiting()} 个审批等您处理`)).toBeVisible();
});

test('a row leads to what it counts, whatever was left open there', async ({
  gateway,
  page,
  signIn,
}) => {
  const contract = gateway
    .part(tradeBook)
    .of('contracts')
    .find(({ ownerUserId }) => ownerUserId === staff.manager.id);
  await signIn('manager');
  await page.goto('/#/office/approvals');
  // Leaves approvals on another view and, below, commercial on one contract. The rows of the home
  // page must lead past both to what they count.
  await button(page, '我发起的').click();
  await page.goto(`/#/sales/commercial?tab=contracts&entityId=${contract?.id}`);
  await expect(button(page, '刷新审批')).toBeVisible();
  await page.goto('/#/overview');
  const pressed = (name: RegExp | string) => page.getByRole('button', { name, pressed: true });
  // Pairs each row with the sign that its list is narrowed rightly: a pressed view button or a
  // condition that can be removed.
  for (const [name, shown] of [
    [/个审批等您处理/, pressed(/^待我审批/)],
    [/^回款待审批/, button(page, '移除条件：业务状态 审批中')],
    [/^本周待回访/, button(page, '移除条件：本周')],
    [/^回访已逾期/, button(page, '移除条件：已逾期')],
  ] as const) {
    await page.getByRole('link', { name }).click();
    await expect(shown).toBeVisible();
    await tab(page, '工作台').click();
  }

  const plans = page.getByRole('button', { name: /^回款计划到期/ });
  // This row opens a dialog instead of a list, so its number is compared with the entries there,
  // and the first of them must lead on to the plan.
  const due = await countIn(plans);
  await plans.click();
  const rows = page.getByRole('dialog', { name: '回款计划到期' }).getByRole('listitem');
  await expect(rows).toHaveCount(due);
  await rows.first().getByRole('button').click();
  await expect(page.getByText('回款计划与记录').first()).toBeVisible();
  await button(page, '返回今日经营').click();
  await expect(plans).toBeVisible();
});

test('the row of today’s events leads to today, from whatever month', async ({
  gateway,
  page,
  signIn,
}) => {
  // Given in UTC; in Shanghai this is 15:00 to 16:00 on the 18th, so the event falls on today's
  // date there.
  const [startAt, endAt] = ['2026-12-18T07:00:00.000Z', '2026-12-18T08:00:00.000Z'];
  const event = { description: '', endAt, location: '', startAt, title: '新人培训' };
  gateway.part(eventBook).add(staff.stranger, event);
  await signIn('stranger');
  await page.goto('/#/office/calendar');
  // Leaves the calendar on the following month, which the row for today must override.
  await button(page, '下一月').click();
  await page.goto('/#/overview');
  await link(page, '今天有 1 个日程').click();
  await expect(page.getByRole('heading', { name: /^今天 · 12 月 18 日/ })).toBeVisible();
});

test('nothing is called done before approvals and calendar have answered', async ({
  gateway,
  page,
  signIn,
}) => {
  const nothing = page.getByText('今天没有需要优先处理的事项');
  const note = page.getByText('审批数暂时无法获取');
  // The page's own question; the tab's badge asks after it.
  gateway.fail({ kind: 'status', path: /approval-tasks$/, status: 500 });
  await signIn('stranger');
  await page.goto('/#/overview');
  await expect(note).toBeVisible();
  await expect(nothing).toBeHidden();

  // Holds the repeated question on its way. Between the vanished error and the answer the page
  // must not yet claim that nothing is left to do.
  const answer = await holdRequests(page, /approval-tasks$/);
  await note.getByRole('button', { name: '重试' }).click();
  await expect(note).toBeHidden();
  await expect(nothing).toBeHidden();
  answer();
  // Only the real answer permits the all-clear.
  await expect(nothing).toBeVisible();
  await button(page, '新增线索').click();
  await expect(title(page, '新建线索')).toBeVisible();
});

test('a late answer for another scope shows nowhere', async ({ page, signIn }) => {
  // The promise's resolve function is handed out, so that the test decides when the held answers
  // arrive.
  let answer = () => {};
  const late = new Promise<void>((resolve) => (answer = resolve));
  await page.route(/customer-records\?.*ownerUserId/, async (route) => {
    await late;
    // The page may have dropped the request by then, and continuing it would throw; such a failure
    // does not matter to this test.
    await route.continue().catch(() => undefined);
  });
  await signIn('manager');
  await page.goto('/#/overview');
  await chooseScope(page, '本人', '本部门');
  await expect(link(page, '合作中客户')).toContainText('本部门');
  // Read while the answer for 本人 is still held, so this is the department's count. Once that
  // answer is let go, the number must not change.
  const count = await countIn(link(page, '合作中客户'));
  answer();
  await refresh(page);
  await expect.poll(() => countIn(link(page, '合作中客户'))).toBe(count);
});

test('a figure that cannot be read leaves the others alone', async ({ gateway, page, signIn }) => {
  const customers = /customer-records$/;
  gateway.fail({ kind: 'status', path: customers, status: 403 });
  await signIn('sales');
  await page.goto('/#/overview');
  await expect(page.getByText('您没有查看该内容的权限')).toBeVisible();
  const retry = button(page, '重试：合作中客户');
  // Asking again does not help against a refusal, so no retry is offered; after the 503 below it
  // is.
  await expect(retry).toBeHidden();

  // The first try fails at once, the second when its notice was seen.
  const letGo = await holdRequests(page, /customer-records\?/);
  // Playwright asks the route registered last first. This one answers a single request with 503,
  // and the next falls through to the held route above, which keeps the notice of retrying in
  // sight.
  await page.route(/customer-records\?/, (route) => route.fulfill({ status: 503 }), { times: 1 });
  // Meant for the held second try: once let go it reaches the gateway and fails there, so the page
  // gives up and offers the retry button.
  gateway.fail({ kind: 'status', path: customers, status: 503 });
  await refresh(page);
  await expect(page.getByText('正在重试……')).toBeVisible();
  letGo();
  await expect(retry).toBeVisible();
  await expect(page.getByText('未能加载')).toBeVisible();
  await expect(link(page, '已赢单商机')).toBeVisible();
  await retry.click();
  await expect(link(page, '合作中客户')).toBeVisible();
  await expect(link(page, '已赢单商机')).toBeVisible();
});

test('whoever returns after a minute may read anew', async ({ page, signIn, time }) => {
  const stale = page.getByText('数据可能已更新，点击刷新');
  await signIn('sales');
  await page.goto('/#/overview');
  await expect(link(page, '合作中客户')).toBeVisible();
  // Tries both sides of the minute: after 59 seconds away the hint stays hidden, after 61 it
  // shows.
  for (const seconds of [59, 61]) {
    await tab(page, '我的').click();
    await time.pass(seconds * 1000);
    await tab(page, '工作台').click();
    await expect(link(page, '合作中客户')).toBeVisible();
    await expect(stale).toBeVisible({ visible: seconds > 60 });
  }
  await button(page, '刷新').click();
  await expect(stale).toBeHidden();
  // The two absences add up to 120 seconds, which moves the time of the figures from 09:30 to
  // 09:32.
  await expect(page.getByText('截至 09:32 · 上海时间')).toBeVisible();
});
