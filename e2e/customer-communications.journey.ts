/*
 * These journeys follow a customer's communications from saving a text or recording, through
 * proofreading and sharing, to follow-ups, analyses and tasks. Several of them make the gateway
 * lose an answer or change its books behind the page, which leaves the page with an outdated or
 * uncertain view. They then check on the page how the user gets on, and often in the books that a
 * repeated request left one record. The helpers expect a signed-in page, and those that paste or
 * import also need the right section within reach.
 */
import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import {
  communicationBook,
  communicationSample,
} from '../gateway/services/communications/communication-book';
import { customerBook } from '../gateway/services/customers/customer-book';
import { followUpBook } from '../gateway/services/follow-ups';
import { adoptionBook } from '../gateway/services/intelligence/adoption-book';
import { insightBook } from '../gateway/services/intelligence/insight-book';
import { taskBook } from '../gateway/services/office-tasks/task-book';
import { expect, staff, test } from './fixtures';
import { button, dialog, field, row, typeTime } from './questions';

const service = '/crm-channel/v1/communications';
const intelligence = '/crm-agent/v1/intelligence';
const name = '长沙岳麓生物科技有限公司';
const said = '客户需要两台离心机，预算60万元，由总经理决定。';

// Without the page of follow-ups, communications stand in the customer's drawer.
test.use({
  granted: {
    sales: [
      '/sales/customers',
      '/channels/conversations',
      '/office/tasks',
      '/office/reminders',
      '/agent/sales-intelligence',
    ],
  },
});

const panel = (page: Page) => page.getByRole('region', { name: '客户沟通资料' });
const entries = (page: Page) => panel(page).getByRole('button', { name: /^沟通文本 · / });
/**
 * The dialog is found by the text of its question, so the click cannot land in another one that is
 * open. The exact name matters too: a loose “确认” would also match “确认建立待办”.
 */
const confirm = (page: Page, question: RegExp | string, answer = '确认') =>
  page
    .getByRole('dialog')
    .filter({ hasText: question })
    .getByRole('button', { exact: true, name: answer })
    .click();

async function openCustomer(page: Page, customer = name) {
  await page.goto('/?layout=desktop#/sales/customers');
  await row(page, customer).getByRole('button', { name: '查看' }).first().click();
  await expect(panel(page)).toBeVisible();
}

/**
 * Needs the customer's panel to be open. It does not wait for the outcome, because some callers
 * have arranged for the save to go wrong; each caller looks for the message it expects.
 */
async function paste(page: Page, text = said) {
  await page.getByText('新增沟通文本／音频').click();
  await field(page, '沟通原文').fill(text);
  await page.getByRole('checkbox', { name: /^我确认已告知相关人员/ }).check();
  await button(page, '保存文本').click();
}

/** A communication that nobody has analysed yet */
async function openNewText(page: Page) {
  await openCustomer(page);
  await paste(page);
  // This customer starts without any texts, so the first entry is the one just pasted. The click
  // waits for it to appear and thereby for the save to finish.
  await entries(page).first().click();
}

/**
 * Reads the gateway's books afresh at each call and counts communications of every kind,
 * recordings included. A Map keeps the order of insertion, so callers can take the newest one with
 * at(-1).
 */
const of = (gateway: GatewayInstance, customer = name) => {
  const stored = [...gateway.part(customerBook).customers.values()].find(
    (entry) => entry.name === customer,
  );
  return [...gateway.part(communicationBook).communications.values()].filter(
    ({ customerId }) => customerId === stored?.id,
  );
};

test('a text whose answer is lost is saved once; what is typed is not dropped unasked', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openCustomer(page);
  // The fault is set before the paste, so it meets the first save: the text is stored, but the
  // page never hears of it. The second save gets its answer, and the book must still hold one
  // text, not two.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: service });
  await paste(page);
  await expect(page.getByText(/^接收结果待核对，/)).toBeVisible();
  await expect(field(page, '沟通原文')).toHaveValue(said);
  await page.keyboard.press('Escape');
  // Declining to give up the draft keeps the text and the consent in place, which the second save
  // relies on.
  await confirm(page, /^放弃/, '取消');
  await button(page, '保存文本').click();
  await expect(page.getByText('沟通文本已保存，未自动写入客户主档。')).toBeVisible();
  await expect(entries(page)).toHaveCount(1);
  expect(of(gateway)).toHaveLength(1);

  // A refusal with a reason leaves the text.
  const body = { code: 'VALIDATION_FAILED', message: '今日接收次数已用完。' };
  gateway.fail({ body, kind: 'status', method: 'POST', path: service, status: 422 });
  // A file in another encoding would arrive garbled.
  const chooser = page.waitForEvent('filechooser');
  await button(page, '导入UTF-8文本').click();
  // The first byte, 0xb9, cannot begin a character in UTF-8, so strict decoding fails at once.
  const buffer = Buffer.from([0xb9, 0xb5, 0xcd, 0xa8]);
  await (await chooser).setFiles({ buffer, mimeType: 'text/plain', name: 'notes.TXT' });
  await expect(page.getByText('文本格式或长度无效。')).toBeVisible();
  await field(page, '沟通原文').fill('第二段');
  await page.getByRole('checkbox', { name: /^我确认已告知相关人员/ }).check();
  await button(page, '保存文本').click();
  await expect(page.getByText(/今日接收次数已用完。/)).toBeVisible();
  await expect(field(page, '沟通原文')).toHaveValue('第二段');

  await page.getByText('导入已接入企微会话／授权群文件').click();
  await button(page, '读取当前客户有权企微会话').click();
  await expect(page.getByText(/^当前无可读取的已关联企微会话/)).toBeVisible();
});

test('a recording outlives the notes that are saved first, and notes the recording', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await openCustomer(page);
  await page.getByText('新增沟通文本／音频').click();
  const chooser = page.waitForEvent('filechooser');
  await button(page, /^上传MP3/).click();
  const sound = { buffer: Buffer.from('sound'), mimeType: 'audio/mpeg', name: '通话.mp3' };
  await (await chooser).setFiles(sound);
  const other = page.waitForEvent('filechooser');
  await button(page, /^上传MP3/).click();
  // Only the name differs from the accepted recording; contents and MIME type are the same, so it
  // is the extension that gets the file refused. The recording chosen first must survive this, as
  // is seen after the text is saved.
  await (await other).setFiles({ ...sound, name: '通话.amr' });
  await expect(page.getByText('请选择200MB以内的MP3、WAV或M4A音频。')).toBeVisible();
  await field(page, '沟通原文').fill(said);
  const consent = page.getByRole('checkbox', { name: /^我确认已告知相关人员并/ });
  await consent.check();
  await button(page, '保存文本').click();
  await expect(page.getByText('沟通文本已保存，未自动写入客户主档。')).toBeVisible();
  await expect(page.getByText('通话.mp3（尚未上传）')).toBeVisible();
  await field(page, '沟通原文').fill('第二段');
  // check() leaves a ticked box as it is, so this step holds whether or not saving the text has
  // cleared the consent.
  await consent.check();
  await button(page, '接收音频').click();
  await expect(page.getByText('音频已接收，可以开始转写。')).toBeVisible();
  await expect(field(page, '沟通原文')).toHaveValue('第二段');
});

test('proofreading is saved below a newer version, shared, and given up again', async ({
  gateway,
  page,
  signIn,
}) => {
  const customer = '杭州云杉精密仪器有限公司';
  // Sends requests as the same salesperson but past the page, which goes on holding the record as
  // it last read it.
  const ask = gateway.actFor(staff.sales);
  const id = communicationSample(0);
  await signIn('sales');
  await openCustomer(page, customer);
  await entries(page).first().click();
  const text = field(page, '校对文本').first();
  await text.fill('我们做精密仪器行业，现有320人。');
  await panel(page)
    .getByRole('button', { name: /^录音 · / })
    .click();
  await confirm(page, '放弃尚未保存的沟通草稿并打开另一条记录？', '取消');

  const { expiresAt } = await ask<{ expiresAt: string }>('GET', `${service}/${id}`);
  // Sharing raises the revision from 1 to 2 while the page still holds 1, so its first save is
  // refused. From there the proofreading makes 3, the withdrawal 4, and the second direct sharing,
  // which therefore expects 4, makes 5.
  await ask('PUT', `${service}/${id}/sharing`, {
    customerTeam: true,
    expectedRevision: 1,
    expiresAt,
  });
  await button(page, '保存校对').click();
  await expect(page.getByText(/已载入最新资料，您填写的内容仍在/)).toBeVisible();
  // Set only after the refusal, so that it meets the second save. That save is stored without the
  // page knowing; the third one must settle on version 3 instead of adding a version 4.
  gateway.fail({ kind: 'lose-answer', method: 'PUT', path: `${service}/${id}/transcript` });
  await button(page, '保存校对').click();
  await expect(page.getByText(/^校对结果待核对/)).toBeVisible();
  await button(page, '保存校对').click();
  await expect(page.getByText('校对已保存，原始转写仍保留。')).toBeVisible();
  await expect(page.getByText('校对版本 3')).toBeVisible();

  // Lost or refused, the next step is made on the record as it is by then.
  gateway.fail({ kind: 'lose-answer', method: 'PUT', path: `${service}/${id}/sharing` });
  await button(page, '撤销客户成员分享').click();
  await confirm(page, '确认撤销分享？');
  await expect(button(page, '分享给有权客户成员')).toBeVisible();
  await expect(page.getByText(/^分享范围更新未能核对/)).toBeHidden();
  // The text is shared again past the page, which still offers to share it. That click is made on
  // an outdated revision and is refused, after which the page shows the record as shared.
  await ask('PUT', `${service}/${id}/sharing`, {
    customerTeam: true,
    expectedRevision: 4,
    expiresAt,
  });
  await button(page, '分享给有权客户成员').click();
  await confirm(page, '确认分享到当前客户的有权成员？');
  await expect(page.getByText(/^操作未完成。/)).toBeVisible();
  await expect(button(page, '撤销客户成员分享')).toBeVisible();
  // A locator is looked up each time it is used, so this one serves both the dialog for deleting
  // and the one for withdrawing the authorisation. Both have to name the customer profile that
  // rests on this text.
  const kept = dialog(page, '确认操作').getByRole('link', { name: /^客户画像“/ });
  await button(page, '删除沟通').click();
  await expect(kept).toBeVisible();
  await confirm(page, '确定删除此沟通？', '取消');
  await button(page, '撤销来源授权').click();
  await expect(kept).toHaveAttribute('href', /customers\?entityId=/);
  await confirm(page, '确认撤销本来源采集授权？');
  await expect(entries(page)).toHaveCount(0);
  // The text has left the page, and one communication of this customer remains in the book. The
  // count is not zero because it covers recordings as well.
  expect(of(gateway, customer)).toHaveLength(1);
});

/** Has written to the service, which becomes a follow-up */
const writer = '杭州云杉精密仪器有限公司';

/**
 * Needs an account that may open the page of follow-ups, and leaves the import section unfolded,
 * which is where importConversation and the choice of a group file begin.
 */
async function startFromMessages(page: Page) {
  await page.goto('/?layout=desktop#/sales/follow-ups');
  const subjects = page.getByRole('region', { name: '跟进对象' });
  await subjects.getByRole('button', { name: writer }).first().click();
  await page.getByRole('combobox', { name: '跟进方式' }).click();
  await page.getByRole('option', { name: '消息' }).click();
  await page.getByText('导入已接入企微会话／授权群文件').click();
}

/**
 * Must come after startFromMessages. The consent is ticked before the import is confirmed, and the
 * imported text then fills the content of the follow-up.
 */
async function importConversation(page: Page) {
  await button(page, '读取当前客户有权企微会话').click();
  await page.getByRole('combobox', { name: '当前客户的有权企微会话' }).click();
  await page.getByRole('option', { name: /张婉清/ }).click();
  await page.getByRole('checkbox', { name: /^我确认已告知相关人员，并获准/ }).check();
  await button(page, '确认导入企微会话').click();
}

test('a follow-up outlives the communication that it was written from', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('everything');
  await startFromMessages(page);
  await importConversation(page);
  await expect(field(page, '跟进内容')).toHaveValue(/张婉清|交货期/);
  await field(page, '跟进内容').fill('客户希望1月中旬交货。');
  const { communications } = gateway.part(communicationBook);
  // The newest communication is the one just imported. Deleting it from the book leaves the form
  // pointing at a source that is gone: the first attempt ends in the notice that the content can
  // be saved on its own, and the second saves it.
  communications.delete(of(gateway, writer).at(-1)?.id ?? '');
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  await button(page, '建立跟进记录').click();
  await expect(page.getByText(/您填写的内容可单独保存。$/)).toBeVisible();
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  await button(page, '建立跟进记录').click();
  await expect(page.getByText('跟进记录已建立。')).toBeVisible();
});

test('a linked conversation becomes one follow-up, though its answer was lost', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('everything');
  await startFromMessages(page);

  const chooser = page.waitForEvent('filechooser');
  await button(page, '选择JSON群文件').click();
  await (
    await chooser
  ).setFiles({
    buffer: Buffer.from('{}'),
    mimeType: 'application/json',
    name: 'group.json',
  });
  await expect(page.getByText(/^群文件未通过格式核对/)).toBeVisible();

  await importConversation(page);
  await expect(field(page, '跟进内容')).toHaveValue(/收到了。交货期能提前到1月中旬吗？/);
  // Proofread in another window, it is read again first.
  const imported = of(gateway, writer).at(-1);
  // Raises the revision in the book from 1 to 2 while the form still holds 1. The first attempt
  // therefore only loads the text again, and the content has to be confirmed once more before it
  // is saved.
  if (imported) imported.revision += 1;
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  await button(page, '建立跟进记录').click();
  await expect(page.getByText(/已重新读取沟通资料，请核对后再保存。$/)).toBeVisible();
  await expect(page.getByText('校对版本 2')).toBeVisible();
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  // The pattern matches only the request that turns a communication into a follow-up. It is set
  // after the outdated attempt, which would otherwise have used it up.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /communications\/.*follow-up$/ });
  await button(page, '建立跟进记录').click();
  await button(page, '核对并重试原提交').click();
  await expect(page.getByText('跟进记录已建立。')).toBeVisible();
  // Looks for the follow-up by its content and not by a number, so a second one made by the retry
  // would be counted too.
  const written = [...gateway.part(followUpBook).records.values()].filter(({ content }) =>
    content.includes('交货期能提前到1月中旬吗？'),
  );
  expect(written).toHaveLength(1);
});

test('of a long talk in a group the follow-up holds the beginning, and says so', async ({
  page,
  signIn,
}) => {
  await signIn('everything');
  await startFromMessages(page);
  // Two segments of 2100 characters make 4200, which is over the 4000 that the notice speaks of; a
  // single one would fit and bring up no notice.
  const segment = { role: 'CUSTOMER', speaker: '张婉清', text: '字'.repeat(2100) };
  const group = {
    authorizedUntil: '2026-12-30T08:00:00Z',
    format: 'crm-group-communication-v1',
    groupKey: 'g1',
    groupLabel: '项目群',
    occurredAt: '2026-12-17T08:00:00Z',
    segments: ['m1', 'm2'].map((id) => ({ ...segment, id })),
  };
  const choose = async (file: object) => {
    const chooser = page.waitForEvent('filechooser');
    await button(page, '选择JSON群文件').click();
    const buffer = Buffer.from(JSON.stringify(file));
    await (await chooser).setFiles({ buffer, mimeType: 'application/json', name: 'group.json' });
  };
  // Here the authorisation ends at the moment the talk took place, so it has already run out. The
  // same file with its own later date is accepted next.
  await choose({ ...group, authorizedUntil: group.occurredAt });
  await expect(page.getByText('群文件的授权已到期。')).toBeVisible();
  await choose(group);
  await page.getByRole('checkbox', { name: /^我确认已告知相关人员，并获准/ }).check();
  await button(page, '确认导入群文件').click();
  await expect(page.getByText(/跟进内容只取了前4000字/)).toBeVisible();
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  await button(page, '建立跟进记录').click();
  await expect(page.getByText('跟进记录已建立。')).toBeVisible();
  await expect(page.getByText(/跟进内容只取了前4000字/)).toBeHidden();
});

test('an analysis is found again, and people take over what they agree with', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  await signIn('sales');
  await openNewText(page);
  // The analysis is started but its answer is lost. The page then asks after the original task,
  // and the single insight found below shows that no second analysis was begun.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /analysis$/ });
  await button(page, '分析当前沟通').click();
  await expect(page.getByText(/^当前分析未能核对/)).toBeVisible();
  await button(page, '核对原任务').click();
  // The journey moves time on by 8000 milliseconds itself before it looks for the finished
  // analysis, so it need not wait that long.
  await time.pass(8000);
  await expect(page.getByText('分析已完成，请核对依据后采纳。')).toBeVisible();
  const [own] = of(gateway);
  const insights = [...gateway.part(insightBook).insights.values()].filter(
    ({ communicationId }) => communicationId === own?.id,
  );
  expect(insights).toHaveLength(1);

  // A colleague was faster.
  await gateway.actFor(staff.sales)('POST', `${intelligence}/profile-adoptions`, {
    candidateIndex: 0,
    expectedRevision: 0,
    humanConfirmed: true,
    insightId: insights[0]?.id,
    requestId: crypto.randomUUID(),
  });
  const budget = page.getByRole('listitem').filter({ hasText: /^预算：/ });
  await budget.getByRole('button', { name: '核对并采纳' }).click();
  // The question names the value to be replaced. The page has not heard of the direct adoption, so
  // it first says “未确认” and is refused; by the second attempt it has read the profile again and
  // names “预算60万元”.
  await confirm(page, '由“未确认”改为');
  await expect(page.getByText(/^采纳未完成，/)).toBeVisible();
  await budget.getByRole('button', { name: '核对并采纳' }).click();
  await confirm(page, '由“预算60万元”改为');
  await expect(button(page, '撤销此确认')).toBeVisible();
  await expect(page.getByText(/已确认画像/)).toBeVisible();
});

test('an action becomes one task, though its answer was lost', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  await signIn('sales');
  await openNewText(page);
  await button(page, '分析当前沟通').click();
  await time.pass(8000);
  await button(page, '采纳为我的待办').first().click();
  const form = dialog(page, '确认行动并建立待办');
  await form.getByRole('button', { name: '确认建立待办' }).click();
  // Without a deadline the form stays open and nothing is created, so the task counted at the end
  // comes from the later attempt alone.
  await expect(form.getByText('请选择截止时间。')).toBeVisible();
  await field(page, '待办标题').fill('寄送离心机配置单');
  await typeTime(page, '截止时间', '2026-12-18 18:00');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: `${intelligence}/action-adoptions` });
  await form.getByRole('button', { name: '确认建立待办' }).click();
  await expect(form.getByText(/^待办结果待核对/)).toBeVisible();
  // Recovering under the original number must find the task that was already created; a fresh
  // request would leave two with this title in the book.
  await form.getByRole('button', { name: '用原编号恢复' }).click();
  await expect(form).toBeHidden();
  await expect(page.getByText(/^进行中 · 优先级50 · 未评价/)).toBeVisible();
  const tasks = gateway.part(taskBook).of(staff.sales.id);
  expect(tasks.filter(({ title }) => title === '寄送离心机配置单')).toHaveLength(1);

  await button(page, '前往我的任务').click();
  await expect(page.getByText('寄送离心机配置单').first()).toBeVisible();
  await page.goto('/?layout=desktop#/office/reminders');
  await expect(row(page, '寄送离心机配置单')).toHaveCount(1);
});

test('a task that waits for the office service can be asked for behind its dialog', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  // This is the live object inside the gateway, so switching open takes effect at once. It is
  // closed only after the analysis is done and opened again before the request is asked after.
  const { office } = gateway.part(adoptionBook);
  await signIn('sales');
  await openNewText(page);
  await button(page, '分析当前沟通').click();
  await time.pass(8000);
  office.open = false;
  await button(page, '采纳为我的待办').first().click();
  await typeTime(page, '截止时间', '2026-12-18 18:00');
  await button(page, '确认建立待办').click();
  await expect(button(page, '用原编号恢复')).toBeEnabled();
  // Cancelling closes the dialog but must not lose the pending request, which the page behind it
  // can still follow up with a button of its own.
  await button(page, '取消').click();
  office.open = true;
  await button(page, '核对原采纳请求').click();
  await expect(button(page, '前往我的任务')).toBeVisible();
  await button(page, '查询原待办状态').click();
  await expect(page.getByText('待办已建立，可在“我的任务”查看。')).toBeVisible();
});

test.describe('on the page of follow-ups', () => {
  // Replaces the narrower pages granted at the top for this group only, so that communications are
  // reached through the follow-ups page here.
  test.use({ granted: {} });

  test('an analysis is still open after a look at one of its tasks', async ({
    gateway,
    page,
    signIn,
    time,
  }) => {
    const customers = [...gateway.part(customerBook).customers.values()];
    const customer = customers.find((entry) => entry.name === '杭州云杉精密仪器有限公司');
    await signIn('sales');
    // The customer is named in the address itself, so the page opens with that customer chosen.
    await page.goto(
      `/?layout=desktop#/sales/follow-ups?subjectType=CUSTOMER&subjectId=${customer?.id}`,
    );
    await button(page, '查看沟通原文／转写').last().click();
    await button(page, '分析当前沟通').click();
    await time.pass(8000);
    await button(page, '采纳为我的待办').first().click();
    await typeTime(page, '截止时间', '2026-12-18 18:00');
    await button(page, '确认建立待办').click();
    await button(page, '前往我的任务').click();
    await dialog(page, '任务详情').getByRole('button', { exact: true, name: '完成' }).click();
    await dialog(page, '完成任务').getByRole('button', { name: '确认' }).click();
    await expect(page.getByText('任务状态已更新')).toBeVisible();
    // Returning by the tab does not load the page again. The analysis has to be open still and yet
    // show the new state of the task that was completed elsewhere.
    await page.getByRole('tab', { name: '跟进动态' }).click();
    await expect(page.getByText(/^已完成 · 优先级50 · 未评价/)).toBeVisible();
  });
});
