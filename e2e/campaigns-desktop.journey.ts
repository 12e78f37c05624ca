/*
 * Follows marketing campaigns on a computer from creation to the leads they bring, with a visitor
 * signing up in a browser context of their own. The colleague's page and the visitor's share one
 * gateway, whose campaign book also serves to add a sign-up and to count what was really stored.
 * Two journeys make the gateway fail in the middle of a command, to show that an unclear outcome
 * is looked up instead of being sent again. Such a failure is set just before the click it is
 * meant for.
 */
import type { Page } from '@playwright/test';

import { campaignBook } from '../gateway/services/campaigns/campaign-book';
import { expect, staff, test } from './fixtures';
import { solvePuzzle } from './human-check';
import { act, button, dialog, field, row, typeTime } from './questions';

const { tenantId } = staff.sales;

/**
 * Expects the campaign form to be open already. Both journeys that create a campaign need these
 * two times before they save.
 */
async function fillTimes(page: Page) {
  await typeTime(page, '开始时间（当前时区）', '2026-12-18 09:00');
  await typeTime(page, '结束时间（当前时区）', '2026-12-31 18:00');
}

/** The first campaign, whose sign-ups fill several pages. */
async function openSignUps(page: Page) {
  await page.goto('/#/sales/marketing');
  await act(page, '工业自动化展', '查看留资');
  await expect(page.getByText('工业自动化展 · 上海站')).toBeVisible();
}

test('a campaign goes public, a visitor signs up, and the sign-up becomes a lead that leads back', async ({
  browser,
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/marketing');
  await button(page, '新增').click();
  const form = dialog(page, '新增市场活动');
  await expect(form.getByLabel('活动编号')).toHaveValue(/^HD-/);
  await form.getByLabel('活动名称').fill('春季开放日');
  await fillTimes(page);
  await form.getByLabel('预算').fill('3000');
  await button(page, '保存').click();
  // Read while the dialog is open, since the link is not shown again and the visitor needs it
  // below.
  const link = await field(page, '采集链接').inputValue();
  const close = dialog(page, '本次采集链接').getByRole('button', { name: '关闭' }).last();
  await expect(close).toBeFocused();
  // It is shown once: closed by mistake, it would be lost.
  await page.keyboard.press('Escape');
  // Escape raises a question first. Cancelling it leaves the link dialog standing, or the copy
  // button below could not be clicked.
  await dialog(page, '确认操作').getByRole('button', { name: '取消' }).click();
  await button(page, '复制链接').click();
  await close.click();
  await act(page, '春季开放日', '启用');
  // Typed key by key, so the line break is a real press of Enter. It must start a new line and not
  // submit the dialog.
  await field(page, '原因').pressSequentially('场地已确认\n可以报名');
  await button(page, '确认').click();
  await expect(row(page, '春季开放日')).toContainText('进行中');

  // A new context shares no session with the colleague's page, so the form is opened by someone
  // who is not signed in.
  const visitor = await (await browser.newContext()).newPage();
  await visitor.goto(link);
  await field(visitor, '姓名').fill('顾文彬');
  await field(visitor, '手机').fill('13861204477');
  await visitor.getByRole('checkbox').check();
  await solvePuzzle(visitor, gateway);
  await button(visitor, '提交报名').click();
  await expect(visitor.getByRole('heading', { name: '报名资料已提交' })).toBeVisible();
  await visitor.close();
  const campaigns = gateway.part(campaignBook);
  const campaign = campaigns
    .ofTenant(tenantId)
    .find(({ campaign: { name } }) => name === '春季开放日');
  const other = { company: '', contact: { email: '', mobile: '13861204488' }, fullName: '沈佳宁' };
  // The second sign-up goes straight into the book, without form or puzzle. If the campaign were
  // not found, the journey would fail at the missing row below.
  if (campaign) campaigns.signUp(campaign, { ...other, remark: '', submissionKey: 'other' });

  await act(page, '春季开放日', '查看留资');
  await act(page, '顾文彬', '创建线索');
  await field(page, '原因').fill('已电话核实');
  await button(page, '确认').click();
  const decided = '留资处理已确认，原记录已保留，可按全部状态查看处理结果。';
  await expect(page.getByText(decided).first()).toBeVisible();
  await act(page, '沈佳宁', '拒绝留资');
  await expect(dialog(page, '拒绝留资')).toContainText('对象：沈佳宁');
  // The outcome of the previous decision must not linger in the dialog of the next one.
  await expect(dialog(page, '拒绝留资').getByText(decided)).toHaveCount(0);
  await field(page, '原因').fill('仅领取资料');
  await button(page, '确认').click();
  await expect(row(page, '沈佳宁')).toContainText('已拒绝');
  // From here the links are walked both ways: from the sign-up to its lead, and from the lead's
  // source back to the sign-up.
  await row(page, '顾文彬').getByRole('button', { name: '查看' }).click();
  await button(page, '查看关联对象').click();
  const lead = dialog(page, '线索详情');
  await expect(lead).toContainText('顾文彬的空白需求，需要即时跟踪');
  await lead.getByRole('button', { name: '关闭' }).click();
  await act(page, '顾文彬的空白需求', '查看来源');
  await button(page, '查看活动留资').click();
  await expect(dialog(page, '留资详情')).toContainText('创建线索');
  await page.getByRole('button', { name: '关闭' }).last().click();
  await button(page, '市场活动').click();
  await act(page, '春季开放日', '查看指标');
  await expect(dialog(page, '活动指标')).toContainText('3,000.00 CNY');
  // One of the two sign-ups became a lead and the other was refused, hence half.
  await expect(dialog(page, '活动指标')).toContainText('50.00%');
});

test('a decision whose answer got lost is looked up, not sent again', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openSignUps(page);
  await act(page, '方启明', '关联已有客户');
  const question = dialog(page, '关联已有客户');
  await question.getByRole('combobox', { name: '关联对象' }).click();
  await page.getByRole('option', { exact: true, name: '杭州云杉精密仪器有限公司' }).click();
  await field(page, '原因').fill('老客户的新需求');
  // The decision is carried out, but the page never hears of it. The look-up below finds it done.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /\/resolve$/ });
  await button(page, '确认').click();
  await expect(question.getByText(/提交未确认，请检查原留资；不会自动重发。$/)).toBeVisible();
  // While the outcome is open the same decision cannot be submitted again. Looking it up is the
  // way on.
  await expect(button(page, '确认')).toBeDisabled();
  await button(page, '检查处理结果').click();
  await expect(page.getByText('原留资已处理，以下显示原结果。').first()).toBeVisible();
  await expect(row(page, '方启明')).toContainText('已关联');
  await button(page, '查看关联对象').click();
  await expect(page).toHaveURL(/customer-operations/);
  await expect(page.getByText('杭州云杉精密仪器有限公司').first()).toBeVisible();
});

test('a refused campaign keeps what was typed; one with an open outcome is found', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/marketing');
  await button(page, '新增').click();
  const form = dialog(page, '新增市场活动');
  // Waits for the proposed number, so that overtyping it cannot race with its arrival.
  await expect(form.getByLabel('活动编号')).toHaveValue(/^HD-/);
  await form.getByLabel('活动编号').fill('HD-2026-001');
  await form.getByLabel('活动名称').fill('春季开放日');
  await fillTimes(page);
  await button(page, '保存').click();
  await expect(form.getByText(/活动编号已使用/)).toBeVisible();
  await form.getByLabel('活动编号').fill('HD-开放日');
  // Here the campaign is stored and the answer is still a 503, unlike the refusal above, where
  // nothing was stored.
  gateway.fail({ kind: 'status-after', method: 'POST', path: /marketing-records$/, status: 503 });
  await button(page, '保存').click();
  await expect(form.getByText(/提交未确认，请刷新核对；不会自动重试。$/)).toBeVisible();
  await button(page, '刷新核对').click();
  await expect(form.getByText(/已有编号为“HD-开放日”的活动/)).toBeVisible();
  // Finding the number in use does not empty the form.
  await expect(form.getByLabel('活动名称')).toHaveValue('春季开放日');
  const created = gateway
    .part(campaignBook)
    .ofTenant(tenantId)
    .filter(({ campaign }) => campaign.name === '春季开放日');
  // Of three tries to save, one was refused for its number, one was stored behind the 503, and the
  // check sent nothing new. One campaign is right; two would mean a repeat.
  expect(created).toHaveLength(1);
});
