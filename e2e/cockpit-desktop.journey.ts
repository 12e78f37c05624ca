/*
 * Checks the sales reports by comparing figures across places: cards, groups, details, export,
 * targets, rankings and the generated summary have to agree with each other and with the gateway's
 * books. A journey reads a figure first, changes something, and then expects the same amount
 * wherever it appears. Others hold on to an open page while a right is withdrawn or an answer
 * fails, to see which figures stay.
 */
import { readFile } from 'node:fs/promises';

import type { Page } from '@playwright/test';

import { formatBiMoney } from '../src/api/bi/bi-format';
import type { GatewayInstance } from '../gateway/core/types';
import { approvalBook } from '../gateway/services/approvals/approval-book';
import { targetBook } from '../gateway/services/cockpit/target-book';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { expect, staff, test } from './fixtures';
import { button, dialog, field, row, tab } from './questions';

/**
 * Serves both as the route in the browser and as the key under which a user's rights for this page
 * are kept.
 */
const address = '/bi/reports';

/**
 * Looks for the box inside the main area but for its options on the whole page, so a list drawn
 * outside that area is found too.
 */
async function choose(page: Page, label: string, option: string) {
  const main = page.getByRole('main');
  await main.getByRole('combobox', { exact: true, name: label }).click();
  await page.getByRole('option', { exact: true, name: option }).click();
}

/**
 * The name may be a part of the button's name, so a card is found by its label whatever figure it
 * shows.
 */
const card = (page: Page, name: string) =>
  page.getByRole('region', { name: '指标', exact: true }).getByRole('button', { name });

/**
 * Returns once the conditions are applied, so callers do not act on a page that is still loading.
 */
async function openCockpit(page: Page) {
  await page.goto(`/#${address}`);
  await expect(page.getByText('条件已应用')).toBeVisible();
}

/** A payment that only the last approver has still to look at */
function nearlyApproved(gateway: GatewayInstance) {
  const approvals = gateway.part(approvalBook);
  const approval = approvals
    .ofTenant('1001')
    .find(({ businessType, status }) => businessType === 'PAYMENT' && status === 'PENDING');
  if (!approval) throw new Error('No payment is being approved');
  // Approves step by step until the last node has its task. With three nodes and one task it runs
  // twice and leaves the third task open. Each conclusion has to add a task, or the loop would not
  // end.
  while (approval.tasks.length < approval.nodes.length) {
    approvals.conclude(approval, 'APPROVED', null);
  }
  const payment = gateway.part(tradeBook).find('payments', approval.businessId);
  if (!payment) throw new Error('The payment is gone');
  // The approval gives the title to look for, the payment its amount and number to compare.
  return { approval, payment };
}

test('only a sound query is sent; a figure leads over its groups to the record', async ({
  page,
  signIn,
}) => {
  await signIn('manager');
  await openCockpit(page);
  // It begins with all that the user may see, one line for each colleague.
  await expect(page.getByText(/^条件已应用 · .* · 当前部门及下级 · /)).toBeVisible();
  await expect(row(page, '陈思远')).toBeVisible();
  const asked: string[] = [];
  // Attached after the cockpit has loaded, so the list holds what follows from the unsound query
  // and not the first loading.
  page.on('request', (request) => void asked.push(request.url()));
  await field(page, '币种').fill('cny');
  await button(page, '查询').click();
  await expect(
    page.getByText('请选择有效起止日（结束日不含、最多366日）和三位币种。'),
  ).toBeVisible();
  expect(asked.filter((url) => url.includes('/v1/bi/'))).toEqual([]);
  await expect(page.getByText(/^条件待查询 · /)).toBeVisible();
  // The refused condition stays in the form while the figures keep the one they were fetched with.
  const applied = page.getByText(/^当前结果已应用：.*金额币种 CNY$/);
  await expect(applied).toBeVisible();
  await page.goto('/#/overview');
  await page.goBack();
  await expect(applied).toBeVisible();
  await expect(card(page, '新增线索')).toBeVisible();

  await field(page, '币种').fill('CNY');
  await button(page, '查询').click();
  await expect(page.getByText(/^条件已应用 · .* · 当前部门及下级 · 金额币种 CNY$/)).toBeVisible();
  await row(page, '陈思远').getByRole('button', { name: '明细' }).click();
  const details = dialog(page, '新增线索 · 业务明细');
  await expect(details.getByText(/分组：陈思远；/)).toBeVisible();
  // Row 0 is the header, so this is the first lead. Its name is read before the click leaves the
  // page.
  const lead = details.getByRole('row').nth(1);
  const name = await lead.getByRole('cell').nth(1).innerText();
  await lead.getByRole('button', { name: '前往' }).click();
  await expect(page).toHaveURL(/\/sales\/leads/);
  await expect(dialog(page, '线索详情')).toContainText(name);
});

test('an approved payment is in every figure at once', async ({ gateway, page, signIn }) => {
  // Prepared before the page opens, which leaves a single approval to be given by hand.
  const { approval, payment } = nearlyApproved(gateway);
  const amount = Number(payment.amountText);
  await signIn('everything');
  await openCockpit(page);
  const total = card(page, '批准实收金额').locator('strong');
  // Takes out the thousands separators, without which "1,234.50" would become NaN.
  const figure = async () => Number((await total.innerText()).replaceAll(',', ''));
  const before = await figure();

  await page.goto('/#/office/approvals');
  await tab(page, '待我审批').click();
  await row(page, approval.title).getByRole('button', { name: '查看并办理' }).click();
  await button(page, '通过当前节点').click();
  const decision = dialog(page, '通过审批节点');
  await decision.getByLabel('审批意见').fill('已到账。');
  await decision.getByRole('button', { name: '确认' }).click();
  await expect(page.getByText('申请已通过')).toBeVisible();

  await page.goto(`/#${address}`);
  // Asked repeatedly, because the figures arrive after the page does. Two digits allow less than
  // 0.005 of difference, enough for sums of floating-point numbers.
  await expect.poll(figure).toBeCloseTo(before + amount, 2);
  const after = formatBiMoney((before + amount).toFixed(2));
  await card(page, '批准实收金额').click();
  await expect(page.getByRole('heading', { name: `批准实收金额：${after}` })).toBeVisible();
  // Awaited before the click, or a quick download could be over before anyone listens.
  const download = page.waitForEvent('download');
  await button(page, '导出当前报表').click();
  const file = await download;
  expect(file.suggestedFilename()).toBe('bi-report.csv');
  expect(await readFile(await file.path(), 'utf8')).toContain(payment.fields.number);
  await button(page, '全部明细').click();
  const details = dialog(page, '批准实收金额 · 业务明细');
  await expect(row(page, payment.fields.number)).toContainText(formatBiMoney(payment.amountText));
  await details.getByRole('button', { name: '关闭' }).click();

  await tab(page, '完成率').click();
  await expect(page.getByText(/^2026-12 · 实际 /)).toBeVisible();
  await choose(page, '指标', '批准实收金额');
  await expect(page.getByText(new RegExp(`^2026-12 · 实际 ${after}；`))).toBeVisible();
  await tab(page, '排行榜').click();
  // Rows without an amount of two decimals, such as the header, are left out.
  const people = page
    .getByRole('table')
    .getByRole('row')
    .filter({ hasText: /\d\.\d\d/ });
  // `allInnerTexts` does not wait, so the first row has to be there beforehand.
  await expect(people.first()).toBeVisible();
  const reached = await people.locator('td:nth-child(3)').allInnerTexts();
  const sum = reached.reduce((all, text) => all + Number(text.replaceAll(',', '')), 0);
  // The shares of all colleagues must add up to the total, with the new payment counted once.
  expect(sum).toBeCloseTo(before + amount, 2);
});

test('a target whose answer was lost blocks others until it is seen, and is set once', async ({
  gateway,
  page,
  signIn,
}) => {
  // Reads the book anew at each call, narrowed to one colleague and one month, so a target stored
  // twice would show as two.
  const created = () =>
    gateway
      .part(targetBook)
      .of('1001')
      .filter(
        ({ scopeId, targetMonth }) => scopeId === staff.everything.id && targetMonth === '2026-12',
      );
  await signIn('tenantAdmin');
  await openCockpit(page);
  await tab(page, '合同/回款目标').click();
  await button(page, '新增月度目标').click();
  const form = dialog(page, '维护月度销售目标');
  await expect(form.getByText(/^该对象当月已有目标 680,000.00，/)).toBeVisible();
  await form.getByRole('combobox', { name: '范围' }).click();
  await page.getByRole('option', { name: '指定人员' }).click();
  await form.getByRole('combobox', { name: '目标对象' }).fill('韩');
  await page.getByRole('option', { name: '韩临风' }).click();
  const amount = form.getByLabel('目标金额');
  // Refused for its comma. The amount is typed plainly, although the table shows it with
  // separators.
  await amount.fill('1,000');
  await button(page, '保存').click();
  await expect(form.getByText(/^目标需非负金额（最多两位小数）、合法对象；/)).toBeVisible();
  await amount.fill('880000.5');
  // The target is stored before the 503 is sent, so a second saving would be a repeat.
  gateway.fail({ kind: 'status-after', method: 'POST', path: /targets$/, status: 503 });
  await button(page, '保存').click();
  await expect(form.getByText(/^查询或操作未完成，/)).toBeVisible();
  await expect(button(page, '保存')).toBeDisabled();
  await form.getByRole('button', { name: '关闭' }).click();
  await expect(page.getByText('关闭未保存的目标表单？')).toBeVisible();
  await page.getByRole('button', { name: '确认' }).click();
  // Closing the form does not lift the lock. The refresh does, once it has shown the target.
  await expect(button(page, '新增月度目标')).toBeDisabled();
  await button(page, '刷新').click();
  await expect(row(page, '韩临风')).toContainText('880,000.50');
  await expect(button(page, '新增月度目标')).toBeEnabled();
  expect(created()).toHaveLength(1);

  // Changed with a reason by one, archived by another meanwhile
  await row(page, '韩临风').getByRole('button', { name: '编辑' }).click();
  // The locator names the dialog and not one opening of it, so it works for editing too. 880000.5
  // comes back with two decimals.
  await expect(amount).toHaveValue('880000.50');
  await amount.fill('900000');
  await form.getByLabel('修改原因').fill('新增重点项目');
  await button(page, '保存').click();
  await expect(page.getByRole('main').getByText('目标已保存。')).toBeVisible();
  await row(page, '韩临风').getByRole('button', { name: '历史' }).click();
  await expect(dialog(page, '目标管理历史')).toContainText('操作：修改；目标值：900,000.00');
  await dialog(page, '目标管理历史')
    .getByRole('button', { exact: true, name: '关闭' })
    .last()
    .click();
  await row(page, '韩临风').getByRole('button', { name: '归档' }).click();
  await dialog(page, /^归档“韩临风”/)
    .getByRole('button', { name: '归档' })
    .click();
  await expect(row(page, '韩临风')).toBeHidden();
});

test('a summary has the figures of the cards, and its check is that of the list', async ({
  page,
  signIn,
}) => {
  await signIn('tenantAdmin');
  await openCockpit(page);
  // Kept as the measure: the frozen figures and the preview both have to show this very text.
  const paid = await card(page, '批准实收金额').locator('strong').innerText();
  await button(page, '阶段销售总结 (.docx/.xlsx)').click();
  const drawer = dialog(page, /^阶段销售总结报告与统计表生成/);
  const generate = drawer.getByRole('button', { name: '冻结指标并生成 .docx + .xlsx' });
  await generate.click();
  await expect(drawer.getByText(/零数值幻觉校验通过。$/)).toBeVisible();
  await expect(drawer.getByRole('region', { name: '本批次权威冻结指标池快照' })).toContainText(
    paid,
  );
  const previews = drawer.getByRole('button', { name: '在线预览' });
  // One run makes two files, a report and a table.
  await expect(previews).toHaveCount(2);
  await previews.first().click();
  const preview = dialog(page, /^销售总结报告预览 · /);
  await expect(preview.getByText('OOXML 结构与冻结指标零幻觉核验通过')).toBeVisible();
  await expect(preview.getByRole('row').filter({ hasText: '批准实收金额' })).toContainText(paid);
  await preview.getByRole('button', { exact: true, name: '关闭' }).last().click();

  const highlights = drawer.getByLabel(/^管理层经营亮点摘要/);
  // Twenty-one lines, one more than is accepted.
  await highlights.fill('签约\n'.repeat(21));
  await generate.click();
  await expect(drawer.getByText('经营亮点最多20条。')).toBeVisible();
  // An amount typed by hand turns the outcome from passed to still to be checked.
  await highlights.fill('本月签约 880 万元');
  await generate.click();
  await expect(drawer.getByText(/数值校验待核对。$/)).toBeVisible();
  // Two runs succeeded with two files each. The refused one between them added none.
  await expect(previews).toHaveCount(4);
  // What was written up is lost to nobody.
  await drawer.getByRole('button', { exact: true, name: '关闭' }).click();
  await expect(drawer).toBeHidden();
});

test('an export that is no longer granted is refused, and the figures stay', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('manager');
  await openCockpit(page);
  const user = gateway.users.find(({ id }) => id === staff.manager.id);
  // Withdrawn while the page is open, so the export button is still there and the refusal follows
  // the click. Rights for other pages are kept.
  if (user) user.pages = { ...user.pages, [address]: ['CRM_BI_READ'] };
  await button(page, '导出当前报表').click();
  await expect(page.getByRole('main').getByText(/^您没有执行该操作的权限。/)).toBeVisible();
  await expect(card(page, '新增线索')).toBeVisible();

  gateway.fail({ kind: 'status', path: /overview$/, status: 503 });
  await button(page, '刷新').click();
  await expect(page.getByRole('alert').getByText('服务暂时不可用。')).toBeVisible();
  // A failed reading takes the old figures away, whereas the refused export above left them
  // standing.
  await expect(card(page, '新增线索')).toBeHidden();
  await button(page, '重试').click();
  await expect(card(page, '新增线索')).toBeVisible();
});
