/*
 * Asks the assistant questions about data and about how to operate the CRM, and compares its
 * answers with lists, dialogs and access rights. The tests open the assistant over an ordinary
 * page, choose a tab and read the answers from one region of the conversation. Several of them
 * lose or drop a request on purpose, to see that the question survives and can be repeated. Typed
 * drafts are followed through changes of tab and between the sidebar and the wide view.
 */
import type { Page } from '@playwright/test';

import { expect, test } from './fixtures';
import { button, dialog, field, tab } from './questions';
import { skipPauses, startAssistant } from './skip-pauses';

const box = (page: Page) => field(page, '输入数据问题');
const helpBox = (page: Page) => field(page, '输入操作问题');
const talk = (page: Page) => page.getByRole('region', { name: '助手问题与回答' });

/**
 * Visibility of the conversation is awaited last, so callers can choose a tab within it straight
 * away.
 */
async function openAssistant(page: Page, path = '/sales/leads') {
  await page.goto(`/#${path}`);
  await startAssistant(page);
  await tab(page, '问数与帮助').click();
  await expect(talk(page)).toBeVisible();
}

/**
 * Waits until the question stands in the conversation, so it suits only questions that reach the
 * service. The box is not expected to be empty, since a question that was not understood stays in
 * it.
 */
async function ask(page: Page, question: string) {
  await box(page).fill(question);
  await box(page).press('Control+Enter');
  await expect(talk(page).getByText(`我的问题 ${question}`)).toBeVisible();
}

// Runs before the body of each test, and so before startAssistant is called.
test.beforeEach(skipPauses);

test('the suggested question counts what the list holds, and its details name them', async ({
  page,
  signIn,
}) => {
  await signIn('everything');
  await openAssistant(page);
  await tab(page, '数据问数').click();
  await expect(button(page, '本月新增线索有多少？ 按 Tab 键具现该问题')).toBeVisible();
  await box(page).press('Tab');
  await expect(box(page)).toHaveValue('本月新增线索有多少？');
  await expect(box(page)).toBeFocused();
  await button(page, '发送').click();
  const figure = talk(page).getByRole('heading', { name: /^新增线索 · \d+条$/ });
  // Keeps the number as text for the patterns below. A heading without digits gives '', which the
  // later texts do not match.
  const [count = ''] = /\d+/.exec(await figure.innerText()) ?? [];
  await expect(box(page)).toHaveValue('');

  await page.getByText('查看明细（单独计量）').click();
  await button(page, '读取当前有权明细').click();
  await expect(talk(page).getByText(`第1页，共${count}条（最多展示200条）`)).toBeVisible();
  await talk(page).getByRole('button', { name: '下一页' }).click();
  // A locator is looked up anew at each use, so this one still finds the table after the view or
  // the tab has changed.
  const details = talk(page).getByRole('region', { exact: true, name: '指标明细' }).last();
  // The second page holds what is left after the first 20, and the heading is a row as well: 33
  // leads give 33 - 20 + 1 = 14 rows. This holds for 21 to 40 leads.
  await expect(details.getByRole('row')).toHaveCount(Number(count) - 20 + 1);
  // It is in the wide view, too, and back in the sidebar.
  for (const view of ['宽屏展开智能助手', '还原侧栏，退出宽屏恢复侧栏']) {
    await button(page, view).click();
    await expect(details.getByRole('row')).toHaveCount(Number(count) - 20 + 1);
  }
  await expect(button(page, '宽屏展开智能助手')).toBeFocused();
  await tab(page, '智能指挥').click();
  await expect(talk(page)).toBeHidden();
  await tab(page, '问数与帮助').click();
  // The second page is still shown, so neither the answer nor its place in the details was lost
  // with the change of tab.
  await expect(details.getByRole('row')).toHaveCount(Number(count) - 20 + 1);

  const main = page.getByRole('main');
  // The month of the question is set by hand in the list. The keys are sources of patterns; '^至$'
  // is anchored so that no longer label containing that character matches.
  for (const [label, day] of Object.entries({
    '^建立日期从': '2026-12-01',
    '^至$': '2026-12-31',
  })) {
    await main.getByRole('textbox', { name: new RegExp(label) }).fill(day);
    await main.getByRole('textbox', { name: new RegExp(label) }).press('Tab');
  }
  await main.getByRole('button', { exact: true, name: '查询' }).click();
  // The list counts on its own, so the assistant's figure is compared with a second source.
  await expect(main.getByText(`共 ${count} 条`)).toBeVisible();
});

test('a help question whose answer was lost is asked once, in whichever view', async ({
  page,
  gateway,
  signIn,
}) => {
  const question = '怎样把线索转成客户？';
  await signIn('sales');
  await openAssistant(page);
  await helpBox(page).fill('公海客户怎么领取');
  await button(page, '提问').click();
  await expect(talk(page).getByText('请按“领取和释放公海客户”的步骤操作。')).toBeVisible();

  await helpBox(page).fill(question);
  // The question arrives and only its answer is lost, so asking it afresh could record it twice.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /help\/questions$/ });
  await button(page, '提问').click();
  await expect(page.getByText('提问未完成，请核对原问题后重试。')).toBeVisible();
  await expect(helpBox(page)).toBeDisabled();
  await page.getByText('操作问答历史').click();
  // While the outcome is open, older questions are blocked too, not just the box.
  await expect(button(page, '公海客户怎么领取')).toBeDisabled();

  await button(page, '宽屏展开智能助手').click();
  const wide = dialog(page, 'CRM智能体指挥台（宽屏视图）');
  await expect(helpBox(page)).toHaveValue(question);
  await wide.getByRole('button', { name: '核对原提问' }).click();
  await expect(wide.getByText('请按“把线索转为客户”的步骤操作。')).toBeVisible();
  // One entry in the history shows that checking found the first question instead of adding
  // another.
  await expect(button(page, question)).toHaveCount(1);
  await expect(button(page, '公海客户怎么领取')).toBeEnabled();
});

test('what is not understood says so and offers what is; typed words come back', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('everything');
  await openAssistant(page, '/sales/customers');
  await tab(page, '数据问数').click();
  await ask(page, '回款最多的客户是谁');
  await expect(talk(page).getByText('没有理解“最多”，请换一种问法。')).toBeVisible();
  await expect(box(page)).toHaveValue('回款最多的客户是谁');
  // Tab puts the suggestion over the typed words; the draft has to be kept somewhere for the
  // button below to bring it back.
  await box(page).press('Tab');
  await expect(box(page)).toHaveValue('客户存量有多少？');
  await button(page, '恢复草稿').click();
  await expect(box(page)).toHaveValue('回款最多的客户是谁');

  await ask(page, '建国上月的回款');
  // The given name alone does not settle who is meant, so the answer comes after a person is
  // chosen.
  await button(page, '王建国（CH00005）').click();
  await expect(talk(page).getByText(/负责人：王建国/)).toBeVisible();
  gateway.fail({ kind: 'drop-before', method: 'POST', path: /ask$/ });
  await box(page).fill('那本月呢');
  // Sent by hand, because ask() would wait for the question to appear in the conversation, and
  // this request is dropped before it arrives.
  await box(page).press('Control+Enter');
  await expect(page.getByText('提问未完成，请核对原问题后重试。')).toBeVisible();
  await expect(talk(page).getByText(/负责人：王建国/)).toBeVisible();
  // Pressed again without typing, which works only if the failed question is still in the box.
  await box(page).press('Control+Enter');
  // The follow-up names no person and no payments, so 王建国 must come from the question before. The
  // dates at the start tell this answer from the earlier one about last month.
  await expect(
    talk(page).getByText(/^时间：2026-12-01 至 2026-12-31；.+负责人：王建国/),
  ).toBeVisible();

  await tab(page, '智能指挥').click();
  await field(page, '输入智能指挥指令').fill('汇总商机');
  await tab(page, '问数与帮助').click();
  await tab(page, '数据问数').click();
  await box(page).fill('还没问完');
  await tab(page, '智能指挥').click();
  // Each tab keeps its own draft: filling one box must not clear or overwrite the other.
  await expect(field(page, '输入智能指挥指令')).toHaveValue('汇总商机');
  await tab(page, '问数与帮助').click();
  await expect(box(page)).toHaveValue('还没问完');
});

test.describe('without the page of approvals', () => {
  // The approvals page is left out, and so is the page that holds payments, which the refusal of
  // details below depends on.
  test.use({ granted: { sales: ['/overview', '/sales/leads', '/bi/reports'] } });

  test('nobody is offered questions about them', async ({ page, signIn }) => {
    await signIn('sales');
    await openAssistant(page);
    await tab(page, '数据问数').click();
    await button(page, '示例问题').click();
    const examples = dialog(page, '示例问题');
    // Waits for the examples first; in a dialog that is still empty, the count of 0 below would
    // hold for no reason.
    await expect(examples.getByRole('button', { name: /本月业绩概览/ }).first()).toBeVisible();
    await expect(examples.getByText(/我审批/)).toHaveCount(0);
    await examples.getByRole('button', { exact: true, name: '本月回款有多少？' }).click();
    await expect(examples).toBeHidden();
    await page.getByText('查看明细（单独计量）').click();
    await button(page, '读取当前有权明细').click();
    await expect(talk(page).getByText(/^当前账号没有这些记录所在页面的权限/)).toBeVisible();
    await ask(page, '等我审批的申请有哪些');
    await expect(talk(page).getByText('当前账号没有申请与审批入口权限。')).toBeVisible();
  });
});

test('without its command workspace the assistant still answers', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('everything');
  // Has to be set before the page is opened, since the assistant asks for its workspace while
  // starting.
  gateway.fail({ kind: 'drop-before', path: /commander\/bootstrap$/ });
  await page.goto('/#/office/approvals');
  await startAssistant(page);
  await expect(page.getByText('智能工作台状态读取异常，已为您切换至操作帮助模式。')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'CRM操作与问数助手' })).toBeVisible();
  await expect(tab(page, '智能指挥')).toBeHidden();
  await tab(page, '数据问数').click();
  // The example that Tab takes over comes a moment after the tab.
  await expect(async () => {
    await box(page).press('Tab');
    await expect(box(page)).not.toHaveValue('', { timeout: 200 });
  }).toPass();
  await box(page).press('Control+Enter');
  await expect(talk(page).getByText(/可前往「申请与审批」查看和处理。/)).toBeVisible();
  const waiting = talk(page).getByRole('listitem').filter({ hasText: '待审批' });
  const counted = await talk(page)
    .getByRole('listitem')
    .filter({ hasText: /^(合同|发票|回款) \d+$/ })
    .allInnerTexts();
  // Adds up the kinds: 合同 2, 发票 1 and 回款 3 would make 6, and as many waiting items must be listed.
  const total = counted.reduce((sum, text) => sum + Number(/\d+/.exec(text)?.[0]), 0);
  // Without this, an answer with no items at all would pass as 0 equal to 0.
  expect(total).toBeGreaterThan(0);
  await expect(waiting).toHaveCount(total);
  await button(page, '重试').click();
  await expect(tab(page, '智能指挥')).toHaveAttribute('aria-selected', 'true');
});
