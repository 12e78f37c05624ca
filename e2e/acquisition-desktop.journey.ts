/*
 * Plays the acquisition work at a desk: a public form whose entry becomes a lead, the settling of
 * submissions, and the import of CSV lists. The tests click through the pages as a signed-in
 * person and read or change the gateway's books where the page alone cannot prove the point.
 * Changes made behind the page and answers lost on purpose show how it copes with an outdated or
 * unknown state.
 */
import type { Page } from '@playwright/test';

import { importBook } from '../gateway/services/acquisition/import-book';
import { submissionBook } from '../gateway/services/acquisition/submission-book';
import { leadBook } from '../gateway/services/leads/lead-book';
import { expect, staff, test } from './fixtures';
import { solvePuzzle } from './human-check';
import { act, button, dialog, field, row } from './questions';

const { tenantId } = staff.sales;

/**
 * The option is looked for in the whole page, not inside the combobox. The exact name keeps a
 * longer option that merely contains the words from matching too, which Playwright would refuse as
 * ambiguous.
 */
async function choose(page: Page, label: string, option: string) {
  await page.getByRole('combobox', { name: label }).click();
  await page.getByRole('option', { exact: true, name: option }).click();
}

test('a published form brings a requirement that becomes a lead', async ({
  browser,
  gateway,
  page,
  signIn,
}) => {
  await signIn('tenantAdmin');
  await page.goto('/#/sales/inbound-sources');
  await button(page, '新增').click();
  const source = dialog(page, '新增留资接入');
  await source.getByLabel('接入编号（保存后不可更改）').fill('expo.2027');
  await source.getByLabel('接入名称').fill('春季展会登记');
  await choose(page, '负责人', '林若溪');
  await choose(page, '接入身份（具有有效租户用户声明）', '周明哲');
  await source.getByLabel('允许的表单编号（逗号分隔）').fill('booth，talk');
  await source.getByRole('button', { name: '保存' }).click();

  await act(page, '春季展会登记', '启用');
  await field(page, '操作依据').fill('展会下周开始');
  await button(page, '确认').click();
  await act(page, '春季展会登记', '公开表单与入口');
  await field(page, '资料使用告知文本').fill('资料只用于核实需求并与您联系。');
  await button(page, '发布 / 轮换链接').click();
  const link = await field(page, '公开表单链接').inputValue();

  // A new context shares no cookies or storage with the signed-in page, so the form is opened as a
  // stranger would open it, with nothing but the link.
  const visitor = await (await browser.newContext()).newPage();
  await visitor.goto(link);
  await expect(visitor.getByRole('heading', { name: '春季展会登记需求登记' })).toBeVisible();
  await field(visitor, '需求主题').fill('齿轮箱壳体全尺寸检测');
  await field(visitor, '邮箱').fill('gu@example.cn');
  await visitor.getByRole('checkbox').check();
  await solvePuzzle(visitor, gateway, { byKeys: true });
  await button(visitor, '提交资料').click();
  await expect(visitor.getByRole('heading', { name: '资料已收到' })).toBeVisible();
  const [stored] = gateway
    .part(submissionBook)
    .ofTenant(tenantId)
    .filter(({ submission }) => submission.sourceName === '春季展会登记');
  // With nothing stored the text sought is the word none, so the test fails at this expectation
  // instead of at a read of undefined.
  await expect(visitor.getByText(stored?.submission.id ?? 'none')).toBeVisible();
  await visitor.close();

  await page.goto('/#/sales/inbound');
  await act(page, '齿轮箱壳体全尺寸检测', '处理留资');
  await field(page, '操作依据').fill('已电话核实');
  await button(page, '确认').click();
  await expect(row(page, '齿轮箱壳体全尺寸检测')).toContainText('已创建线索');

  await row(page, '齿轮箱壳体全尺寸检测').getByRole('button', { name: '查看线索' }).click();
  await expect(dialog(page, '线索详情')).toContainText('齿轮箱壳体全尺寸检测');
  // Escape goes to whatever has the focus, so the dialog must hold it before the key is pressed.
  await expect(dialog(page, '线索详情')).toBeFocused();
  await page.keyboard.press('Escape');
  // Both lists show the row.
  await expect(page).toHaveURL(/sales\/leads/);
  await act(page, '齿轮箱壳体全尺寸检测', '查看来源');
  await button(page, '前往主动留资').click();
  const submission = dialog(page, '查看通用主动留资');
  // The words were typed when the submission was settled, so the way from form to lead can be
  // followed back to its basis.
  await expect(submission.getByText('已电话核实')).toBeVisible();
});

test('what a colleague has settled is not settled again; a lost answer waits for a refresh', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('tenantAdmin');
  await page.goto('/#/sales/inbound');
  const rejected = row(page, '门店客流统计方案咨询');
  // The page must have shown the pending state before the stored one is changed. Otherwise it
  // could load the rejection straight away and there would be no conflict to meet.
  await expect(rejected).toContainText('待处理');
  const submissions = gateway.part(submissionBook);
  const stored = submissions
    .ofTenant(tenantId)
    .find(({ submission }) => submission.name === '门店客流统计方案咨询');
  if (!stored) throw new Error('No submission to work with');
  stored.submission.status = 'REJECTED';
  submissions.touch(stored);
  await act(page, '门店客流统计方案咨询', '处理留资');
  await expect(page.getByText('权限或状态已变更，请刷新。').first()).toBeVisible();
  await expect(dialog(page, '处理留资')).toBeHidden();
  await expect(rejected).toContainText('已拒绝');

  await act(page, '注塑车间能耗监测', '处理留资');
  await choose(page, '处理方式', '关联客户');
  await field(page, '查找可维护的目标').fill('杭州云杉');
  await button(page, '查找').click();
  await choose(page, '目标', '杭州云杉精密仪器有限公司');
  await field(page, '操作依据').fill('老客户的新需求');
  // The request is carried out and only its answer is missing: the row reads 已关联 after the
  // refresh, though nothing was sent a second time.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /\/resolve$/ });
  await button(page, '确认').click();
  const question = dialog(page, '处理留资');
  await expect(question.getByText(/本次提交结果需刷新确认，请勿重复提交。$/)).toBeVisible();
  await expect(question.getByRole('button', { name: '确认' })).toBeDisabled();
  await question.getByRole('button', { name: '取消' }).click();
  await dialog(page, /^放弃/).getByRole('button', { name: '确认' }).click();
  const linked = row(page, '注塑车间能耗监测');
  // Closing the question does not make the outcome known, so the row's menu stays locked until the
  // list is read again.
  await expect(linked.getByRole('button', { name: '更多' })).toBeDisabled();
  await button(page, '刷新').click();
  await expect(linked).toContainText('已关联');
  await expect(linked.getByRole('button', { name: '更多' })).toBeEnabled();
});

test('a corrected file is imported once, though the answer to its upload was lost', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('tenantAdmin');
  await page.goto('/#/sales/lead-imports');
  await button(page, '导入预检').click();
  const form = dialog(page, '导入预检');
  // Each call replaces the file chosen before. The name stays the same, so only the content tells
  // the two files apart.
  const take = (lines: string[]) =>
    form.getByLabel('选择线索导入文件').setInputFiles({
      buffer: Buffer.from(lines.join('\n')),
      mimeType: 'text/csv',
      name: 'leads.csv',
    });
  await take(['name,需求', '包装线提速,=A1']);
  await expect(form.getByText('文件含公式，请将公式粘贴为值后再选择文件。')).toBeVisible();
  await take(['name,需求', '包装线提速,预算约80万元']);
  await choose(page, '需求说明', '需求');
  await choose(page, '负责人', '林若溪');
  await form.getByLabel('导入用途和资料使用依据').fill('展会名单');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /lead-import-batches$/ });
  await button(page, '保存预检批次').click();
  await expect(button(page, '保存预检批次')).toBeDisabled();
  await form.getByRole('button', { name: '刷新核对' }).click();

  // The same content again is the same batch.
  await button(page, '保存预检批次').click();
  const batch = dialog(page, '查看线索导入');
  await expect(batch.getByText('处理 0/1 行；成功 0，失败 0，跳过 0')).toBeVisible();
  await batch.getByRole('button', { name: '关闭' }).click();
  await expect(row(page, '0 / 1')).toHaveCount(1);
  // The list could show one row for two stored batches, so the store is counted as well. The count
  // takes in the whole tenant: any other batch in PREVIEW would break it.
  expect(
    gateway
      .part(importBook)
      .ofTenant(tenantId)
      .filter(({ batch: { state } }) => state === 'PREVIEW'),
  ).toHaveLength(1);
});

test('a list that two colleagues prechecked becomes leads once', async ({
  browser,
  gateway,
  page,
  signIn,
}) => {
  const other = await (await browser.newContext()).newPage();
  await signIn('tenantAdmin');
  await signIn('everything', other);
  // One number in two spellings: without the spaces and the +86 both are 13930007712, which is
  // what makes the second entry a suspected duplicate.
  const desks = [
    { desk: page, mobile: '139 3000 7712' },
    { desk: other, mobile: '+8613930007712' },
  ];
  for (const { desk, mobile } of desks) {
    await desk.goto('/#/sales/lead-imports');
    await button(desk, '导入预检').click();
    const form = dialog(desk, '导入预检');
    const buffer = Buffer.from(`name,mobile\n展会客户,${mobile}`);
    await form
      .getByLabel('选择线索导入文件')
      .setInputFiles({ buffer, mimeType: 'text/csv', name: 'leads.csv' });
    await choose(desk, '负责人', '林若溪');
    await form.getByLabel('导入用途和资料使用依据').fill('展会名单');
    await button(desk, '保存预检批次').click();
    await expect(dialog(desk, '查看线索导入').getByText(/^处理 0\/1 行/)).toBeVisible();
  }
  // Execution starts only after both lists are prechecked, so neither precheck can know of the
  // other's lead. The desks confirm in order, and the results below count on the first one making
  // the lead: 1 made here, 1 skipped there.
  for (const { desk } of desks) {
    const batch = dialog(desk, '查看线索导入');
    await batch.getByRole('button', { name: '确认执行（最多100行）' }).click();
    await field(desk, '操作依据').fill('核对无误');
    await button(desk, '确认').click();
  }
  const result = (desk: Page) => dialog(desk, '查看线索导入').getByText(/^处理 1\/1 行/);
  await expect(result(page)).toHaveText('处理 1/1 行；成功 1，失败 0，跳过 0');
  await expect(result(other)).toHaveText('处理 1/1 行；成功 0，失败 0，跳过 1');
  await expect(dialog(other, '查看线索导入').getByText('存在疑似线索')).toBeVisible();
  const made = gateway
    .part(leadBook)
    .ofTenant(tenantId)
    .filter(({ lead }) => lead.name === '展会客户');
  expect(made).toHaveLength(1);
});
