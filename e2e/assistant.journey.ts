/*
 * Drives the assistant beside the CRM pages: a test types an instruction, the agent plans it, and
 * the page carries the plan out by filling in forms and saving, with or without a question to the
 * user. Results are read from the log, the draft receipts and the page, and for writes mostly from
 * the gateway's books too. Much of it is about doing things once, though answers get lost, pages
 * are reloaded or a second tab or browser joins in. Waits for a response are therefore set up
 * before the action that causes it, and failures are armed just before the request they should
 * meet.
 */
import type { Page, Route } from '@playwright/test';

import { sessionBook } from '../gateway/services/assistant/session-book';
import { customerBook } from '../gateway/services/customers/customer-book';
import { leadBook } from '../gateway/services/leads/lead-book';
import { opportunityBook } from '../gateway/services/opportunities/opportunity-book';
import type { Gateway } from '../gateway/core/types';
import { expect, staff, test } from './fixtures';
import { button, dialog, row, tab } from './questions';
import { skipPauses, startAssistant } from './skip-pauses';

/**
 * Takes the page as an argument because several tests work with two pages at a time.
 */
const box = (page: Page) => page.getByRole('textbox', { name: '输入智能指挥指令' });
const log = (page: Page) => page.getByRole('log', { name: '智能指挥执行记录' });
const opportunityName = '杭州云杉 · 三坐标测量设备';

/**
 * A visible input box is the sign that the assistant has started. Nothing may be told to it
 * before.
 */
async function open(page: Page, path = '/sales/leads') {
  await page.goto(`/#${path}`);
  await startAssistant(page);
  await expect(box(page)).toBeVisible();
}

async function tell(page: Page, instruction: string) {
  await box(page).fill(instruction);
  await box(page).press('Control+Enter');
}

/**
 * A withdrawn lead stays in the book marked as deleted, so it has to be left out for "withdrawn"
 * to look like "gone".
 */
const leadsNamed = (gateway: Gateway, name: string) =>
  gateway
    .part(leadBook)
    .ofTenant(staff.sales.tenantId)
    .filter(({ control, lead }) => lead.name === name && !control.deleted);

/**
 * Looked up anew on every call. What it returns is the stored record, which one test changes to
 * play another user's edit.
 */
const opportunity = (gateway: Gateway) =>
  gateway
    .part(opportunityBook)
    .readableBy(staff.sales)
    .find(({ name }) => name === opportunityName);

// The hook reaches only the page of the fixture; tests that need this for a second page call it
// again with that one. The two tests that are about waiting drop the page's response listeners
// first, which undoes it.
test.beforeEach(skipPauses);

test('help offers what can be asked, and an answer leads to the record', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await open(page);
  await expect(page.getByText(/^本地演示：智能体按脚本执行，没有语言模型。/)).toBeVisible();
  await tell(page, '帮助');
  const option = dialog(page, '需要您补充或消歧').getByRole('button', { name: /^查询 / });
  // Cuts the customer's name out of the label, so "查询 岳麓" would give "岳麓". The name depends on the
  // data and is needed below to find the link and the row.
  const [, customer = ''] = /^查询 (.+)$/.exec((await option.textContent())?.trim() ?? '') ?? [];
  await option.click();
  await expect(
    log(page).getByText(/^步骤进展：已完成「检索业务记录」数据读取 · 客户/),
  ).toBeVisible();
  const answer = log(page).getByRole('listitem').filter({ hasText: '执行结果' });
  await answer.getByRole('link', { exact: true, name: customer }).click();
  await expect(tab(page, '客户')).toHaveAttribute('aria-selected', 'true');
  await expect(page.getByText('共 1 条')).toBeVisible();
  await expect(row(page, customer)).toBeVisible();
});

test('what cannot be withdrawn is asked about first; a lead is saved while the user types on', async ({
  gateway,
  page,
  signIn,
}) => {
  // Triples the time limit, since three records are written one after another.
  test.slow();
  const company = '苏州湾精密光学有限公司';
  const filed = () =>
    gateway
      .part(customerBook)
      .ofTenant(staff.sales.tenantId)
      .filter(({ name }) => name === company);
  await signIn('sales');
  await open(page);
  // Takes the example out of the box's own placeholder, between "（例如：" and "）", so what users are
  // invited to type is proved to work. If that wording changes, an empty instruction goes out and
  // the question below never comes.
  const example = /（例如：(.+)）/.exec((await box(page).getAttribute('placeholder')) ?? '');
  await tell(page, example?.[1] ?? '');
  const question = dialog(page, '待您单次确认页面草稿保存');
  const confirm = question.getByRole('button', { name: '确认保存当前页面草稿' });
  await expect(question.getByText(`新建客户：${company}`)).toBeVisible();
  expect(filed()).toEqual([]);
  await confirm.click();
  // The same button confirms both questions. Without waiting for the contact's question, the
  // second click could still hit the customer's.
  await expect(question.getByText(/新建联系人：/)).toBeVisible({ timeout: 20_000 });
  expect(filed()).toHaveLength(1);
  await confirm.click();
  const drafts = page.getByRole('region', { name: '会话草稿回执' });
  await expect(drafts.getByText('草稿已存')).toHaveCount(2, { timeout: 20_000 });
  await expect(row(page, '李文博').filter({ hasText: company })).toBeVisible();
  await expect(log(page).getByText(/保存联系人/)).toBeVisible();

  await tell(page, '新建线索 园区展会咨询');
  // The drawer that the agent opens meanwhile leaves the user where they are.
  let typed = '';
  // Two receipts are there already, so the typing goes on until that of the lead is the third. How
  // many characters this takes depends on the agent's speed, hence the record of what was typed.
  while ((await drafts.getByText('草稿已存').count()) < 3) {
    await page.keyboard.type('下', { delay: 50 });
    typed += '下';
  }
  // Equality shows that not one keystroke went into the drawer.
  await expect(box(page)).toHaveValue(typed);
  await expect(box(page)).toBeFocused();
  expect(leadsNamed(gateway, '园区展会咨询')).toHaveLength(1);
  await page.keyboard.press('Escape');
  // The withdrawal is done but its answer is lost; the page has to find that out and must not
  // report a failure.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /withdraw$/ });
  await drafts.getByRole('button', { name: '一键撤回' }).click();
  await expect(drafts.getByText('已撤回')).toBeVisible();
  await expect(page.getByText(/^撤回草稿未完成/)).toBeHidden();
  expect(leadsNamed(gateway, '园区展会咨询')).toEqual([]);
  await expect(row(page, '园区展会咨询')).toBeHidden();
});

test('an instruction from yesterday waits until the user starts it', async ({
  gateway,
  page,
  signIn,
}) => {
  const name = '台州湾注塑机械咨询';
  await signIn('sales');
  await open(page);
  // The window goes before it sees what the agent has made of it.
  gateway.fail({ kind: 'drop-before', path: /poll$/, times: 99 });
  // Listens before the instruction is sent, as the response might otherwise be over before anybody
  // waits for it.
  const sent = page.waitForResponse(/turns/);
  await tell(page, `新建线索 ${name}`);
  await sent;
  // Opened in the same context, so it is a new tab of the same browser and not another browser.
  const next = await page.context().newPage();
  await page.close();
  gateway.clearFaults();
  // Fifteen hours, which makes the plan one of the day before.
  gateway.clock.advance(15 * 60 * 60 * 1000);

  // The browser's clock has to agree with the gateway's, which has just been moved; otherwise the
  // plan would not look old to the page.
  await next.clock.install({ time: gateway.clock.now() });
  skipPauses({ gateway, page: next });
  await signIn('sales', next);
  await open(next, '/sales/customers');
  await expect(next.getByText(`待确认页面保存：新建线索：${name}`)).toBeVisible();
  // Still where the user went: a plan that waits must not lead the page away to the leads.
  await expect(next).toHaveURL(/sales\/customers$/);
  expect(leadsNamed(gateway, name)).toEqual([]);
  await button(next, '立即执行').click();
  await expect(log(next).getByText(/^线索 .+ 已保存。$/)).toBeVisible({ timeout: 15_000 });
  expect(leadsNamed(gateway, name)).toHaveLength(1);
});

// The same race in both modes. Saving automatically, the two browsers are made to overlap by the
// routes below; with confirmation, the clicks set the order.
for (const mode of ['自动保存草稿', '逐笔确认写入']) {
  test(`two browsers carry out a plan once: ${mode}`, async ({
    browser,
    gateway,
    page,
    signIn,
  }) => {
    const name = '冷链监控设备询价';
    test.slow();
    const asks = mode === '逐笔确认写入';
    const confirm = (where: Page) => button(where, '确认保存当前页面草稿').click();
    const saved = (where: Page) => where.waitForResponse(/lead-records$/);
    await signIn('sales');
    await open(page);
    await page.getByText(mode, { exact: true }).click();
    // What the agent makes of it reaches this browser once the other one stands by.
    const polls = /\/poll\b/;
    // Keeps the plan from the first browser until the second has opened it as well. The pattern is
    // kept in a constant because unroute needs the same one.
    await page.route(polls, (route) => route.abort());
    const sent = page.waitForResponse(/turns/);
    await tell(page, `新建线索 ${name}`);
    await sent;
    // A separate context, so the two share no storage and cannot settle between themselves who
    // goes first. The origin is that of the first page, which leads both to the same gateway.
    const other = await browser.newPage({ baseURL: new URL(page.url()).origin });
    await other.clock.install({ time: gateway.clock.now() });
    skipPauses({ gateway, page: other });
    await signIn('sales', other);
    await open(other, '/sales/customers');
    await expect(button(other, '立即执行')).toBeVisible();

    // Unasked, both find the plan open, and save.
    let goOn = () => {};
    const isSecondSaving = new Promise<void>((resolve) => (goOn = resolve));
    // Matches an address that ends in the session's id, so polls and other calls below a session
    // pass. In automatic mode the first browser is held here, before it can see how the plan
    // stands, until the second is about to save.
    await page.route(/commander\/sessions\/[\w-]+$/, async (route) => {
      if (!asks) await isSecondSaving;
      await route.continue();
    });
    await page.unroute(polls);
    await expect(dialog(page, '新增人工线索').getByLabel('线索名称')).toHaveValue(name);
    await other.route(/lead-records$/, async (route) => {
      // The order within the array matters: saved(page) starts listening, and only then does goOn
      // let the first browser continue. The second one's save is held until the first one's is
      // answered, so it arrives for a plan that has just been carried out.
      if (!asks) await Promise.all([saved(page), goOn()]);
      await route.continue();
    });
    const isSaved = saved(other);
    await button(other, '立即执行').click();
    if (asks) await confirm(other);
    await isSaved;
    await expect(log(other).getByText(/^线索 .+ 已保存。$/)).toBeVisible({ timeout: 15_000 });
    if (asks) await confirm(page);
    await expect(log(page).getByText(/^线索 .+ 已保存。$/)).toBeVisible({ timeout: 15_000 });
    // Both browsers report the lead as saved, yet the book holds one.
    expect(leadsNamed(gateway, name)).toHaveLength(1);
    await other.close();
  });
}

test('the mode on show is the one that the next instruction follows', async ({
  gateway,
  page,
  signIn,
}) => {
  const name = '温州湾阀门配套咨询';
  const chosen = (label: string) => page.getByRole('radio', { name: label });
  await signIn('sales');
  await open(page);
  await tell(page, '查询 岳麓');
  await expect(log(page).getByText(/^与“岳麓”有关的记录/)).toBeVisible();
  // What both failures have in common; each is spread into its own call because a failure serves
  // one request.
  const switching = { method: 'PUT', path: /approval-mode$/ };
  gateway.fail({ ...switching, kind: 'lose-answer' });
  await page.getByText('逐笔确认写入').click();
  // Grey until it is known what became of it
  await expect(chosen('逐笔确认写入')).toBeEnabled();
  await expect(chosen('逐笔确认写入')).toBeChecked();
  await expect(page.getByText('切换写入审批模式未成功。')).toBeHidden();

  // Nobody can tell what became of it: the old mode is shown, and holds.
  gateway.fail({ ...switching, kind: 'lose-answer' });
  // After the first switch the page could still learn the outcome. With the poll dropped as well,
  // that way is closed.
  gateway.fail({ kind: 'drop-before', path: /poll$/ });
  await page.getByText('自动保存草稿').click();
  await expect(page.getByText('切换写入审批模式未成功。')).toBeVisible();
  await expect(chosen('逐笔确认写入')).toBeChecked();
  // The gateway may have taken the switch to automatic saving, but the page shows confirmation,
  // and that is what must be followed.
  await tell(page, `新建线索 ${name}`);
  await expect(dialog(page, '待您单次确认页面草稿保存')).toBeVisible();
  expect(leadsNamed(gateway, name)).toEqual([]);
});

test('with every write confirmed a new lead waits for the user', async ({
  gateway,
  page,
  signIn,
}) => {
  const name = '冷链监控设备询价';
  await signIn('sales');
  await open(page, '/sales/customers');
  await button(page, '宽屏展开智能助手').click();
  await page.getByText('逐笔确认写入').click();
  await tell(page, `新建线索 ${name}`);
  const question = dialog(page, '待您单次确认页面草稿保存');
  // The focus is on the dialog itself and not on one of its buttons, which is why Enter has
  // nothing to press further down.
  await expect(question).toBeFocused();
  // What is to be confirmed is in view.
  await expect(dialog(page, 'CRM智能体指挥台（宽屏视图）')).toBeHidden();
  await expect(question).toBeFocused();
  // A stray key answers nothing.
  await page.keyboard.press('Enter');
  await question.getByRole('button', { name: '稍后处理' }).click();
  await expect(page.getByText(`待确认页面保存：新建线索：${name}`)).toBeVisible();
  // Putting the question off keeps the filled-in form; it merely stays unsaved.
  await expect(dialog(page, '新增人工线索').getByLabel('线索名称')).toHaveValue(name);
  expect(leadsNamed(gateway, name)).toEqual([]);
  // The box below keeps its height when it loses the focus.
  await page.setViewportSize({ height: 768, width: 1366 });
  await box(page).click();
  // Holds the mouse button for a tenth of a second. The box loses the focus on pressing, and if it
  // changed its height then, the button would slip from under the pointer and the click would be
  // lost.
  await button(page, '打开保存确认框').click({ delay: 100 });
  await question.getByRole('button', { name: '确认保存当前页面草稿' }).click();
  await expect(log(page).getByText(/^线索 .+ 已保存。$/)).toBeVisible({ timeout: 15_000 });
  expect(leadsNamed(gateway, name)).toHaveLength(1);

  // A draft of the agent's own that waits gives way to the next order.
  await tell(page, '新建线索 园区展会咨询');
  await question.getByRole('button', { name: '稍后处理' }).click();
  await tell(page, '新建线索 阀门配套咨询');
  await expect(question.getByText('新建线索：阀门配套咨询')).toBeVisible();
  // The question and one form. The form of the order that gave way would be a third.
  await expect(page.getByRole('dialog')).toHaveCount(2);
});

test('an allowed write holds for the record as it was, and a lost answer changes nothing', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await open(page, '/sales/opportunities');
  const question = dialog(page, '待您单次确认草稿写入');
  const allow = question.getByRole('button', { name: '确认本次写入' });
  // It opens while the user types elsewhere.
  const keyword = page.getByRole('main').getByRole('textbox', { name: '关键词' });
  // Puts the focus into the search field of the page while the assistant's request is under way,
  // so the question opens on somebody who is typing.
  const type = async (route: Route) => {
    await keyword.focus();
    await route.continue();
  };
  // Once is enough; on later requests it would take the focus away from the question.
  await page.route(/\/commander\//, type, { times: 1 });
  await tell(page, `修改商机 ${opportunityName} 金额 1286000`);
  await expect(question).toBeFocused();
  await page.keyboard.press('Enter');
  // Still open, so Enter did not allow the write. The amount typed as 1286000 is shown with two
  // decimals.
  await expect(question.getByText('1286000.00')).toBeVisible();
  await question.getByLabel('写入审批备注').fill('以最新报价为准');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /approvals\/decide$/ });
  await allow.click();
  await expect(question).toBeHidden();
  await expect(log(page).getByText(/预计金额已改为 1,286,000.00 CNY。$/)).toBeVisible();
  await expect(page.getByText('写入授权确认未完成。')).toBeHidden();
  expect(opportunity(gateway)?.expectedAmountText).toBe('1286000.00');
  await expect(row(page, opportunityName)).toContainText('1286000.00 CNY');

  await tell(page, `修改商机 ${opportunityName} 金额 990000`);
  // The note belonged to the previous write and must not be carried over to this one.
  await expect(question.getByLabel('写入审批备注')).toHaveValue('');
  const stored = opportunity(gateway);
  // Stands for an edit by somebody else between the question and the permission. The permission
  // was given for the earlier state, so 990000 is refused and 1286000.00 remains.
  if (stored) Object.assign(stored, { updatedAt: gateway.clock.iso() });
  await allow.click();
  await expect(log(page).getByText(/^没有写入：资料已被他人修改/)).toBeVisible();
  expect(opportunity(gateway)?.expectedAmountText).toBe('1286000.00');
});

test('what the agent wrote is read and fetched without leaving it', async ({ page, signIn }) => {
  await signIn('sales');
  await open(page);
  await tell(page, `生成文档 ${opportunityName}`);
  await dialog(page, '待您单次确认草稿写入').getByRole('button', { name: '确认本次写入' }).click();
  const drafts = page.getByRole('region', { name: '会话草稿回执' });
  const stage = drafts.getByRole('listitem').filter({ hasText: '方案报价文档' });
  // The download has to be awaited before the click that starts it, or the event could be missed.
  const sheet = page.waitForEvent('download');
  await stage.getByRole('button', { name: '下载 Excel (.xlsx)' }).click();
  expect((await sheet).suggestedFilename()).toBe('阶段配套核对表.xlsx');

  const list = drafts.getByRole('listitem').filter({ hasText: '需求确认清单' });
  await list.getByRole('button', { name: '在线预览' }).click();
  const preview = dialog(page, /^文档在线预览 · .+ · 需求确认清单$/);
  await expect(preview.getByText('文档结构与系统事实合规校验已通过')).toBeVisible();
  await preview.getByRole('button', { name: '关闭' }).last().click();

  // Below the answer stands the last document.
  await log(page).getByRole('button', { name: '在线预览 / 下载合同' }).click();
  await expect(page.getByRole('dialog').getByText('购买合同').first()).toBeVisible();
  await page.keyboard.press('Escape');
  await drafts.getByRole('button', { name: '对话微调 V+1' }).click();
  // Typed without naming a field, so this works only if the button has put the cursor into the
  // instruction box.
  await page.keyboard.type('质保延长到24个月');
  await page.keyboard.press('Control+Enter');
  await expect(log(page).getByText(/^购买合同 V2 已生成/)).toBeVisible();
});

test('the new-media page shows what its own example has the agent archive', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await open(page, '/agent/new-media-growth');
  await tab(page, '智能体指挥台协同指令示例').click();
  // Read before the tabs are switched, and told word for word later on, so the example on show is
  // itself what is tested.
  const example = await page.getByText(/^“读取近 14 天/).textContent();
  await tab(page, '③ 发布回执与线索复盘').click();
  await page.getByText(/^14·30·60天获客复盘/).click();
  await tell(page, example ?? '');
  // The page was open before the agent wrote, and has to show the new row without being loaded
  // again.
  await expect(row(page, '智能体指挥台沉淀').filter({ hasText: '仅调整开场提问' })).toBeVisible();
});

test('a lost answer is not a lost instruction, and the other way round', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  await signIn('sales');
  await open(page);
  // The page does not ask again before its notice was seen.
  page.removeAllListeners('response');
  // Stops the page's timers a second ahead of the gateway's time, so the notice stays up long
  // enough to be seen.
  await page.clock.pauseAt(gateway.clock.now() + 1000);
  // The answer to the new session, too: it is taken up as it stands there, empty.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /sessions$/ });
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /turns$/ });
  await tell(page, '查询 岳麓');
  await expect(page.getByText('指令仍在后台执行推理中，正在自动同步最新进度…')).toBeVisible();
  skipPauses({ gateway, page });
  await page.clock.resume();
  await time.pass(2200);
  // Evaluated at each check, so the same locator serves for one answer here and for two at the
  // end.
  const answers = log(page).getByText(/^与“岳麓”有关的记录/);
  await expect(answers).toHaveCount(1);
  await expect(page.getByText(/^指令仍在后台执行/)).toBeHidden();

  const failed = page.getByText('指令执行未完成，请核对当前会话状态后重试。');
  // Here the instruction never arrives, which is why the text has to return to the box.
  gateway.fail({ kind: 'drop-before', method: 'POST', path: /turns$/ });
  await tell(page, '查询 岳麓');
  await expect(failed).toBeVisible();
  await expect(box(page)).toHaveValue('查询 岳麓');

  // It did arrive, but nobody could see that: sent again, it runs once.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /turns$/ });
  // Without polls the page cannot see that the instruction arrived, and has to treat it like the
  // one before.
  gateway.fail({ kind: 'drop-before', method: 'GET', path: /poll$/, times: 9 });
  await box(page).press('Control+Enter');
  await expect(failed).toBeVisible();
  gateway.clearFaults();
  await box(page).press('Control+Enter');
  // Four sends, two answers: the first instruction, then the one that was dropped, delivered
  // unseen and sent again.
  await expect(answers).toHaveCount(2);
  await expect(log(page).getByText('指令：查询 岳麓')).toHaveCount(2);
  // Although the answer to the new session was lost, no second session was begun.
  expect(gateway.part(sessionBook).ofUser(staff.sales)).toHaveLength(1);
});

test('a saved lead is saved once, though its receipt was lost and the page loaded anew', async ({
  gateway,
  page,
  signIn,
}) => {
  const name = '台州湾注塑机械咨询';
  await signIn('sales');
  await open(page);
  // The receipt is how the page reports its save to the agent. Nine failures outlast the repeats
  // until the reload.
  gateway.fail({ kind: 'drop-before', method: 'POST', path: /receipt$/, times: 9 });
  const reports = page.waitForRequest(/receipt/);
  await tell(page, `新建线索 ${name}`);
  // Once the report is on its way the lead has been saved, so the reload falls between the save
  // and its acknowledgement.
  await reports;
  await page.reload();
  await startAssistant(page);
  await expect(box(page)).toBeVisible();
  gateway.clearFaults();
  await expect(log(page).getByText(/^线索 .+ 已保存。$/)).toBeVisible({ timeout: 20_000 });
  expect(leadsNamed(gateway, name)).toHaveLength(1);
});

test('what was done on the page while the network failed is reported once it is back', async ({
  context,
  gateway,
  page,
  signIn,
}) => {
  const name = '温州湾阀门配套咨询';
  await signIn('sales');
  await open(page);
  // The answer to the lead arrives, nothing after it.
  let isSaved = false;
  page.on('response', (answer) => {
    // Stays true once set, whatever answers follow.
    isSaved ||= answer.request().method() === 'POST' && /lead-records$/.test(answer.url());
  });
  // Lets everything through up to the saved lead; the next request takes the network down and is
  // itself aborted.
  await page.route(/\/crm-/, async (route) => {
    if (!isSaved) return route.continue();
    await context.setOffline(true);
    await route.abort();
  });
  await tell(page, `新建线索 ${name}`);
  // Asks the book, as the page cannot learn more by now.
  await expect.poll(() => leadsNamed(gateway, name).length).toBe(1);
  await expect(page.getByRole('alert').filter({ hasText: /无法连接|未完成/ })).toBeVisible();
  // Waits for handlers still running. One that finished late would otherwise take the network down
  // again after the next line.
  await page.unrouteAll({ behavior: 'wait' });
  await context.setOffline(false);
  await expect(log(page).getByText(/^线索 .+ 已保存。$/)).toBeVisible({ timeout: 20_000 });
  expect(leadsNamed(gateway, name)).toHaveLength(1);
});

test('a plan that one tab carries out is left to it', async ({ gateway, page, signIn }) => {
  const name = '冷链监控设备询价';
  await signIn('sales');
  await open(page);
  await page.getByText('逐笔确认写入').click();
  await tell(page, `新建线索 ${name}`);
  const confirm = button(page, '确认保存当前页面草稿');
  // The first tab must hold the plan before the second opens, or it would be left to chance which
  // of them carries it out.
  await expect(confirm).toBeVisible();

  // Same context, so the tabs share their storage, unlike the two browsers above.
  const other = await page.context().newPage();
  await signIn('sales', other);
  await open(other, '/sales/customers');
  await expect(other.getByText('页面操控正在另一个浏览器标签页中进行。')).toBeVisible();
  await confirm.click();
  await expect(log(page).getByText(/^线索 .+ 已保存。$/)).toBeVisible({ timeout: 15_000 });
  // Tells the tab by hand that the user has turned to it, which makes it catch up with what the
  // other one did.
  await other.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(log(other).getByText(/^线索 .+ 已保存。$/)).toBeVisible();
  await expect(other).toHaveURL(/sales\/customers$/);
  expect(leadsNamed(gateway, name)).toHaveLength(1);
});

test('a long run tells how far it is and can be narrowed, in either view', async ({
  page,
  signIn,
  time,
}) => {
  // How long it takes is what this is about.
  page.removeAllListeners('response');
  await signIn('sales');
  await open(page);
  await tell(page, '汇总商机');
  await expect(page.getByRole('region', { name: '任务执行清单' })).toContainText('汇总各阶段商机');
  // Just over a minute, after which the first progress message is due.
  await time.pass(62_000);
  const progress = page.getByRole('status', { name: '运行中分钟级进度反馈' });
  await expect(progress).toHaveText('已取得各阶段商机，正在核对金额');
  await button(page, '宽屏展开智能助手').click();
  const wide = dialog(page, 'CRM智能体指挥台（宽屏视图）');
  await expect(page.getByRole('region', { name: 'CRM智能体指挥台' })).toBeHidden();
  await wide.getByLabel('输入运行中纠偏').fill('只看方案报价');
  await wide.getByRole('button', { name: '注入纠偏' }).click();
  await expect(wide.getByText('运行中纠偏：只看方案报价')).toBeVisible();
  // Brings the run to 137 seconds. The correction was given halfway, and the result must keep to
  // it: one stage listed, the other absent.
  await time.pass(75_000);
  await expect(wide.getByText(/方案报价：\d+个，[\d,.]+ CNY/)).toBeVisible();
  await expect(wide.getByText(/商务谈判：/)).toBeHidden();
  await page.getByRole('button', { name: '退出宽屏恢复侧栏' }).click();
  // The result was produced in the wide view and has to be in the side panel's log as well.
  await expect(log(page).getByText(/方案报价：/)).toBeVisible();
});

test('the enterprise’s rules are published for all', async ({ browser, page, signIn }) => {
  await signIn('tenantAdmin');
  await open(page);
  await button(page, '管理企业智能体作业规范').click();
  const rules = dialog(page, '企业CRM智能体作业规范');
  const text = rules.getByLabel('企业作业规范正文');
  await expect(text).toHaveValue(/同名客户/);
  await text.fill('1. 金额以最新报价为准。');
  await page.keyboard.press('Escape');
  // Escape on changed text asks first; cancelling keeps the editor and its words.
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click();
  await rules.getByRole('button', { name: '保存草稿' }).click();
  await expect(rules.getByText('未发布的草稿：v2')).toBeVisible();
  await page.keyboard.press('Escape');
  await button(page, '管理企业智能体作业规范').click();
  // Reopened, the editor shows the published rules. The draft has to be loaded on purpose.
  await expect(text).toHaveValue(/同名客户/);
  await rules.getByRole('button', { name: '载入未发布的草稿 v2' }).click();
  await expect(text).toHaveValue('1. 金额以最新报价为准。');
  await rules.getByRole('button', { name: '保存并立即发布' }).click();
  // The draft took number 2, and publishing it takes the next one, 3.
  await expect(page.getByText('已发布企业智能体作业规范 v3。').first()).toBeVisible();

  // Another user in a separate context, to show that the rules hold beyond the administrator's own
  // session.
  const colleague = await browser.newPage({ baseURL: new URL(page.url()).origin });
  await signIn('sales', colleague);
  await open(colleague);
  await expect(colleague.getByText('作业规范 v3')).toBeVisible();
  await colleague.close();
});
