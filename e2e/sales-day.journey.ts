/*
 * Follows one sale from a stranger's request to a won opportunity, across four pages at once: a
 * visitor, a salesperson at the computer and on the phone, and a manager on the phone. The steps
 * depend on each other and must run in order, since each works on the record that the one before
 * created. After most steps the home pages are compared with the changes that the step should have
 * caused. Where further approvals would add nothing to the story, they are concluded directly in
 * the gateway.
 */
import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { sourceBook } from '../gateway/services/acquisition/source-book';
import { approvalBook } from '../gateway/services/approvals/approval-book';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { expect, phone, staff, test, type Who } from './fixtures';
import { figure, homeOf, homesOf } from './homes';
import { solvePuzzle } from './human-check';
import { act, button, countIn, dialog, field, row, tab, title, typeTime } from './questions';

const company = '苏州齐轮传动有限公司';
const need = '齿轮箱壳体全尺寸检测';
/**
 * Also the start of the contract's name, by which the contract is found again further down.
 */
const deal = '齐轮 · 三坐标测量机';

/**
 * Ends only when the row shows that approval is under way, so an approval exists by the time
 * approve() looks for it.
 */
async function submit(page: Page, record: string, workflow: string) {
  await act(page, record, '提交审批');
  await page.getByLabel('已发布审批流程').last().click();
  await page.getByRole('option', { name: workflow }).click();
  await button(page, '确认发起审批').click();
  await expect(row(page, record)).toContainText('审批中');
}

/**
 * Concludes one decision after another until the approval is no longer pending: with two nodes
 * left, the loop runs twice. An id that is missing is looked up as '', and finding no approval
 * stops the test with a clear message.
 */
function approve(gateway: GatewayInstance, recordId = '') {
  const approvals = gateway.part(approvalBook);
  const approval = approvals.find(recordId);
  if (!approval) throw new Error('Nothing was submitted');
  while (approval.status === 'PENDING') approvals.conclude(approval, 'APPROVED', null);
}

/**
 * Publishes from a source owned by the salesperson who later handles the request at the computer.
 * The result is a relative address, completed by the baseURL of the visitor's context.
 */
async function publishedForm(gateway: GatewayInstance): Promise<string> {
  const sources = gateway.part(sourceBook);
  const source = sources
    .ofTenant(staff.sales.tenantId)
    .find((known) => known.source.ownerUserId === staff.sales.id);
  if (!source) throw new Error('No source to publish a form of');
  const { publicToken } = sources.publish(source, {
    consentNotice: '资料只用于核实需求并与您联系。',
    expiresAt: new Date(gateway.clock.now() + 60 * 60 * 1000).toISOString(),
    formCode: 'contact-us',
    noticeVersion: '1',
    title: '需求登记',
  });
  return `/inbound/submit#${publicToken}`;
}

test('from a stranger’s form to the money: every page follows', async ({
  browser,
  gateway,
  page,
  server,
  signIn,
}) => {
  // Triples the time allowed, as the whole chain runs within one test.
  test.slow();
  // Each call opens a context of its own, so the sign-ins do not affect one another. Without who
  // the page stays signed out, as the visitor needs.
  const onPhone = async (who?: Who) => {
    const context = await browser.newContext({ ...phone, baseURL: server.origin });
    const opened = await context.newPage();
    // The page takes the gateway's time before it loads anything, so that both sides agree on what
    // is due, current or expired.
    await opened.clock.install({ time: gateway.clock.now() });
    if (who) await signIn(who, opened);
    return opened;
  };
  const [visitor, pocket, manager] = await Promise.all([
    onPhone(),
    onPhone('sales'),
    onPhone('manager'),
  ]);
  await signIn('sales');
  const homes = homesOf(page, pocket);
  // Comes before the first change, because the figures shown later are compared as differences.
  await homes.begin();

  await test.step('a requirement becomes a lead', async () => {
    await visitor.goto(await publishedForm(gateway));
    await field(visitor, '需求主题').fill(need);
    await field(visitor, '单位名称').fill(company);
    await field(visitor, '联系人').fill('顾文彬');
    await field(visitor, '手机号').fill('13861204477');
    await visitor.getByRole('checkbox').check();
    await solvePuzzle(visitor, gateway);
    await button(visitor, '提交资料').click();
    await expect(visitor.getByRole('heading', { name: '资料已收到' })).toBeVisible();
    await page.goto('/#/sales/inbound');
    await act(page, need, '处理留资');
    await field(page, '操作依据').fill('已电话核实');
    await button(page, '确认').click();
    await expect(row(page, need)).toContainText('已创建线索');
    // The numbers are changes since the step before: leads goes up by 1 here and down by 1 when
    // the lead becomes a customer.
    await homes.show({ leads: 1 });
  });

  await test.step('the lead is followed up on the phone and becomes a customer', async () => {
    await figure(pocket, '待跟进线索').click();
    await button(pocket, `查看：${need}`).click();
    await button(pocket, '写跟进').click();
    await field(pocket, '跟进内容').fill('需要两台三坐标测量机');
    await button(pocket, '提交').click();
    await expect(pocket.getByText('已记录跟进')).toBeVisible();
    await button(pocket, '更多记录操作').click();
    // The lead is confirmed as valid first; the step that turns it into a customer follows from
    // there.
    await button(pocket, '确认有效线索').click();
    await button(pocket, '转客户').click();
    await button(pocket, '确认转客户').click();
    await button(pocket, '查看客户').click();
    // The customer bears the name of the company that the visitor typed, not the subject of the
    // request.
    await expect(title(pocket, company)).toBeVisible();
    // The note was written on the lead, so seeing it here shows that the history moved along with
    // the conversion.
    await expect(pocket.getByText('需要两台三坐标测量机')).toBeVisible();
    await homes.show({ customers: 1, leads: -1 });
  });

  await test.step('a follow-up becomes an opportunity', async () => {
    await page.goto('/#/sales/customers');
    await row(page, company).getByRole('button', { name: '跟进' }).click();
    await field(page, /跟进内容/).fill('客户希望两周内收到方案');
    await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
    await button(page, '建立跟进记录').click();
    await button(page, '转商机').click();
    const drawer = dialog(page, '新增商机');
    await drawer.getByRole('checkbox').check();
    await drawer.getByLabel('商机名称').fill(deal);
    await drawer.getByLabel('预计金额').fill('800000');
    // Typed through the helper, which presses Escape afterwards so that no open calendar covers
    // the button for saving.
    await typeTime(page, '预计成交日期', '2026-12-21');
    await drawer.getByRole('button', { exact: true, name: '保存' }).click();
    await expect(row(page, deal)).toContainText('初步接洽');
    await homes.show({ open: 1 });
  });

  await test.step('its stages ask for documents; a quotation becomes a contract', async () => {
    await tab(page, '商机').click();
    await act(page, deal, '推进阶段');
    // Looked up anew at each use, so the same locator serves the dialog when it is opened for the
    // next stage.
    const stage = dialog(page, '推进商机阶段');
    await stage.getByLabel('详细需求').fill('两台桥式测量机，含安装与培训');
    await stage.getByRole('button', { name: /^AI创建需求确认清单/ }).click();
    // Waits until the created document is selected as V1; confirming earlier would send the stage
    // without it.
    await expect(stage.getByRole('combobox', { name: /^需求确认单/ })).toHaveValue(/V1/);
    await stage.getByRole('checkbox').check();
    await stage.getByRole('button', { exact: true, name: '确认' }).click();
    await expect(row(page, deal)).toContainText('需求确认');

    await act(page, deal, '推进阶段');
    await stage.getByRole('button', { name: /^AI创建方案书/ }).click();
    await expect(stage.getByRole('combobox', { name: '方案附件' })).toHaveValue(/V1/);
    await stage.getByRole('button', { name: /^AI创建报价单/ }).click();
    await stage.getByRole('combobox', { name: '报价产品' }).click();
    // Any product will do, as nothing below depends on the amount quoted.
    await page.getByRole('option').first().click();
    await stage.getByRole('button', { name: /^生成并关联报价单/ }).click();
    // The quotation is made in two moves, the product first and the document after it, so its V1
    // is awaited separately from that of the proposal.
    await expect(stage.getByRole('combobox', { name: '报价单附件' })).toHaveValue(/V1/);
    await stage.getByRole('checkbox').check();
    await stage.getByRole('button', { exact: true, name: '确认' }).click();
    await expect(row(page, deal)).toContainText('方案报价');

    await row(page, deal).getByRole('button', { name: '查看' }).click();
    const drawer = dialog(page, '查看商机');
    await drawer.getByRole('button', { name: '采纳转合同草稿' }).click();
    await drawer.getByRole('button', { name: '查看商务合同草稿' }).click();
    // The draft is named after the opportunity, which the search below relies on.
    await expect(row(page, `${deal} 销售合同`)).toContainText('草稿');
  });
  const trade = gateway.part(tradeBook);
  // Read only now, since the contract did not exist before the last step, and outside the steps
  // because the following ones need its id and number.
  const contract = trade.of('contracts').find(({ fields }) => fields.name.startsWith(deal));
  const number = contract?.fields.number ?? '';

  await test.step('the manager decides on the phone, and looks at the contract first', async () => {
    const waiting = manager.getByRole('link', { name: /个审批等您处理/ });
    await manager.goto('/#/overview');
    // Taken before the submission, as the manager may have other requests waiting. With 3 of them,
    // 4 are expected after it and 3 again after the decision.
    const before = await countIn(waiting);
    const todos = await countIn(manager.getByText(/^，\d+ 项待办$/));
    await submit(page, number, '合同审批（版本3）');
    await homeOf(manager);
    await expect(waiting).toContainText(`${before + 1} 个审批等您处理`);
    await waiting.click();
    await expect(button(manager, `待我审批 ${before + 1}`)).toBeVisible();
    await button(manager, `办理：${deal} 销售合同`).last().click();
    // Done twice, since a first return might work and still leave the request closed or the way
    // back used up for the second.
    for (let visit = 0; visit < 2; visit += 1) {
      await button(manager, '查看合同').click();
      await expect(title(manager, `${deal} 销售合同`)).toBeVisible();
      await expect(manager.getByText('合同编号')).toBeVisible();
      await button(manager, '返回申请与审批').click();
      // Back at the open request and not just at the list: only there can the manager approve.
      await expect(button(manager, '通过')).toBeVisible();
    }
    await button(manager, '通过').click();
    await button(manager, '确认通过').click();
    // The manager passes one node and the request goes on to the next, so the contract is not yet
    // approved at this point.
    await expect(manager.getByText('当前节点已通过，申请继续等待下一节点')).toBeVisible();
    await homeOf(manager);
    await expect(waiting).toContainText(`${before} 个审批等您处理`);
    // The total of things to do falls back as well, so the request is not left behind in the
    // second count.
    await expect(manager.getByText(`，${todos} 项待办`)).toBeAttached();
    // Finishes the remaining nodes; the payment below can only choose among approved contracts.
    approve(gateway, contract?.id);
  });

  await test.step('a payment waits for its approval and then counts as received', async () => {
    const pending = figure(pocket, '回款待审批');
    const before = await countIn(pending);
    await tab(page, '产品与交易').click();
    await page.getByRole('tab', { name: '回款' }).click();
    await button(page, '新增').click();
    const drawer = dialog(page, '新增回款');
    await drawer.getByLabel('已通过的合同').last().fill(number);
    await page.getByRole('option', { name: number }).click();
    await drawer.getByLabel('收款方式').fill('银行转账');
    await drawer.getByLabel('回款金额').fill('200000');
    await drawer.getByRole('button', { exact: true, name: '保存' }).click();
    await submit(page, company, '回款与开票审批（版本1）');
    await homeOf(pocket);
    // countIn reads the page once and does not wait, so it is polled until the figure has caught
    // up.
    await expect.poll(() => countIn(pending)).toBe(before + 1);
    // The payment is found by its contract, because its id does not appear on the page. If none
    // was saved, approve() throws.
    approve(
      gateway,
      trade.of('payments').find(({ fields }) => fields.contractId === contract?.id)?.id,
    );
    await homeOf(pocket);
    await expect.poll(() => countIn(pending)).toBe(before);
    await pocket.goto(`/#/sales/commercial?tab=contracts&entityId=${contract?.id}`);
    // The 200000 typed above is shown on the contract only after its approval has been concluded.
    await expect(pocket.getByText('200,000.00')).toBeVisible();
  });

  await test.step('the opportunity is won with its contract', async () => {
    await pocket.goto('/#/sales/opportunities');
    await button(pocket, `查看：${deal}`).click();
    await button(pocket, '推进阶段').click();
    await pocket.getByRole('radio', { name: /^赢单/ }).click();
    // Winning asks for a contract, which is chosen by the number read from the gateway.
    await pocket.getByText(new RegExp(`^${number}`)).click();
    await field(pocket, '变更说明').fill('合同已签署并收到首期回款');
    await button(pocket, '确认推进').click();
    await expect(pocket.getByText(/^商机已结束/)).toBeVisible();
    // The opportunity counted as open since its creation now moves over to won, so the two figures
    // change together.
    await homes.show({ open: -1, won: 1 });
  });
});
