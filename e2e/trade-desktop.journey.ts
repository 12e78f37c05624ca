/*
 * Takes trade records through the desktop pages: a contract with products and approval, its
 * payment plan, an invoice that depends on a verified scan, and a visit that leads to an
 * opportunity. Small helpers hide the clicks for menus, choices and dates, and one of them plants
 * a contract in the gateway so that two tests start from known amounts. Steps that belong to other
 * people are done straight in the gateway's books, after which the page must be refreshed to show
 * them. Answers are made to fail along the way, and the books or the list then show that nothing
 * was stored twice.
 */
import type { Locator, Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { approvalBook } from '../gateway/services/approvals/approval-book';
import { paymentPlanBook } from '../gateway/services/trade/payment-plan-book';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { expect, staff, test } from './fixtures';
import { dialog, row } from './questions';

/**
 * Opens a list and waits for its total, so the first press does not come before the records are
 * there. The pattern fits any number, as this also serves lists narrowed to one record.
 */
async function open(page: Page, path: string) {
  await page.goto(`/#${path}`);
  await expect(page.getByText(/^共 \d+ 条$/)).toBeVisible();
}

/**
 * Takes the last field with the label, since a drawer may repeat a label that the list behind it
 * also has. The option is matched by part of its name, so the first hit must be the wanted one.
 */
async function choose(page: Page, label: string, option: string) {
  await page.getByLabel(label).last().click();
  await page.getByRole('option', { name: option }).first().click();
}

/**
 * The date is typed instead of picked, and Escape then puts away the calendar so that it does not
 * cover what is pressed next.
 */
async function typeDate(field: Locator, date: string) {
  await field.click();
  await field.fill(date);
  await field.press('Escape');
}

async function fromMenu(page: Page, text: string, action: string) {
  await row(page, text).getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { exact: true, name: action }).click();
}

/**
 * Opens another page in the same browser context, so it shares the session storage of cookies with
 * the first. Its clock is set to the gateway's time before signing in, as a new page would
 * otherwise run on the real time.
 */
async function secondTab(
  page: Page,
  gateway: GatewayInstance,
  signIn: (who: 'sales', page: Page) => Promise<void>,
): Promise<Page> {
  const tab = await page.context().newPage();
  await tab.clock.install({ time: gateway.clock.now() });
  await signIn('sales', tab);
  return tab;
}

/**
 * Gets the contract's stamped scan verified through the page. The address narrows the list to this
 * one contract, so looking for the approved status finds its row. The uploaded file is just the
 * opening bytes of a PDF, and the wait at the end makes sure the contract is in force before the
 * caller goes on.
 */
async function passScan(page: Page, contractId: string) {
  await open(page, `/sales/commercial?tab=contracts&entityId=${contractId}`);
  await row(page, '已通过').getByRole('button', { name: '扫描件核验' }).click();
  const scans = dialog(page, /^盖章合同扫描件多模态合规核验/);
  await scans.getByLabel('选择已盖章合同扫描件').setInputFiles({
    buffer: Buffer.from('%PDF'),
    mimeType: 'application/pdf',
    name: '盖章件.pdf',
  });
  await scans.getByRole('button', { name: '上传盖章扫描件核验' }).click();
  await expect(scans.getByText(/合同状态：已核验生效）。$/)).toBeVisible();
}

/** An approved contract of the salesperson that nothing hangs on yet. */
function freshContract(gateway: GatewayInstance) {
  // An existing approved contract of the same opportunity lends its fields, so the customer and
  // other links are valid. Amount, name, number and scan status are then replaced: 1000.00 is the
  // limit the payment plan is tested against, and the pending scan is what holds the invoice back.
  const trade = gateway.part(tradeBook);
  const [sample] = trade.approvedContractsOf(
    trade.of('contracts').find(({ ownerUserId }) => ownerUserId === staff.sales.id)?.fields
      .opportunityId ?? '',
  );
  if (!sample) throw new Error('No contract to start from');
  return trade.add(staff.sales, 'contracts', {
    amountText: '1000.00',
    fields: {
      ...sample.fields,
      complianceStatus: 'PENDING_SCAN',
      name: '备件合同',
      number: 'HT-9',
    },
    status: 'APPROVED',
  });
}

test('a contract gets its number, its products and its approval; an answer that fails costs nothing', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await open(page, '/sales/commercial');
  await page.getByRole('tab', { name: '合同' }).click();
  await page.getByRole('button', { exact: true, name: '新增' }).click();
  const drawer = dialog(page, '新增合同');
  await expect(drawer.getByText('已生成合同编号，可保留使用或按业务需要修改。')).toBeVisible();
  await drawer.getByLabel('合同名称').fill('年度备件供货合同');
  await choose(page, '客户', '杭州云杉精密仪器有限公司');
  await expect(drawer.getByText('合同应包含1至100项产品明细。')).toBeVisible();
  await drawer.getByRole('button', { name: '选择产品明细' }).click();
  await dialog(page, '选择有效产品')
    .getByRole('button', { name: /^陶瓷标准球/ })
    .click();
  // This product is counted in whole pieces, so 2.5 is refused as soon as it is typed and 3 is
  // accepted.
  await drawer.getByLabel('数量').fill('2.5');
  await expect(drawer.getByText('数量须大于0，最多0位小数。')).toBeVisible();
  await drawer.getByLabel('数量').fill('3');

  // The forced click skips Playwright's check that nothing covers the tab. The drawer must stay
  // open with its contents, since the next steps save from it.
  await page.getByRole('tab', { name: '回款' }).click({ force: true });
  const save = drawer.getByRole('button', { name: '保存' });
  const creation = { method: 'POST', path: /business-records\/contracts$/ };
  // The same request fails in two ways. First 503 with nothing stored, so the lookup frees the
  // form for another try; then stored with the answer lost, so the lookup closes the drawer.
  gateway.fail({ ...creation, kind: 'status', status: 503 });
  await save.click();
  await expect(save).toBeDisabled();
  await drawer.getByRole('button', { name: '刷新核对' }).click();
  await expect(drawer.getByText(/^已核对：没有保存。/)).toBeVisible();
  gateway.fail({ ...creation, kind: 'lose-answer' });
  await save.click();
  await drawer.getByRole('button', { name: '刷新核对' }).click();
  await expect(page.getByText('已核对：操作已完成。').first()).toBeVisible();
  await expect(drawer).toBeHidden();
  await expect(row(page, '年度备件供货合同')).toHaveCount(1);
  await expect(row(page, '年度备件供货合同')).toContainText('7800.00 CNY');

  await fromMenu(page, '年度备件供货合同', '提交审批');
  await choose(page, '已发布审批流程', '合同');
  await page.getByRole('button', { name: '确认发起审批' }).click();
  await expect(row(page, '年度备件供货合同')).toContainText('审批中');
  const contract = gateway
    .part(tradeBook)
    .of('contracts')
    .find(({ fields }) => fields.name === '年度备件供货合同');
  const approvals = gateway.part(approvalBook);
  const approval = approvals.find(contract?.id ?? '');
  if (!approval) throw new Error('No approval was started');
  // An approval can have several steps, so it is approved until it is no longer pending. The loop
  // ends because concluding updates this same object.
  while (approval.status === 'PENDING') approvals.conclude(approval, 'APPROVED', null);
  await page.getByRole('button', { name: '刷新' }).last().click();
  await expect(row(page, '年度备件供货合同')).toContainText('已通过');
});

test('instalments whose answer got lost are planned once; a change keeps within the contract', async ({
  gateway,
  page,
  signIn,
}) => {
  const { id } = freshContract(gateway);
  await signIn('sales');
  await open(page, '/sales/commercial?tab=contracts');
  await fromMenu(page, '备件合同', '回款计划');
  const plans = dialog(page, '回款计划');
  await plans.getByRole('button', { name: '追加一期' }).click();
  for (const [nth, amount] of ['300', '700'].entries()) {
    await plans.getByLabel('计划金额').nth(nth).fill(amount);
    await typeDate(plans.getByLabel('到期日期').nth(nth), '2027-01-15');
  }
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /payment-plans$/ });
  await plans.getByRole('button', { name: '保存分期计划' }).click();
  await expect(plans.getByText(/^操作结果未确认，请刷新核对后再操作。/)).toBeVisible();
  await expect(plans.getByRole('button', { name: '保存分期计划' })).toBeDisabled();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: '确认' }).click();
  // Closing the dialog does not settle the lost answer, so the list keeps new records blocked
  // until it has been refreshed.
  await expect(page.getByRole('button', { exact: true, name: '新增' })).toBeDisabled();

  // The first refresh fails and shows an error, and the next one succeeds and lifts the block.
  gateway.fail({ kind: 'status', method: 'GET', path: /contracts\/page$/, status: 500 });
  await page.getByRole('button', { name: '刷新' }).last().click();
  await expect(page.getByText(/^服务暂时不可用/).first()).toBeVisible();
  await page.getByRole('button', { name: '刷新' }).last().click();
  await expect(page.getByRole('button', { exact: true, name: '新增' })).toBeEnabled();
  expect(gateway.part(paymentPlanBook).of(id)).toHaveLength(2);

  await fromMenu(page, '备件合同', '回款计划');
  // The 20 is a started draft that is not saved. Moving on to edit an existing instalment must ask
  // before throwing it away.
  await plans.getByLabel('计划金额').fill('20');
  await plans.getByRole('button', { name: '编辑' }).first().click();
  await dialog(page, '放弃尚未保存的分期计划？').getByRole('button', { name: '确认' }).click();
  const change = dialog(page, '编辑回款计划');
  // With the other instalment at 700, this makes 1000.01 and passes the contract by a single cent,
  // so it is refused. The 250 tried next makes 950 and fits.
  await change.getByLabel('计划金额').fill('300.01');
  await change.getByLabel('已核对并确认修改计划').check();
  await change.getByRole('button', { name: '确认' }).click();
  await expect(change.getByText(/计划总额不能超出合同金额。/)).toBeVisible();
  await change.getByLabel('计划金额').fill('250');
  // Changing the amount takes back the tick, because it confirmed the earlier figure. It has to be
  // set again before the change can be sent.
  await expect(change.getByRole('button', { name: '确认' })).toBeDisabled();
  await change.getByLabel('已核对并确认修改计划').check();
  gateway.fail({ kind: 'lose-answer', method: 'PUT', path: /payment-plans/ });
  await change.getByRole('button', { name: '确认' }).click();
  await change.getByRole('button', { name: '刷新核对' }).click();
  await expect(page.getByText('已核对：操作已完成。').first()).toBeVisible();
  const [first] = gateway.part(paymentPlanBook).of(id);
  expect(first?.plannedAmount).toBe('250.00');
});

test('an invoice waits for the scan of its contract, and is issued once', async ({
  gateway,
  page,
  signIn,
}) => {
  const contract = freshContract(gateway);
  const trade = gateway.part(tradeBook);
  await signIn('sales');
  await open(page, '/sales/invoices');
  await page.getByRole('button', { exact: true, name: '新增' }).click();
  const drawer = dialog(page, '新增发票');
  // Either hint will do, as the number is replaced by a fixed one that the test can find later.
  await expect(drawer.getByText(/^(已|暂未)生成申请编号/)).toBeVisible();
  await drawer.getByLabel('申请编号').fill('KP-9');
  await choose(page, '已通过的合同', 'HT-9 · 备件合同');
  await drawer.getByLabel('申请金额').fill('400');
  await drawer.getByRole('button', { name: '新建客户抬头' }).click();
  const profile = dialog(page, '新建客户开票抬头');
  await profile.getByLabel('开票抬头').fill('云杉精密（财务中心）');
  await profile.getByLabel('纳税人识别号').fill('91330100MA2AX00000');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /profiles$/ });
  await profile.getByRole('button', { name: '确认' }).click();
  await expect(profile.getByText(/^抬头是否已保存尚未确认/)).toBeVisible();
  // Confirming again repeats a request that was already carried out. The single option found below
  // shows that the invoice title was not stored twice.
  await profile.getByRole('button', { name: '确认' }).click();
  await expect(page.getByText('抬头已保存。')).toBeVisible();
  await expect(profile).toBeHidden();
  await expect(drawer.getByLabel('开票抬头')).toHaveValue('云杉精密（财务中心）');
  await drawer.getByLabel('开票抬头').click();
  await expect(page.getByRole('option', { name: '云杉精密（财务中心）' })).toHaveCount(1);
  await page.keyboard.press('Escape');
  const waits = '合同的盖章扫描件尚未核验生效，暂不能申请开票。';
  await expect(drawer.getByText(waits, { exact: true })).toBeVisible();
  // Saving is tried although the page already shows the hint, and the reason must then appear as
  // an alert, with the drawer left open.
  await drawer.getByRole('button', { name: '保存' }).click();
  await expect(drawer.getByRole('alert').filter({ hasText: waits })).toBeVisible();
  // The scan is verified in another tab while this drawer keeps its contents, so the same press on
  // save now goes through without anything being typed again.
  await passScan(await secondTab(page, gateway, signIn), contract.id);
  await drawer.getByRole('button', { name: '保存' }).click();
  await expect(page.getByText('资料已保存。').first()).toBeVisible();

  const invoice = trade.of('invoices').find(({ fields }) => fields.number === 'KP-9');
  if (!invoice) throw new Error('The invoice was not saved');
  trade.setStatus(invoice, 'APPROVED');
  await page.getByRole('button', { name: '刷新' }).last().click();
  await expect(row(page, 'KP-9')).toContainText('已通过');
  // The invoice is marked as issued after the page was refreshed, so the page still offers the
  // action. Using it must end in a message and no dialog, or the invoice could be issued twice.
  invoice.fields.issueStatus = 'ISSUED';
  await fromMenu(page, 'KP-9', '登记开票');
  await expect(page.getByText('记录状态或权限已变化，请刷新后重新确认。').first()).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('a completed visit becomes a follow-up, and from there an opportunity', async ({
  gateway,
  page,
  signIn,
}) => {
  // A planned visit of the signed-in user is needed, as the test completes it. The object is kept
  // because the follow-up's id is read from it at the end.
  const visit = gateway
    .part(tradeBook)
    .of('visits')
    .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'PLANNED');
  if (!visit) throw new Error('No visit is planned');
  const { number } = visit.fields;
  await signIn('sales');
  await open(page, `/sales/visits?entityId=${visit.id}`);
  await expect(page.getByText(/^已定位关联记录/)).toBeVisible();
  await expect(page.getByText('共 1 条')).toBeVisible();
  await fromMenu(page, number, '完成回访');
  const completion = dialog(page, '完成回访');
  await completion.getByLabel('回访结果').fill('设备运行稳定，明年计划增加一台。');
  await completion.getByLabel('已核对并确认本次操作').check();
  await completion.getByRole('button', { name: '确认' }).click();
  await expect(completion).toBeHidden();
  await row(page, number).getByRole('button', { name: '查看' }).click();
  await page.getByRole('button', { name: '转商机' }).click();
  // The pattern is built after the completion, when the visit holds the id of its follow-up. The
  // address must carry that id, so the new opportunity starts from this follow-up and not from a
  // blank form.
  await expect(page).toHaveURL(
    new RegExp(`/sales/opportunities\\?.*newFromFollowUp=${visit.fields.completionFollowUpId}`),
  );
});
