/*
 * Drives the quotation and document features of a sales opportunity in the browser, from
 * validation messages to a contract draft, a handover document and a product made along the way.
 * The journeys take an opportunity straight from the gateway's records, open it by its id and then
 * work through the visible labels. Page and gateway are two sides of the same state: a test
 * changes a record or arms a failure on the gateway first, then makes the press that meets it.
 * Lost answers are used to show that pressing again does not store the same thing twice.
 */
import type { Locator, Page } from '@playwright/test';

import { officeFiles } from '../gateway/services/documents/office-files';
import { opportunityBook } from '../gateway/services/opportunities/opportunity-book';
import { tradeBook } from '../gateway/services/trade/trade-book';
import type { GatewayInstance } from '../gateway/core/types';
import { expect, staff, test } from './fixtures';
import { button, dialog, row } from './questions';

/**
 * The first match in iteration order wins. Throwing here gives a clear message when no opportunity
 * of the sales user is in the wanted stage, instead of a later failure on an undefined id.
 */
function ownOpportunity(gateway: GatewayInstance, fits: (stage: string) => boolean) {
  const found = [...gateway.part(opportunityBook).opportunities.values()].find(
    ({ ownerUserId, stage }) => ownerUserId === staff.sales.id && fits(stage),
  );
  if (!found) throw new Error('No opportunity to start from');
  return found;
}

/**
 * Waiting for the tab with its count, whatever the number, means callers start on a drawer that
 * has filled in. They may then check that something is absent without being fooled by a drawer
 * still loading.
 */
async function openOpportunity(page: Page, id: string): Promise<Locator> {
  await page.goto(`/#/sales/opportunities?entityId=${id}`);
  await button(page, '查看').click();
  const drawer = dialog(page, '查看商机');
  await expect(drawer.getByRole('tab', { name: /^轻量报价快照 \(\d+\)$/ })).toBeVisible();
  return drawer;
}

test('quotation rounds are compared, and one becomes the draft of a contract', async ({
  gateway,
  page,
  signIn,
}) => {
  const opportunity = ownOpportunity(gateway, (stage) => stage === 'PROPOSAL');
  await signIn('sales');
  const drawer = await openOpportunity(page, opportunity.id);
  await drawer.getByRole('button', { name: '新建首轮报价 V1' }).click();
  // A locator is looked up anew at each use, so this one constant serves all presses below, even
  // after the form has been drawn again.
  const write = drawer.getByRole('button', { name: '生成报价快照与 .xlsx 报价单' });
  await write.click();
  await expect(drawer.getByText(/^请至少选择 1 项有效产品/)).toBeVisible();
  await drawer.getByRole('combobox', { name: '报价产品' }).click();
  await page.getByRole('option').first().click();
  await drawer.getByLabel('报价产品数量').fill('2台');
  await write.click();
  await expect(drawer.getByText('数量只填数字，不带单位。')).toBeVisible();
  // This is the full-width digit ２, as a Chinese input method types it. It passes where 2台 was
  // refused, since the next press gets as far as the request.
  await drawer.getByLabel('报价产品数量').fill('２');
  // The answer is lost but the round is kept: the page reports a failure while the tab count
  // already reads 1.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /quotations$/ });
  await write.click();
  await expect(drawer.getByText('生成结构化报价快照失败。')).toBeVisible();
  await expect(drawer.getByRole('tab', { name: '轻量报价快照 (1)' })).toBeVisible();

  // The same again is the same round; another discount is the next one.
  await write.click();
  // The number ends in 0001 and the round is V1, so the repeated press led to the round already
  // stored. A second round would have shown up as 0002.
  await expect(drawer.getByText(/^已生成报价快照 BJ-\d+-0001（V1 · 含税总额 ¥/)).toBeVisible();
  await drawer.getByRole('button', { name: /^新建.*报价/ }).click();
  await drawer.getByLabel('报价折扣率百分比').fill('90');
  await write.click();
  await expect(drawer.getByText(/^已生成报价快照 BJ-\d+-0002（V2 · 含税总额 ¥/)).toBeVisible();
  await expect(drawer.getByText(/多轮报价自动比对：V1（¥/)).toBeVisible();
  await drawer.getByRole('button', { name: '在线预览公式表' }).first().click();
  await expect(page.getByText('OOXML 结构与数值一致性核验通过')).toBeVisible();
  await expect(page.getByText(/含 2 项原生 Excel 公式/)).toBeVisible();
  // Closes the preview so that the drawer beneath can be used again.
  await page.keyboard.press('Escape');

  // The expected text names V2, so the first button in the list belongs to the latest round.
  await drawer.getByRole('button', { name: '采纳转合同草稿' }).first().click();
  await expect(
    drawer.getByText(/^已采纳报价快照 V2 转入销售合同草稿：.*状态：草稿）。$/),
  ).toBeVisible();
  await drawer.getByRole('button', { name: '查看商务合同草稿' }).click();
  await expect(row(page, `${opportunity.name} 销售合同`)).toContainText('草稿');
});

test('a closing document says nothing of a check that it did not pass', async ({
  gateway,
  page,
  signIn,
}) => {
  const { id } = ownOpportunity(gateway, (stage) => stage === 'WON');
  // Must be set before the document is generated further down, as the result of the check is shown
  // together with the document.
  gateway.part(officeFiles).checks.fail = true;
  await signIn('sales');
  const drawer = await openOpportunity(page, id);
  // A won opportunity offers no new quotation.
  await expect(drawer.getByRole('button', { name: /^新建/ })).toBeHidden();
  await drawer.getByRole('tab', { name: '阶段推进文档 (0)' }).click();
  await drawer.getByRole('button', { name: '生成本阶段推进文档' }).click();
  await drawer.getByLabel(/^第一区补充核实记录/).fill('客户已完成付款');
  // Closing with text typed in raises a question. Cancelling it must leave the drawer open, and
  // the next step carries on in it.
  await drawer.getByRole('button', { name: '关闭' }).click();
  await page
    .getByRole('dialog')
    .filter({ hasText: '放弃' })
    .getByRole('button', { name: '取消' })
    .click();
  await drawer.getByRole('button', { name: '立即生成阶段标准文档' }).click();
  await expect(drawer.getByText(/^赢单交付交接建议：/)).toBeVisible();
  await expect(drawer.getByText('格式：DOCX · 事实校验：待核对')).toBeVisible();
  // An absence check passes at once on a page that has not caught up, so it comes after the two
  // texts that prove the document is shown.
  await expect(drawer.getByText(/校验通过/)).toBeHidden();
  // No question is answered this time: once the document is generated, the drawer has to close
  // straight away.
  await drawer.getByRole('button', { exact: true, name: '关闭' }).click();
  await expect(drawer).toBeHidden();
});

test('a product made for a quotation is made once, and the quotation fills its slot', async ({
  gateway,
  page,
  signIn,
}) => {
  const opportunity = ownOpportunity(gateway, (stage) => stage === 'QUALIFICATION');
  // Changed before the page is opened, so that the dialog works with an amount in dollars when it
  // offers a price in yuan.
  opportunity.currency = 'USD';
  await signIn('everything');
  await page.goto(`/#/sales/opportunities?entityId=${opportunity.id}`);
  await row(page, '需求确认').getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { name: '推进阶段' }).click();
  const stage = dialog(page, '推进商机阶段');
  // This note has to come back as the remark in the preview at the end of the test.
  await stage.getByLabel(/^变更说明/).fill('含两年质保');
  await stage.getByRole('button', { name: 'AI创建报价单 (.xlsx)' }).click();
  await expect(stage.getByText('“变更说明”会作为备注写入报价单。')).toBeVisible();
  const generate = stage.getByRole('button', { name: '生成并关联报价单 (.xlsx)' });
  await generate.click();
  await expect(stage.getByText('请选择报价产品。')).toBeVisible();
  await stage.getByRole('button', { name: '+ 快速新建报价产品' }).click();
  // Not the amount of the opportunity, which is in dollars
  await expect(stage.getByLabel('标准单价 (元)')).toHaveValue('');
  await stage.getByLabel('产品/服务名称').fill('恒温检测间');
  // Three decimals are refused, as the limit is two; 52000 then passes.
  await stage.getByLabel('标准单价 (元)').fill('52000.125');
  await generate.click();
  await expect(stage.getByText('金额须为非负数，最多17位整数、2位小数。')).toBeVisible();
  await stage.getByLabel('标准单价 (元)').fill('52000');
  // The loss hits the creation of the product, the step before the quotation. The next attempt has
  // to go on with the product already stored.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /business-records\/products$/ });
  await generate.click();
  await expect(stage.getByText(/^AI生成结构化报价单失败，/)).toBeVisible();
  // Enter in a field submits as the button does. The quantity was never filled in, and the total
  // of ¥52,000.00 is the unit price taken once.
  await stage.getByLabel('数量').press('Enter');
  await expect(
    stage.getByText(/^已AI生成正式报价单 BJ-\d+-0001（V1 · 含税总额 ¥52,000.00）/),
  ).toBeVisible();
  await expect(stage.getByRole('combobox', { name: '报价单附件' })).toHaveValue(/正式报价单-V1/);
  const products = gateway.part(tradeBook).of('products');
  // Counted in the gateway's own records, where a duplicate would show even if the page hid it.
  expect(products.filter(({ fields }) => fields.name === '恒温检测间')).toHaveLength(1);
  await stage.getByRole('button', { name: '预览报价单' }).click();
  const paper = dialog(page, /^报价单在线预览/);
  await expect(paper.getByText('工作表：报价明细')).toBeVisible();
  await expect(paper.getByText('备注：含两年质保')).toBeVisible();
});
