/*
 * Walks through the agent pages for sales reports, contract approvals and gated operations, with a
 * shorter look on a phone. Where an answer is lost, the page must hold on to the same request, let
 * the person check or repeat it, and end with one stored result. The failure is armed in the
 * gateway right before the click that sends the request. The approvals test changes things from a
 * second signed-in page instead.
 */
import { approvalBook } from '../gateway/services/approvals/approval-book';
import { salesReportBook } from '../gateway/services/sales-reports/report-book';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { expect, phone, staff, test } from './fixtures';
import { button, dialog, field, row, tab, typeTime } from './questions';

const reports = '/crm-agent/v1/agent-drafts/sales-reports';

test('a report whose answer was lost is made once, explained, confirmed and handed on', async ({
  gateway,
  page,
  signIn,
}) => {
  // A function, so that the store is read when it is called, after the report has been made.
  const own = () =>
    gateway
      .part(salesReportBook)
      .seenBy(staff.sales, 'SELF')
      .filter(({ startDate }) => startDate === '2026-12-14');
  await signIn('sales');
  await page.goto('/#/agent/reports');
  await button(page, '生成报告草稿').click();
  const asking = dialog(page, '生成报告草稿');
  await asking.getByRole('combobox', { name: '报告类型' }).click();
  await page.getByRole('option', { name: '销售周报' }).click();
  await typeTime(page, '统计日期', '2026-12-21');
  await expect(asking).toContainText('请选择今天或更早的统计日期。');
  // Friday the 18th falls in the week from Monday the 14th up to Monday the 21st, which is itself
  // not counted. The 21st was turned down as later than today.
  await typeTime(page, '统计日期', '2026-12-18');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: reports });
  await asking.getByRole('button', { name: '生成' }).click();
  await expect(asking).toContainText('生成结果未确认。请先核对原操作');
  // While the outcome is unknown the choices are locked, so the check can only concern the report
  // already asked for.
  await expect(asking.getByRole('combobox', { name: '报告类型' })).toBeDisabled();
  await asking.getByRole('button', { name: '核对上次生成' }).click();
  const report = dialog(page, '报告详情');
  await expect(report).toContainText('统计期间：2026-12-14 至 2026-12-21（不含结束日）');
  await expect(row(page, '2026-12-14 至 2026-12-21')).toHaveCount(1);
  expect(own()).toHaveLength(1);

  await field(page, '人工说明').fill('两份合同延后到下周签署。');
  await report.getByRole('button', { name: '核对并确认报告' }).click();
  const freezing = dialog(page, '人工说明尚未保存，仍要确认报告？');
  await freezing.getByRole('button', { name: '返回保存' }).click();
  await field(page, '修改理由').fill('补充原因');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /\/commentary$/ });
  await report.getByRole('button', { name: '保存人工说明' }).click();
  await expect(report).toContainText('人工说明保存未确认，请核对原请求。');
  await expect(report.getByRole('button', { name: '核对并确认报告' })).toBeDisabled();

  // It still waits in the tab when the page is loaded anew, whichever report is open.
  await page.reload();
  // The last weekly report is not the one the note belongs to. Checking from here must settle the
  // waiting note without putting it into this report, whose own text is expected to remain.
  await row(page, '销售周报').last().getByRole('button', { name: '查看报告' }).click();
  await report.getByRole('button', { name: '核对上次说明' }).click();
  await expect(report.getByRole('button', { name: '核对上次说明' })).toBeHidden();
  await expect(report).toContainText('两家老客户的续签集中在本周完成');
  await report.getByRole('button', { name: '关闭' }).click();

  await row(page, '2026-12-14 至 2026-12-21').getByRole('button', { name: '查看报告' }).click();
  await expect(field(page, '人工说明')).toHaveValue('两份合同延后到下周签署。');
  await report.getByRole('button', { name: '核对并确认报告' }).click();
  await dialog(page, '确认报告').getByRole('button', { name: '确认' }).click();
  await expect(page.getByText('报告已确认').first()).toBeVisible();
  await expect(report).toContainText('两份合同延后到下周签署。');
  await report.getByRole('button', { name: '载入员工日报/周报' }).click();
  await button(page, '载入已确认销售报告').click();
  await expect(field(page, '报告内容')).toHaveValue(/两份合同延后到下周签署。/);
});

test('what is decided elsewhere leaves the count, and the analysis stays open', async ({
  browser,
  gateway,
  page,
  signIn,
  time,
}) => {
  // Taken once, before anything is decided, so it is the number to start from: the page shows all
  // of them first and one fewer at the end.
  const contracts = gateway
    .part(approvalBook)
    .ofTenant('1001')
    .filter(({ businessType, status }) => businessType === 'CONTRACT' && status === 'PENDING');
  // This approval ends with a single passed node, as 申请已通过 below shows, so exactly one contract
  // leaves the count.
  const approval = contracts.find(({ definitionCode }) => definitionCode === 'DIRECTOR-REVIEW');
  await signIn('everything');
  await page.goto('/#/agent/approvals');
  await page.getByRole('combobox', { name: '数据范围' }).click();
  await page.getByRole('option', { name: '本租户范围' }).click();
  const waiting = page.getByRole('button', { name: '待审批合同' });
  await expect(waiting).toContainText(String(contracts.length));
  await waiting.click();
  await expect(page.getByRole('main').getByRole('button', { name: '查看记录与审批' })).toHaveCount(
    contracts.length,
  );

  await button(page, '开始分析').click();
  await time.pass(4000);
  await button(page, '查看依据').click();
  const basis = page.getByRole('region', { name: '分析依据' });
  await expect(basis).toContainText('已引用资料');

  const elsewhere = await browser.newPage();
  // The clock is set before the page is first opened, so that its scripts run from the start at
  // the gateway's time.
  await elsewhere.clock.install({ time: gateway.clock.now() });
  await signIn('everything', elsewhere);
  await elsewhere.goto(`${new URL(page.url()).origin}/#/office/approvals`);
  await elsewhere.getByRole('tab', { name: '待我审批' }).click();
  await row(elsewhere, approval?.title ?? '')
    .getByRole('button', { name: '查看并办理' })
    .click();
  await button(elsewhere, '通过当前节点').click();
  await dialog(elsewhere, '通过审批节点').getByRole('button', { name: '确认' }).click();
  await expect(elsewhere.getByText('申请已通过')).toBeVisible();
  await elsewhere.close();

  // Coming back to the window is what makes the page read again. The events are sent by hand
  // because the test itself does not move between windows.
  await page.evaluate(() => {
    for (const event of ['blur', 'focus']) window.dispatchEvent(new Event(event));
  });
  await expect(waiting).toContainText(String(contracts.length - 1));
  await expect(basis).toContainText('已引用资料');
});

test('an invoice is issued once, with the number that a person gives', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('tenantAdmin');
  await page.goto('/#/agent/operator-orchestration');
  const gate = page.getByRole('listitem').filter({ hasText: '核发增值税发票' }).first();
  await gate.getByRole('button', { expanded: false }).click();
  await gate.getByRole('button', { name: '批准并执行' }).click();
  await expect(gate).toContainText('核发增值税发票前，请填写税控系统开具的正式发票号码。');
  await field(page, '正式增值税发票号码').fill('26312000008888');
  await gate.getByRole('button', { name: '前往发票管理' }).click();
  await expect(page.getByText('共 1 条')).toBeVisible();
  // Whoever comes back finds what has changed meanwhile.
  const renewed = page.waitForResponse(/operator-orchestration\/workspace$/);
  await tab(page, '虚拟运营专员编排').click();
  await renewed;

  const question = dialog(page, '确认已人工核实上述业务事实并执行该门禁操作？');
  // Used twice with the same clicks: first for the decision whose answer is lost, then to send
  // that decision again.
  const approve = async () => {
    await gate.getByRole('button', { name: '批准并执行' }).click();
    await question.getByRole('button', { name: '确认' }).click();
  };
  // The queue cannot be read either: nobody knows, and only the same decision can be sent.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /\/decide$/ });
  gateway.fail({ kind: 'drop-before', path: /operator-orchestration\/workspace$/ });
  await approve();
  await expect(page.getByRole('alert')).toContainText('的审批结果未确认。');
  // The locked number means the second sending carries the same one, and the store ends with a
  // single issued invoice.
  await expect(field(page, '正式增值税发票号码')).toBeDisabled();
  await approve();
  await expect(page.getByText(/^门禁审批已通过并执行：核发增值税发票：KP-/)).toBeVisible();
  await expect(gate.getByRole('button', { name: '批准并执行' })).toBeHidden();
  const issued = gateway
    .part(tradeBook)
    .of('invoices')
    .filter(({ fields }) => fields.issuedInvoiceNumber === '26312000008888');
  expect(issued).toHaveLength(1);
  await button(page, '前往发票管理查看').click();
  // The row is found by the invoice's own number, not by the issued one typed above, which is then
  // looked for in the detail.
  await row(page, issued[0]?.fields.number ?? '')
    .getByRole('button', { name: '查看' })
    .click();
  await expect(dialog(page, '查看发票')).toContainText('26312000008888');
});

test.describe('on a phone', () => {
  // Set inside the block, so the tests above keep their own settings.
  test.use(phone);

  test('a contract opens, an invoice is for the computer; reports are read', async ({
    page,
    signIn,
  }) => {
    await signIn('everything');
    await page.goto('/#/agent/approvals');
    await page.getByRole('button', { name: '本租户范围' }).click();
    const invoices = page.getByRole('button', { name: /^待审批发票/ });
    await invoices.click();
    const card = page.getByRole('article').first();
    await expect(card).toContainText('在电脑上查看');
    await expect(page.getByRole('button', { name: /^查看审批：/ })).toHaveCount(0);
    // A second tap takes the invoice filter off again, and contracts, which can be opened on a
    // phone, come back.
    await invoices.click();
    await page
      .getByRole('button', { name: /^查看审批：合同 · / })
      .first()
      .click();
    await expect(page).toHaveURL(/\/sales\/commercial/);

    await page.goto('/#/agent/reports');
    await page.getByRole('button', { name: '本租户' }).click();
    await page.getByRole('button', { name: '查看报告：销售周报' }).first().click();
    await expect(page.getByText('生成、复核与采纳建议请在电脑上操作。')).toBeVisible();
  });
});
