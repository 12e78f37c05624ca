/*
 * Walks the conversation page through consultations, customer consent and data requests, in a
 * browser against a gateway whose state the test can reach. Each test opens the same seeded
 * conversation, works through dialogs that ask for a reason, and then checks the page, a
 * downloaded file or the gateway's own books. Failures are planted just ahead of the click that
 * sends the request, so their order matters. The tests that change something share one sign-in;
 * the last one signs in with fewer rights.
 */
import { readFile } from 'node:fs/promises';

import type { Page } from '@playwright/test';

import { conversationBook } from '../gateway/services/conversations/conversation-book';
import { conversationSample } from '../gateway/services/conversations/conversation-seed';
import { leadBook } from '../gateway/services/leads/lead-book';
import { expect, staff, test } from './fixtures';
import { act, button, dialog, field, row, tab } from './questions';

const customer = conversationSample(0);
const need = '采购两台三坐标测量机';
/**
 * A sentence from the seeded thread. It shows that the thread has loaded, and later whether
 * message texts were exported, deleted or restored.
 */
const words = '另外发票能开13%的专票吧？';

const thread = (page: Page) => page.getByRole('list', { name: '消息记录' });
const governance = (page: Page) => page.getByRole('region', { name: '客户同意与资料办理' });
const consultations = (page: Page) => page.getByRole('region', { name: '咨询与销售关联' });
/**
 * The name has to match exactly: one dialog offers both 核对原请求 and 取消未登记原请求, and a loose 取消 would
 * also match the longer name.
 */
const ok = (page: Page, title: string, name = '确认') =>
  dialog(page, title).getByRole('button', { exact: true, name });

async function open(page: Page) {
  await page.goto(`/#/channels/conversations?conversationId=${customer}`);
  await expect(thread(page)).toContainText(words);
}

/**
 * Dialogs label this box either 理由 or 原因, so one pattern serves them all.
 */
async function giveReason(page: Page, title: string, reason: string) {
  await dialog(page, title)
    .getByLabel(/理由|原因/)
    .fill(reason);
}

/** Registers a request for the messages and accepts it. */
async function requestData(page: Page, kind: string) {
  await button(page, '资料申请').click();
  await dialog(page, '登记资料办理申请').getByText(kind).click();
  await giveReason(page, '登记资料办理申请', '客户来函要求');
  await ok(page, '登记资料办理申请').click();
  // A registered request is accepted in its own tab, with a second reason. Only then can the
  // callers carry it out.
  await tab(page, '资料办理申请').click();
  await button(page, '受理').click();
  await giveReason(page, '受理资料申请', '身份已核实');
  await ok(page, '受理资料申请').click();
}

/**
 * Stops at the preview and leaves confirming to the caller, who may first change the range or
 * start waiting for a download. The three commands used here all open the same dialog; the mode
 * picks what is done in it.
 */
async function execute(page: Page, command: string, mode: string) {
  await button(page, command).click();
  const executing = dialog(page, '执行资料申请');
  await executing.getByText(mode).click();
  await executing.getByLabel(/理由/).fill('按申请办理');
  await button(page, '预览范围').click();
  await expect(executing.getByText('正文预算')).toBeVisible();
}

test.describe('by somebody who looks after the account', () => {
  test.beforeEach(({ signIn }) => signIn('everything'));

  test('a consultation becomes one lead, also when the answer is lost, and the lead leads back', async ({
    gateway,
    page,
    time,
  }) => {
    await open(page);
    // The gateway does the work and only its answer is lost. The page therefore cannot tell
    // whether a lead was made, and must not offer to confirm again.
    gateway.fail({ kind: 'lose-answer', method: 'POST', path: /lead-requests$/ });
    await act(page, need, '建立线索');
    await ok(page, '建立线索').click();
    await expect(page.getByText(/^提交未确认。/)).toBeVisible();
    await expect(ok(page, '建立线索')).toBeDisabled();
    await ok(page, '建立线索', '取消').click();
    await button(page, '刷新咨询').click();
    await expect(row(page, need)).toContainText('线索建立中');
    await time.pass(20_000);
    await button(page, '刷新咨询').click();
    await expect(row(page, need)).toContainText('已建立线索');
    // The book holds leads from other sources too, so only those from a channel event are
    // compared. Matching against a list of one also checks the count: a second lead from a
    // repeated request would fail here.
    const leads = [...gateway.part(leadBook).leads.values()].filter(
      ({ lead }) => lead.sourceType === 'CHANNEL_EVENT',
    );
    expect(leads).toMatchObject([{ lead: { name: need, ownerUserId: staff.everything.id } }]);

    await consultations(page).getByRole('button', { name: '查看' }).click();
    await button(page, '查看关联线索').click();
    await expect(dialog(page, /线索/)).toContainText(need);
    await page.keyboard.press('Escape');
    // The same link works each time, and no refresh follows it again.
    for (let times = 0; times < 2; times += 1) {
      if (times > 0) await page.goBack();
      await act(page, need, '查看来源');
      await button(page, '查看来源咨询').click();
      await expect(dialog(page, '咨询详情')).toContainText('客户首次来信');
      // The address has lost its query by now, which is why the refresh below does not open the
      // consultation again.
      await expect(page).toHaveURL(/conversations$/);
      await page.keyboard.press('Escape');
      await button(page, '刷新咨询').click();
      await expect(button(page, '刷新咨询')).toBeEnabled();
      await expect(dialog(page, '咨询详情')).toBeHidden();
    }
  });

  test('a consultation that a colleague has closed: refused, and the reason stays', async ({
    gateway,
    page,
  }) => {
    await open(page);
    await act(page, need, '关闭咨询');
    await giveReason(page, '关闭咨询', '需求已答复');
    const [current] =
      gateway.part(conversationBook).conversations.get(customer)?.consultations ?? [];
    // Changes the record behind the page's back, so the open dialog still works from the old state
    // and the refusal has to come from the gateway.
    if (current) Object.assign(current, { status: 'CLOSED', updatedAt: gateway.clock.iso() });
    await ok(page, '关闭咨询').click();
    await expect(page.getByText('该咨询已由同事关闭。')).toBeVisible();
    await expect(dialog(page, '关闭咨询').getByLabel('处理原因')).toHaveValue('需求已答复');
    await expect(ok(page, '关闭咨询')).toBeDisabled();
    await ok(page, '关闭咨询', '取消').click();
    // The reason is still typed in, so cancelling asks a second question before the text is
    // dropped.
    await ok(page, '离开当前编辑？').click();

    await button(page, '开启独立需求').click();
    await dialog(page, '开启独立需求').getByLabel('独立需求标题').fill('发票与付款');
    await giveReason(page, '开启独立需求', '客户提出新需求');
    await ok(page, '开启独立需求').click();
    await expect(row(page, '发票与付款')).toContainText('进行中·当前');
  });

  test('messages are exported as they were previewed, and the same file comes again', async ({
    page,
  }) => {
    await open(page);
    await requestData(page, '资料导出');
    await execute(page, '执行', '导出文本消息');
    // Changing the range after a preview makes that preview void. The second click restores the
    // first choice, and a new preview is needed before confirming.
    await page.getByText('仅处理已超过消息保留期的记录').click();
    await expect(button(page, '确认执行')).toBeDisabled();
    await expect(page.getByText('执行前请先预览范围。')).toBeVisible();
    await page.getByText('仅处理已超过消息保留期的记录').click();
    await button(page, '预览范围').click();

    const files: string[] = [];
    // The first round confirms the dialog that is already open and previewed; the second opens it
    // again to fetch the earlier export.
    for (const command of ['', '下载原导出']) {
      if (command) await execute(page, command, '重新下载原导出');
      // The wait starts before the click and is awaited after it; otherwise a quick download could
      // be missed.
      const arriving = page.waitForEvent('download');
      await button(page, '确认执行').click();
      const download = await arriving;
      expect(download.suggestedFilename()).toBe(`crm-conversation-${customer}.json`);
      files.push(await readFile(await download.path(), 'utf8'));
    }
    expect(files[0]).toContain(words);
    expect(files[1]).toBe(files[0]);
  });

  test('texts are deleted, and come back within their time', async ({ page }) => {
    await open(page);
    await requestData(page, '资料删除');
    // The range is changed before the preview here, because a later change would disable
    // confirming. `execute` previews as its last step and leaves no room for that.
    await button(page, '执行').click();
    await page.getByText('仅处理已超过消息保留期的记录').click();
    await dialog(page, '执行资料申请').getByLabel(/理由/).fill('按申请办理');
    await button(page, '预览范围').click();
    await button(page, '确认执行').click();
    await ok(page, '删除消息正文？').click();
    await expect(thread(page)).not.toContainText(words);
    await expect(thread(page)).toContainText('消息正文已删除');
    await execute(page, '恢复/清理', '恢复原批次正文');
    await button(page, '确认执行').click();
    await expect(thread(page)).toContainText(words);
    await expect(governance(page)).toContainText('正文已恢复');
  });

  test('a withdrawn consent stops replies; its lost answer is looked up, also after a reload', async ({
    gateway,
    page,
  }) => {
    await open(page);
    gateway.fail({ kind: 'lose-answer', method: 'POST', path: /governance$/ });
    await button(page, '登记同意').click();
    await dialog(page, '登记客户同意').getByText('已撤回').click();
    await giveReason(page, '登记客户同意', '客户来电要求');
    await ok(page, '登记客户同意').click();
    await expect(page.getByText('操作结果未确认，请核对原请求；不会自动重复提交。')).toBeVisible();
    // A reload clears what the page held in memory. The open request must still block a new entry
    // afterwards, until it has been looked up.
    await page.reload();
    await open(page);
    await expect(button(page, '登记同意')).toBeDisabled();
    await governance(page).getByRole('button', { name: '核对原请求' }).click();
    await expect(row(page, '服务沟通')).toContainText('已撤回');
    await expect(page.getByText(/^客户已撤回服务沟通同意/)).toBeVisible();
    await expect(button(page, '发送')).toBeDisabled();
    await expect(button(page, '登记同意')).toBeEnabled();
  });

  test('a change that never arrived is cancelled in its dialog, which keeps its text', async ({
    gateway,
    page,
  }) => {
    await open(page);
    // Unlike a lost answer, this request never reaches the gateway. The lookup finds nothing, and
    // the request can be cancelled before the same text is sent anew.
    gateway.fail({ kind: 'drop-before', method: 'POST', path: /governance$/ });
    await button(page, '资料申请').click();
    await giveReason(page, '登记资料办理申请', '客户来函要求');
    await ok(page, '登记资料办理申请').click();
    await ok(page, '登记资料办理申请', '核对原请求').click();
    await expect(page.getByText(/^暂未找到原请求/)).toBeVisible();
    await ok(page, '登记资料办理申请', '取消未登记原请求').click();
    await expect(page.getByText(/^原请求已取消/)).toBeVisible();
    await expect(field(page, /^操作理由（/)).toHaveValue('客户来函要求');
    await ok(page, '登记资料办理申请').click();
    await tab(page, '资料办理申请').click();
    await expect(row(page, '客户来函要求')).toHaveCount(1);
  });
});

test('whoever may only look records nothing', async ({ page, signIn }) => {
  await signIn('colleague');
  await open(page);
  // Wait for the seeded consent first: the checks for hidden buttons below would also pass on a
  // page that has not loaded yet.
  await expect(row(page, '服务沟通')).toContainText('已同意');
  await expect(button(page, '登记同意')).toBeDisabled();
  await expect(row(page, need).getByRole('button', { name: '更多' })).toBeHidden();
  await expect(button(page, '开启独立需求')).toBeHidden();
});
