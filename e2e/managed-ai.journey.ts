/*
 * Follows AI analyses from start to use: for customers, leads, follow-up files, checklists,
 * inbound submissions and conversations. The tests act through the page, while the gateway's books
 * are used to prepare records, bring in news during a test and look at what was stored. Common
 * threads are that a lost answer is checked and not started anew, that what a user typed is not
 * replaced without a question, and that newer material marks an analysis as outdated. Pauses are
 * skipped before each test, and one test undoes that to watch a running analysis.
 */
import { readFile } from 'node:fs/promises';

import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { sourceBook } from '../gateway/services/acquisition/source-book';
import { submissionBook } from '../gateway/services/acquisition/submission-book';
import { conversationBook } from '../gateway/services/conversations/conversation-book';
import { conversationSample } from '../gateway/services/conversations/conversation-seed';
import { customerBook } from '../gateway/services/customers/customer-book';
import { followUpBook } from '../gateway/services/follow-ups';
import { fileBook } from '../gateway/services/record-files/file-book';
import { expect, staff, test } from './fixtures';
import { button, dialog, field, fromMore, row, tab } from './questions';
import { skipPauses } from './skip-pauses';

/**
 * The layout stands in the query, ahead of the hash, so a route can simply be appended.
 */
const desktop = '/?layout=desktop#';
const customer = '苏州澄观光电科技有限公司';
/**
 * The end anchor leaves out addresses that go on below this path, such as those of a single
 * operation, so that just the starts are collected.
 */
const operations = /\/managed-ai\/operations$/;

const analysis = (page: Page) => page.getByRole('region', { name: 'AI分析' });
const subject = (page: Page, name: RegExp | string) =>
  page.getByRole('region', { name: '跟进对象' }).getByRole('button', { name }).first();
const openRecord = (page: Page, name: string) =>
  row(page, name).first().getByRole('button', { name: '查看' }).first().click();
/**
 * Waits until the question is gone, because some tests ask the same one twice and the second must
 * not be mistaken for the first.
 */
async function answer(page: Page, question: string, name: string) {
  await dialog(page, question).getByRole('button', { exact: true, name }).click();
  await expect(dialog(page, question)).toBeHidden();
}

/**
 * Gives an empty string if no customer has this name.
 */
const idOf = (gateway: GatewayInstance, wanted: string) =>
  [...gateway.part(customerBook).customers.values()].find(({ name }) => name === wanted)?.id ?? '';

test.beforeEach(skipPauses);

test('a start whose answer got lost is found again, and is one analysis', async ({
  gateway,
  page,
  signIn,
}) => {
  // The ids the page chose for its starts. Two entries with one distinct value mean that the check
  // sent the first start again under its own id, and so no second analysis was made.
  const started: string[] = [];
  page.on('request', (request) => {
    if (!operations.test(request.url())) return;
    started.push((request.postDataJSON() as { operationId: string }).operationId);
  });
  await signIn('everything');
  await page.goto(`${desktop}/sales/customers`);
  await openRecord(page, customer);
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: operations });
  await analysis(page).getByRole('button', { name: '开始分析' }).click();
  await expect(analysis(page)).toContainText('请求结果待核对，请勿重复新建。');
  // Starting is blocked until the check has settled what became of the first request.
  await expect(analysis(page).getByRole('button', { name: '开始分析' })).toBeDisabled();
  await analysis(page).getByRole('button', { name: '核对任务' }).click();
  await expect(analysis(page)).toContainText(`${customer}（`);
  expect(started).toHaveLength(2);
  expect(new Set(started).size).toBe(1);
});

test('advice for a lead fills the next follow-up, which makes it outdated', async ({
  page,
  signIn,
}) => {
  await signIn('everything');
  await page.goto(`${desktop}/sales/follow-ups`);
  await page.getByRole('tab', { name: /^线索/ }).click();
  await subject(page, / 线索$/).click();
  const content = field(page, '跟进内容');
  // Gives the draft something to lose; the question about replacing it is what the next steps are
  // about.
  await content.fill('先记一笔');
  await analysis(page).getByRole('button', { name: '开始分析' }).click();
  const fill = analysis(page).getByRole('button', { name: '核对后填入草稿' });
  // The advice cannot be taken over until the user has confirmed having read it.
  await expect(fill).toBeDisabled();
  await page.getByText('我已核对内容及待确认项，仅填入草稿。').click();
  await fill.click();
  await answer(page, '替换当前未保存的跟进草稿？', '取消');
  // Refusing leaves the user's own words; the same button then asks again and replaces them once
  // confirmed.
  await expect(content).toHaveValue('先记一笔');
  await fill.click();
  await answer(page, '替换当前未保存的跟进草稿？', '确认');
  await expect(content).toHaveValue(/^跟进建议（待执行）：\n【有效性核实】/);

  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  // The saved follow-up is itself new material for this lead, so the advice that led to it is
  // outdated and can no longer be filled in.
  await button(page, '建立跟进记录').click();
  await expect(analysis(page)).toContainText('有新的跟进或资料，建议重新分析。');
  await expect(fill).toBeHidden();
});

test('a file of a follow-up is analysed with it', async ({ gateway, page, signIn }) => {
  // The first follow-up in the gateway's list for this customer gets the file.
  const [talk] = gateway
    .part(followUpBook)
    .of({ subjectId: idOf(gateway, customer), subjectType: 'CUSTOMER' });
  const files = gateway.part(fileBook);
  // The sentence with the budget is looked for again in the basis of the analysis, which shows
  // that the content was read and not just the name.
  const notes = new File(['供电改造已完成，预算上限80万元。'], '现场纪要.txt');
  const shelf = files.shelf('FOLLOWUP', talk?.id ?? '');
  await files.add(shelf, notes, staff.everything, { reason: '现场记录', sensitive: false });
  await signIn('everything');
  await page.goto(`${desktop}/sales/follow-ups`);
  await subject(page, customer).click();
  await button(page, '跟进附件').first().click();
  await button(page, '选作分析依据').click();
  await expect(page.getByText('分析依据：现场纪要.txt')).toBeVisible();
  await analysis(page).getByRole('button', { name: '开始分析' }).click();
  await analysis(page).getByRole('button', { name: '查看依据' }).click();
  await expect(page.getByRole('region', { name: '分析依据' })).toContainText('预算上限80万元');
  // Giving up the file changes what an analysis would rest on, so a new start must be possible.
  await button(page, '取消附件选择').click();
  await expect(analysis(page).getByRole('button', { name: '开始分析' })).toBeEnabled();
});

test('an analysis rests while its page is left, and goes on upon return', async ({
  page,
  signIn,
  time,
}) => {
  // Left to itself, it takes its time.
  page.removeAllListeners('response');
  await signIn('everything');
  await page.goto(`${desktop}/sales/follow-ups`);
  await subject(page, customer).click();
  await analysis(page).getByRole('button', { name: '开始分析' }).click();
  await expect(analysis(page)).toContainText('正在分析资料，请稍候。');
  await tab(page, '今日经营').click();
  await expect(analysis(page)).toBeHidden();
  // Collected from here on, after the analysis has left the screen, so the requests that started
  // it do not count.
  const asked: string[] = [];
  page.on('request', (request) => {
    if (request.url().includes('/managed-ai/')) asked.push(request.url());
  });
  // Gives the page time in which it could ask for progress; the empty list shows that it did not.
  await time.pass(10_000);
  expect(asked).toEqual([]);
  // Coming back is enough for the analysis to finish; nothing is pressed to resume it.
  await tab(page, '跟进动态').click();
  await expect(analysis(page)).toContainText('分析已完成');
});

test('corrections of a checklist outlive a failure, and are in the file and its archive', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('everything');
  await page.goto(`${desktop}/sales/follow-ups`);
  await subject(page, customer).click();
  await fromMore(page.getByRole('region', { name: '客户沟通与跟进动态' }), '生成需求确认清单');
  const panel = dialog(page, '生成需求确认清单');
  await panel.getByRole('button', { name: '开始分析' }).click();
  const text = panel.getByRole('textbox');
  await expect(text).toHaveValue(/【预算与范围】/);
  // This correction is the thing to follow: it must still be there after the failed request, after
  // two refused questions, in the download and in the name of safety of the user's work, on
  // closing.
  await text.fill('【预算与范围】\n- 预算不超过80万元');

  // Makes just the loading of the basis fail. The panel then falls back to checking the task, and
  // the corrected text has to outlive that.
  gateway.fail({ kind: 'status', method: 'GET', path: /\/basis$/, status: 500 });
  await panel.getByRole('button', { name: '查看依据' }).click();
  await expect(panel).toContainText('AI分析暂不可用，请稍后核对原任务。');
  await panel.getByRole('button', { name: '核对任务' }).click();
  await expect(panel.getByRole('button', { name: '查看依据' })).toBeVisible();
  await expect(text).toHaveValue(/预算不超过80万元/);

  const renew = panel.getByRole('button', { name: '重新分析' });
  await renew.click();
  await answer(page, '放弃对清单的修改并重新分析？', '取消');
  // Focus is back in the panel after the refusal, so the Escape that follows is meant for the
  // panel and brings up its own question.
  await expect(renew).toBeFocused();
  await page.keyboard.press('Escape');
  await answer(page, '放弃尚未下载的清单修改？', '取消');
  // Begun before the click and awaited after it, as the download could otherwise start before
  // anyone listens.
  const download = page.waitForEvent('download');
  await panel.getByRole('button', { name: '下载 CSV (.csv)' }).click();
  const file = await download;
  expect(file.suggestedFilename()).toBe('需求确认清单.csv');
  expect(await readFile(await file.path(), 'utf8')).toContain('预算不超过80万元');
  await expect(page.getByText(/已自动归档至【客户业务附件】。$/).first()).toBeVisible();
  const { files } = gateway.part(fileBook).shelf('CUSTOMER', idOf(gateway, customer));
  // The archived copy carries the customer's name in front, 苏州澄观光电科技有限公司-需求确认清单.csv, while the
  // downloaded file is plainly 需求确认清单.csv.
  expect(files[0]?.filename).toBe(`${customer}-需求确认清单.csv`);
  // With the corrections downloaded, Escape closes the panel without asking.
  await page.keyboard.press('Escape');
  await expect(panel).toBeHidden();
});

test('of two administrators the later one is told; what is sent in then is analysed', async ({
  context,
  gateway,
  page,
  signIn,
}) => {
  const colleague = await context.newPage();
  await signIn('everything');
  await signIn('tenantAdmin', colleague);
  const stored = [...gateway.part(sourceBook).records.values()][1];
  if (!stored) throw new Error('No second source');
  // Both open and fill the form before either saves, so both start from the same state. Saving
  // within this loop would let the second page load the new state, and there would be no conflict.
  for (const window of [page, colleague]) {
    await window.goto(`${desktop}/sales/inbound-sources`);
    await openRecord(window, stored.source.name);
    await window.getByRole('checkbox', { exact: true, name: '启用' }).check();
    await field(window, '原因').fill('新品上市，先试一周');
  }
  const save = async (window: Page) => {
    await button(window, '保存授权').click();
    await answer(window, '确认自动化授权', '确认');
  };
  await save(colleague);
  await expect(colleague.getByText('授权设置已保存。')).toBeVisible();
  // The later save is refused because the colleague's came first. The typed reason stays, and a
  // second save by the same user goes through.
  await save(page);
  await expect(page.getByText('资料已变化，请刷新后重新分析。')).toBeVisible();
  await expect(field(page, '原因')).toHaveValue('新品上市，先试一周');
  await save(page);
  await expect(page.getByText('授权设置已保存。')).toBeVisible();

  const [sample] = gateway.part(submissionBook).records.values();
  if (!sample) throw new Error('No submission');
  const { consentReference, consentVersion, fields } = sample;
  // Borrows the consent and fields of an existing submission, but arrives under the source just
  // authorised and with a name of its own, by which its row is found.
  gateway.part(submissionBook).receive({
    consentReference,
    consentVersion,
    fields: { ...fields, name: '产线视觉检测询价' },
    formCode: stored.source.formCodes[0] ?? '',
    sourceId: stored.source.id,
    submissionKey: 'just-now',
  });
  await page.goto(`${desktop}/sales/inbound`);
  await openRecord(page, '产线视觉检测询价');
  await expect(page.getByRole('heading', { name: '需人工核实' })).toBeVisible();

  const corrections = /\/ai-analysis\/corrections$/;
  await field(page, '修正说明').fill('客户已有样机，按复购处理。');
  await field(page, '原因').fill('电话核实');
  // The correction is stored but the page does not learn of it. Its text must stay until the check
  // confirms it; a single 人工修正 then shows that it was not recorded twice, and the field is
  // emptied.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: corrections });
  await button(page, '保存修正').click();
  await expect(page.getByText('AI分析暂不可用，请稍后核对原任务。')).toBeVisible();
  await expect(field(page, '修正说明')).toHaveValue('客户已有样机，按复购处理。');
  await button(page, '核对原修正请求').click();
  await expect(page.getByText('修正已记录，原业务字段保持原值。')).toBeVisible();
  await expect(page.getByText('人工修正')).toHaveCount(1);
  await expect(field(page, '修正说明')).toHaveValue('');
});

test('a customer is taken over from the automatic answers, with a suggested reply', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  const id = conversationSample(0);
  await signIn('manager');
  await page.goto(`${desktop}/channels/conversations?conversationId=${id}`);
  const content = field(page, '回复内容');
  await content.fill('稍等');
  // The mode has to be shown as automatic first, or the later change to manual would prove
  // nothing.
  await page.getByText(/^自动模式 · /).waitFor();
  // Taking over is also checked after a lost answer, and the check alone brings the page to manual
  // mode.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /\/ai-mode$/ });
  await button(page, '转人工').click();
  await answer(page, '接管此会话？', '确认');
  await button(page, '核对原操作').click();
  await expect(page.getByText(/^人工模式 · /)).toBeVisible();
  await expect(button(page, '恢复自动')).toBeHidden();

  await analysis(page).getByRole('button', { name: '开始分析' }).click();
  await page.getByText('我已核对内容及待确认项，仅填入草稿。').click();
  await button(page, '核对后填入草稿').click();
  await answer(page, '替换当前回复草稿？', '确认');
  // The suggestion has replaced 稍等 in the draft; sending it remains a separate step.
  await expect(content).toHaveValue(/增值税专用发票/);
  await expect(page.getByText('已填入AI建议，请核对后保存草稿；发送需另行确认。')).toBeVisible();
  // A new message comes in behind the page's back. Once time has passed the page notices it
  // without a reload: the analysis counts as outdated, but the draft already filled in is kept.
  gateway.part(conversationBook).receive(id, '还有一个问题，交货周期多长？');
  await time.pass(17_000);
  await expect(analysis(page)).toContainText('有新的跟进或资料，建议重新分析。');
  await expect(content).toHaveValue(/增值税专用发票/);
});
