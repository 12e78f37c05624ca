/*
 * Plays a salesperson's work with contracts, payments, visits and invoices in a browser page,
 * against a gateway whose books the tests read and change directly. A test signs in, opens a hash
 * address, works the page through its visible labels, and often compares the result with what the
 * gateway holds. A fault must be set before the click whose request it is to hit. Records from the
 * books are live: editing one and calling touch stands for a colleague, and later reads of the
 * same object see what the page saved.
 */
import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { approvalBook } from '../gateway/services/approvals/approval-book';
import { eventBook } from '../gateway/services/calendar/event-book';
import { contactBook } from '../gateway/services/customers/contact-book';
import { paymentPlanBook } from '../gateway/services/trade/payment-plan-book';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { expect, phone, staff, test } from './fixtures';
import { button, dialog, field } from './questions';

test.use(phone);

const book = (gateway: GatewayInstance) => gateway.part(tradeBook);

/** One of the salesperson's own that can still be changed. */
function ownDraft<T extends { ownerUserId: string; status: string }>(records: T[]): T {
  const found = records.find(
    ({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'DRAFT',
  );
  if (!found) throw new Error('No draft to work on');
  return found;
}

/**
 * The button's name includes the placeholder, so this works only while no customer is chosen;
 * whichever customer stands first is taken.
 */
async function chooseCustomer(page: Page) {
  await button(page, '客户：请选择客户').click();
  await dialog(page, '选择客户').getByRole('radio').first().click();
}

test('a new contract gets its products and goes into approval once, though the start was lost', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/commercial');
  await button(page, '新增合同').click();
  await expect(field(page, '合同编号')).toHaveValue(/^HT-/);
  await button(page, '保存').click();
  await expect(page.getByText('合同应包含1至100项产品明细。').first()).toBeVisible();
  await expect(page.getByText('请选择客户。').first()).toBeVisible();
  await chooseCustomer(page);
  await field(page, '合同名称').fill('年度备件供货合同');
  await button(page, '+ 添加产品明细').click();
  await page.getByRole('radio', { name: /陶瓷标准球/ }).click();
  await field(page, '数量').fill('3');
  await button(page, '保存').click();
  await expect(page.getByText('已新增合同')).toBeVisible();

  await button(page, '提交审批').click();
  await page.getByRole('radio', { name: /^合同审批/ }).click();
  // The request is lost before the gateway acts on it. The page cannot know that and says the
  // contract may be in approval; only the check finds that no approval is linked, and then the
  // start can be sent again.
  gateway.fail({ kind: 'drop-before', method: 'POST', path: /approvals\/sales/ });
  await button(page, '确认发起审批').click();
  await expect(page.getByText('合同可能已进入审批中，核对后可继续关联流程。')).toBeVisible();
  await button(page, '刷新核对').click();
  await expect(page.getByText('已核对：尚未关联审批流程。')).toBeVisible();
  await button(page, '确认发起审批').click();
  await expect(button(page, '查看审批')).toBeVisible();
  const contract = book(gateway)
    .of('contracts')
    .find(({ fields }) => fields.name === '年度备件供货合同');
  // The latest status comes first. A second start that went through would show as a further entry,
  // so exactly two entries stand for one start.
  expect(contract?.history.map(({ toStatus }) => toStatus)).toEqual(['PENDING_APPROVAL', 'DRAFT']);
  const approvals = gateway.part(approvalBook);
  const approval = approvals.find(contract?.id ?? '');
  expect(approval?.status).toBe('PENDING');
  await button(page, '查看审批').click();
  await expect(page).toHaveURL(/office\/approvals/);

  await expect(button(page, '查看合同')).toBeVisible();
  await page.goBack();
  await expect(button(page, '查看审批')).toBeVisible();
  // One call may not settle the approval, so APPROVED is given until the live record leaves
  // PENDING. The page is refreshed next to read the outcome.
  while (approval?.status === 'PENDING') approvals.conclude(approval, 'APPROVED', null);
  await button(page, '刷新审批').click();
  await expect(button(page, '查看审批')).toBeHidden();
  await expect(button(page, '回款计划与记录').last()).toBeVisible();
});

test('a contract that a colleague renamed is saved with what was typed', async ({
  gateway,
  page,
  signIn,
}) => {
  const contract = ownDraft(book(gateway).of('contracts'));
  await signIn('sales');
  await page.goto(`/#/sales/commercial?tab=contracts&entityId=${contract.id}`);
  const edit = async () => {
    await button(page, '更多记录操作').click();
    await button(page, '编辑').click();
    await field(page, '备注').fill('分两批交货');
    await field(page, '让利(%)').first().fill('3');
  };
  await edit();
  // The colleague changes the name and a line's quantity while the form holds a new remark and a
  // discount for that same line, so the two edits meet inside one line but in different fields.
  contract.fields.name = '改过名的合同';
  Object.assign(contract.fields.lines[0] ?? {}, { quantity: '7' });
  book(gateway).touch(contract);
  // The form was opened before the colleague's change, so this save is refused and only refreshes
  // the form. The second save is the one that stores.
  await button(page, '保存').click();
  await expect(
    page.getByText('资料已被他人修改，已为您刷新，请核对后再保存。', { exact: true }),
  ).toBeVisible();
  await expect(field(page, '合同名称')).toHaveValue('改过名的合同');
  await button(page, '保存').click();
  await expect(page.getByText('已保存合同')).toBeVisible();
  expect(contract.fields).toMatchObject({ name: '改过名的合同', remark: '分两批交货' });
  // The first line keeps both edits: the colleague's quantity 7 and the typed discount 3.
  expect(contract.fields.lines[0]).toMatchObject({ discountRate: '3', quantity: '7' });
});

test('a changed amount that never arrived is told apart from a colleague’s change', async ({
  gateway,
  page,
  signIn,
}) => {
  const payment = ownDraft(book(gateway).of('payments'));
  await signIn('sales');
  await page.goto(`/#/sales/commercial?tab=payments&entityId=${payment.id}`);
  await button(page, '更多记录操作').click();
  await button(page, '编辑').click();
  await field(page, /回款金额/).fill('12.5');
  gateway.fail({ kind: 'drop-before', method: 'PUT', path: new RegExp(payment.id) });
  await button(page, '保存').click();
  await expect(button(page, '刷新核对')).toBeVisible();
  // The stored record changes between the lost save and the check. A record that differs from
  // before is therefore no sign that the typed 12.5 was stored.
  payment.fields.remark = '客户已电话确认';
  book(gateway).touch(payment);
  await button(page, '刷新核对').click();
  await expect(page.getByText(/^已核对：修改没有保存。/)).toBeVisible();
  await expect(field(page, /回款金额/)).toHaveValue('12.5');
  await button(page, '重新提交').click();
  await button(page, '保存').click();
  await expect(page.getByText('已保存回款')).toBeVisible();
  // The typed 12.5 is stored with two decimals as 12.50, and the colleague's remark survives the
  // second save.
  expect(payment.fields).toMatchObject({ amount: '12.50', remark: '客户已电话确认' });
});

test('a visit is planned once behind a failing gateway, and completed', async ({
  gateway,
  page,
  signIn,
}) => {
  const before = book(gateway).of('visits').length;
  await signIn('sales');
  await page.goto('/#/overview');
  await page.goto('/#/sales/commercial?tab=visits');
  await button(page, '新增回访').click();
  await expect(field(page, '回访编号')).toHaveValue(/^HF-202612-\d{4}$/);
  await chooseCustomer(page);
  await button(page, '关联联系人：暂不关联联系人').click();
  await dialog(page, '选择关联联系人').getByRole('radio').last().click();
  await field(page, '回访目的').fill('了解新探头的使用情况');
  // Here the gateway does store the visit, and only its answer becomes a 502. The check must find
  // that visit, since a second one would make the count below before + 2.
  gateway.fail({
    kind: 'status-after',
    method: 'POST',
    path: /business-records\/visits$/,
    status: 502,
  });
  await button(page, '保存').click();
  await button(page, '刷新核对').click();
  await expect(page.getByText('已建立客户回访计划')).toBeVisible();
  expect(book(gateway).of('visits')).toHaveLength(before + 1);
  const visit = book(gateway).of('visits').at(-1);
  const contact = gateway.part(contactBook).contacts.get(visit?.fields.contactId ?? '');
  await expect(page.getByText(contact?.displayName ?? '')).toBeVisible();
  const id = visit?.id ?? '';
  const startAt = '2026-12-20T01:00:00.000Z';
  // The event is put into the calendar directly and tied to the visit by entityType and entityId,
  // so that the page can offer to cancel it once the visit is done.
  const event = gateway.part(eventBook).add(
    staff.sales,
    { endAt: '2026-12-20T02:00:00.000Z', startAt, title: '客户拜访' },
    {
      checkedAt: startAt,
      dueAt: startAt,
      entityId: id,
      entityType: 'CUSTOMER_VISIT',
      id,
      startAt,
      type: 'CUSTOMER_VISIT_DUE',
      version: '',
    },
  );

  await button(page, '完成回访').click();
  // A locator looks the dialog up at each use, so this one also finds the sheet after it has been
  // closed and opened again.
  const sheet = dialog(page, '完成回访');
  await sheet.getByRole('button', { name: '确认完成' }).click();
  await expect(sheet.getByText('请填写回访结果（1 至 4000 字）。')).toBeVisible();
  await sheet.getByLabel('回访结果').fill('探头稳定，下季度补两件');
  await page.goBack();
  await button(page, '继续编辑').click();
  // The completion takes place but its answer is lost, so the outcome stays open until the page
  // checks.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /actions\/COMPLETE$/ });
  await sheet.getByRole('button', { name: '确认完成' }).click();
  await expect(button(page, '刷新核对')).toBeVisible();
  // Closed with an open outcome, it stands there again as it was left.
  await page.goBack();
  await button(page, '完成回访').click();
  await expect(sheet.getByLabel('回访结果')).toHaveValue('探头稳定，下季度补两件');
  await button(page, '刷新核对').click();
  await expect(page.getByText('回访已完成，并生成客户跟进记录。')).toBeVisible();
  await expect(page.getByText('探头稳定，下季度补两件')).toBeVisible();
  // Done a day early, its event would go on reminding.
  await button(page, '取消日程').click();
  await expect(page.getByText('日程已取消。')).toBeVisible();
  expect(event.status).toBe('CANCELLED');
});

test('the reminder of an instalment opens its plans; what is voided there counts no longer', async ({
  gateway,
  page,
  signIn,
}) => {
  const trade = book(gateway);
  const ofContract = (id: string) =>
    trade.of('payments').filter(({ fields }) => fields.contractId === id);
  // The contract is found by its 25 payments, which is more than the 20 the page shows at first;
  // the text expected below depends on both numbers.
  const contract = trade.of('contracts').find(({ id }) => ofContract(id).length === 25);
  const [plan] = gateway.part(paymentPlanBook).of(contract?.id ?? '');
  await signIn('sales');
  await page.goto(`/#/sales/commercial?tab=contracts&paymentPlanId=${plan?.id}`);
  await expect(page.getByText(/共 25 笔 · 已显示 20 笔；/)).toBeVisible();
  const received = page.getByRole('definition').nth(1);
  // The total has to be read before an approved payment is voided. Afterwards the list still
  // counts 25 payments, since the voided one stays in it, but this figure must differ.
  const sum = await received.textContent();
  await button(page, /已通过$/)
    .first()
    .click();
  await button(page, '更多记录操作').click();
  await button(page, '作废').click();
  await dialog(page, '作废回款').getByLabel('作废原因').fill('重复登记');
  await button(page, '确认作废').click();
  await expect(page.getByText('已作废').first()).toBeVisible();
  await button(page, /^返回/).first().click();
  await expect(page.getByText(/共 25 笔/)).toBeVisible();
  await expect(received).not.toHaveText(sum ?? '');
});

test('a payment waits for its contract, unless there is only one', async ({
  gateway,
  page,
  signIn,
}) => {
  const payable = book(gateway)
    .of('contracts')
    .filter(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'APPROVED');
  // Counts only among this salesperson's approved contracts. A customer with two of them gives 2
  // and is passed over; one with a single approved contract and further drafts still gives 1.
  const count = (id: string) => payable.filter(({ fields }) => fields.customerId === id).length;
  const single = payable.find(({ fields }) => count(fields.customerId) === 1);
  await signIn('sales');
  await page.goto('/#/sales/commercial?tab=payments');
  await button(page, '新增回款').click();
  await field(page, /回款金额/).fill('100');
  await button(page, '保存').click();
  await expect(page.getByText('请选择已审批通过的合同。').first()).toBeVisible();
  // Only the hash changes, so the page is not reloaded and the typed amount is still there; that
  // is why it asks about dropping the edits.
  await page.goto(`/#/sales/commercial?tab=payments&customerId=${single?.fields.customerId}`);
  await button(page, '放弃修改').click();
  await expect(button(page, /^移除条件：所属客户/)).toBeVisible();
  await button(page, '新增回款').click();
  await expect(button(page, new RegExp(`^已通过的合同：${single?.fields.number}`))).toBeVisible();

  // The amount follows the instalment until the user types another one.
  const { instalmentOf, of } = gateway.part(paymentPlanBook);
  const plans = of(single?.id ?? '').map(instalmentOf);
  const amount = field(page, /回款金额/);
  // The button is matched by the start of its name, which holds whichever plan is chosen.
  // Instalments count from 1 while plans counts from 0, so 第 2 期 is plans[1].
  const choosePlan = async (nth: number) => {
    await button(page, /^关联回款计划/).click();
    await page.getByRole('radio', { name: new RegExp(`^第 ${nth} 期`) }).click();
  };
  for (const nth of [1, 2]) {
    await choosePlan(nth);
    await expect(amount).toHaveValue(plans[nth - 1]?.outstandingAmount ?? '');
  }
  await amount.fill('88');
  await choosePlan(1);
  await expect(amount).toHaveValue('88');
});

test('a link shows the payments of a customer; other kinds stay as they were', async ({
  gateway,
  page,
  signIn,
}) => {
  const { customerId } = ownDraft(book(gateway).of('payments')).fields;
  await signIn('sales');
  await page.goto('/#/sales/commercial');
  await expect(button(page, '合同')).toHaveAttribute('aria-pressed', 'true');
  await page.goto(`/#/sales/commercial?tab=payments&customerId=${customerId}`);
  // The lookahead rejects the general wording 指定客户, so this matches only once other words, such as
  // the customer's name, stand there.
  const condition = button(page, /^移除条件：所属客户 (?!指定客户)/);
  await expect(condition).toBeVisible();
  await expect(page).toHaveURL(/commercial\?tab=payments$/);
  await button(page, '合同').click();
  await expect(condition).toBeHidden();
  await expect(page).toHaveURL(/commercial\?tab=contracts$/);
  await expect(button(page, '新增合同')).toBeVisible();
  // The condition was only out of sight with the contracts: back at the payments it is there again
  // to be clicked away.
  await button(page, '回款').click();
  await condition.click();
  await expect(condition).toBeHidden();
});

test('invoices are there to look at, one alone when a to-do leads to it', async ({
  gateway,
  page,
  signIn,
}) => {
  const invoice = book(gateway)
    .of('invoices')
    .find(({ ownerUserId }) => ownerUserId === staff.sales.id);
  await signIn('sales');
  await page.goto(`/#/sales/invoices?entityId=${invoice?.id}`);
  await expect(page.getByText(/^手机上仅供查看；/)).toBeVisible();
  await expect(page.getByRole('article')).toHaveCount(1);
  await button(page, '移除条件：指定记录').click();
  await expect(page.getByRole('article').nth(1)).toBeVisible();
  // Absence would pass at once on a page that is still loading, so it is checked after the
  // articles are there.
  await expect(button(page, /新增/)).toHaveCount(0);
  await expect(button(page, '复制电脑端链接')).toBeVisible();
});
