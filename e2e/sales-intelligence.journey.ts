/*
 * Follows sales knowledge from draft through review to its use in an analysis, and also covers the
 * grading rules, the overview figures and the same knowledge entry on a phone. Several journeys
 * use two signed-in pages, one for each role or rival, and what one page does must reach the other
 * through the gateway. Where an answer is lost, the page has to call the result unclear and settle
 * it by reading again, not by sending again. Some steps skip the page and call the service
 * directly as the sales user.
 */
import type { Page } from '@playwright/test';

import { communicationSample } from '../gateway/services/communications/communication-book';
import type { CommunicationInsight } from '../src/api/agent/intelligence-terms';
import { expect, phone, staff, test } from './fixtures';
import { button, dialog, field, row, tab, typeTime } from './questions';

/**
 * The layout stands in the query before the hash, so it belongs to the document and not to the
 * route. The phone journey leaves it out.
 */
const address = '/?layout=desktop#/agent/sales-intelligence';
const service = '/crm-agent/v1/intelligence';
/**
 * Both the text by which the entry is found in lists and the text that the analysis has to cite.
 */
const title = '报价前先约现场勘察';

/**
 * The dialog is picked by part of its text, so a fragment of the question is enough. The exact
 * name keeps longer labels such as 确认发布规则 from matching.
 */
const confirm = (page: Page, question: string) =>
  page
    .getByRole('dialog')
    .filter({ hasText: question })
    .getByRole('button', { exact: true, name: '确认' })
    .click();

test('what is learned is checked, published and then cited by new analyses', async ({
  context,
  gateway,
  page,
  signIn,
}) => {
  const administrator = await context.newPage();
  await signIn('sales');
  await signIn('tenantAdmin', administrator);
  await page.goto(address);
  await tab(page, '销售方法与实战经验').click();
  await button(page, '新增草稿').click();
  await field(page, '标题').fill(title);
  await page.getByRole('combobox', { name: '范围' }).click();
  await page.getByRole('option', { name: /^企业/ }).click();
  await field(page, '正文').fill('先看现场供电与地基，再给正式报价。');
  await page.getByRole('checkbox', { name: /^已移除个人联系方式/ }).check();
  // 2027-07-06 lies beyond the 180 days allowed and blocks saving; 2027-03-18 lies within them.
  await typeTime(page, '有效期', '2027-07-06');
  await expect(page.getByText('有效期最长180天。')).toBeVisible();
  await expect(button(page, '保存草稿')).toBeDisabled();
  await typeTime(page, '有效期', '2027-03-18');
  // The draft is stored although its answer never arrives. The page may claim neither success nor
  // failure until 刷新核对 has read the list again.
  gateway.fail({ kind: 'lose-answer', method: 'PUT', path: /knowledge/ });
  await button(page, '保存草稿').click();
  await expect(page.getByText(/^草稿保存结果待核对，/)).toBeVisible();
  await button(page, '刷新核对').click();
  await expect(row(page, title)).toContainText('草稿');

  // The answer to handing it in is lost as well.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /review$/ });
  await row(page, title).getByRole('button', { name: '提交审核' }).click();
  await confirm(page, `提交审核：${title}？`);
  // Reading again is enough to show 待审核, so the first submission counted and no second one is
  // needed.
  await button(page, '刷新核对').click();
  await expect(row(page, title)).toContainText('待审核');

  await administrator.goto('/?layout=desktop#/overview');
  // The administrator gets to the entry through the notification, which shows that the submission
  // has reached the reviewer.
  await button(administrator, /^通知/).click();
  await button(administrator, '前往处理').first().click();
  // Pressed too early on purpose: without a review opinion nothing may be published.
  await button(administrator, '确认审核并发布').click();
  await expect(administrator.getByText('请先查看当前知识正文，并填写审核意见。')).toBeVisible();
  await field(administrator, '审核意见').fill('来源可靠，已脱敏。');
  await button(administrator, '确认审核并发布').click();
  await confirm(administrator, `并发布：${title}？`);
  await expect(row(administrator, title)).toContainText('已发布');

  const ask = gateway.actFor(staff.sales);
  const path = `${service}/communications/${communicationSample(4)}/analysis`;
  // The answer to the POST is not used. The gateway's clock is moved on by ten seconds, without a
  // real wait, and the result is then fetched with a GET on the same path.
  await ask('POST', path);
  gateway.clock.advance(10_000);
  const { analysis } = await ask<CommunicationInsight>('GET', path);
  // The published entry has to be the first strategy, not just one among several.
  expect(analysis?.strategies[0]?.text).toBe(title);
});

test('of two administrators who publish a rule the later one is told, and keeps the edits', async ({
  context,
  page,
  signIn,
}) => {
  const second = await context.newPage();
  await signIn('tenantAdmin');
  await signIn('everything', second);
  const limit = (window: Page) => window.getByRole('spinbutton', { name: 'S级至少' });
  // The comparison has to come before publishing, since the page refuses to publish a rule that
  // has not been previewed. Waiting for the current rule to appear makes sure that the preview is
  // complete.
  const publish = async (window: Page) => {
    await button(window, '比较发布前后分级').click();
    await expect(window.getByText(/当前规则：/)).toBeVisible();
    await button(window, '确认发布规则').click();
    await confirm(window, '确认发布此规则？');
  };
  // Both windows load the rule before either publishes. Opened later, the second would start from
  // the new rule and there would be no conflict.
  for (const window of [page, second]) {
    await window.goto(address);
    await tab(window, '意向分级规则').click();
  }
  // 40 for the top grade breaks the order of the grades, so the comparison is refused. It
  // therefore does not count as the preview that publishing asks for, as the press after 80 shows.
  await limit(page).fill('40');
  await button(page, '比较发布前后分级').click();
  await expect(page.getByText('须低于S级分数。')).toBeVisible();
  await limit(page).fill('80');
  await button(page, '确认发布规则').click();
  await expect(page.getByText('请先用手工样本预览当前规则，再确认发布。')).toBeVisible();
  await limit(second).fill('85');
  await publish(page);
  await expect(page.getByText(/^规则已发布，/)).toBeVisible();

  // The first attempt is refused because the other window was faster. The 85 stays in the field,
  // and going through the same steps again succeeds without loading the page anew.
  await publish(second);
  await expect(second.getByText(/^规则未发布。.*您的修改仍在/)).toBeVisible();
  await expect(limit(second)).toHaveValue('85');
  await publish(second);
  await expect(second.getByText(/^规则已发布，/)).toBeVisible();
});

test('the overview counts the communications of the days asked for', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto(address);
  await expect(page.getByText(/当前有权沟通样本\s*2\s*条/)).toBeVisible();
  // Changing a date hides the old count until the query is run, so that a figure never stands
  // beside days it was not counted for.
  await typeTime(page, '开始日期', '2026-12-16');
  await expect(page.getByText(/当前有权沟通样本/)).toBeHidden();
  await button(page, '查询').click();
  await expect(page.getByText(/当前有权沟通样本\s*1\s*条/)).toBeVisible();
  // The range still held a communication from 16 December on, so a start on 1 January spans at
  // least 349 days, far over the limit of 90.
  await typeTime(page, '开始日期', '2026-01-01');
  await button(page, '查询').click();
  await expect(page.getByText(/^统计未能核对，请选择90天以内区间/)).toBeVisible();
});

test.describe('on the phone', () => {
  test.use(phone);

  test('an entry is changed and handed in once, though back was pressed and answers got lost', async ({
    gateway,
    page,
    signIn,
  }) => {
    // Stored through the service to spare the test the form. The expiry 15:59:59Z is 23:59:59 at
    // UTC+8, the last second of 1 March there.
    const draft = {
      content: '先看现场。',
      deidentified: true,
      expectedRevision: 0,
      expiresAt: '2027-03-01T15:59:59Z',
      kind: 'EXPERIENCE',
      scope: 'TEAM',
      title,
    };
    // The caller chooses the id, which lets the test use it again in the link at the end.
    const id = crypto.randomUUID();
    await gateway.actFor(staff.sales)('PUT', `${service}/knowledge/${id}`, draft);
    const entry = page.getByRole('article').filter({ hasText: title });
    await signIn('sales');
    await page.goto('/#/agent/sales-intelligence');
    await button(page, '销售方法与实战经验').click();
    await button(page, `编辑：${title}`).click();
    await field(page, '正文').fill('先看现场供电与地基，再给正式报价。');
    // Going back with unsaved text must ask first. After cancelling, the edited text is still in
    // the form and is saved below.
    await page.goBack();
    const question = dialog(page, '放弃尚未保存的知识修改？');
    await question.getByRole('button', { name: '取消' }).click();
    await expect(question).toBeHidden();
    await page.getByRole('checkbox', { name: /^已移除个人联系方式/ }).check();
    gateway.fail({ kind: 'lose-answer', method: 'PUT', path: /knowledge/ });
    await button(page, '保存草稿').click();
    await expect(page.getByText(/^草稿保存结果待核对，/)).toBeVisible();
    await button(page, '刷新核对').click();
    await expect(page.getByText('已核对：修改已保存。')).toBeVisible();
    // With the change confirmed as saved, going back leads to the list without a question.
    await page.goBack();

    gateway.fail({ kind: 'lose-answer', method: 'POST', path: /review$/ });
    await button(page, `更多操作：${title}`).click();
    await button(page, '提交审核').click();
    // The dialog and its button bear the same name, so the button is looked for inside the dialog.
    await dialog(page, '提交审核').getByRole('button', { name: '提交审核' }).click();
    await button(page, '刷新核对').click();
    await expect(entry).toContainText('待审核');

    // A link to it leads back to the list, and then to where it was followed.
    await page.goto('/#/overview');
    await page.goto(`/#/agent/sales-intelligence?knowledgeId=${id}`);
    await expect(page.getByText('先看现场供电与地基，再给正式报价。')).toBeVisible();
    await page.goBack();
    await expect(entry).toBeVisible();
    await page.goBack();
    await expect(page).toHaveURL(/overview/);
  });
});
