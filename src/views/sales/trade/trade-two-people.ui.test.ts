/*
 * Plays two people at one record: the page holds what the first has typed while the test changes
 * the same record in the gateway's books as the second. The change falls between filling in and
 * the request that counts, so the page has to say what came first and still keep the typed values
 * in view. The last test turns this round: the book already holds the very instalment that the
 * form is about to send, and that has to be told as a success.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { paymentPlanBook } from '@gateway/services/trade/payment-plan-book';
import { tradeBook } from '@gateway/services/trade/trade-book';

import { openPage } from '@/testing/open-page';
import { act, button, field, row } from '@/testing/questions';

import CommercialPage from './CommercialPage.vue';
import InvoicesPage from './InvoicesPage.vue';
import TradeMobile from './mobile/TradeMobile.vue';
import VisitsPage from './VisitsPage.vue';

/**
 * The message may stand in more than one place; without first() the locator would fail on several
 * matches.
 */
const overtaken = page.getByText('他人已先完成此操作，您填写的内容没有保存。').first();
const confirmed = () => page.getByRole('checkbox', { name: '已核对并确认本次操作' }).click();

// Both outcomes end in the same message, but one reaches it through a refusal and the other
// through a check after a lost request.
test.each(['is refused', 'got lost'])(
  'whoever issues an invoice second is told so when the request %s',
  async (outcome) => {
    const { gateway } = await openPage(InvoicesPage, { path: '/sales/invoices' });
    const trade = gateway.part(tradeBook);
    // Approved but not yet issued, and owned by the salesperson, so that issuing is still open to
    // the page.
    const invoice = trade
      .of('invoices')
      .find(
        ({ fields, ownerUserId, status }) =>
          ownerUserId === staff.sales.id &&
          status === 'APPROVED' &&
          fields.issueStatus === 'NOT_ISSUED',
      );
    if (!invoice) throw new Error('No invoice to issue');
    await act(invoice.fields.number, '登记开票');
    await field('实际票号').fill('26310000001');
    await confirmed();
    if (outcome === 'got lost') {
      // Armed only for the request that issues. The page cannot know its outcome and offers a
      // check instead.
      gateway.fail({ kind: 'drop-before', method: 'POST', path: /ISSUE$/ });
      await button('确认').click();
      await expect.element(button('刷新核对')).toBeVisible();
    }
    // The number differs from the typed 26310000001, so the stored issue cannot be mistaken for
    // the page's own. In the lost case this must come after the dropped request and before the
    // check.
    Object.assign(invoice.fields, { issuedInvoiceNumber: '26319999999', issueStatus: 'ISSUED' });
    trade.touch(invoice);
    await button(outcome === 'got lost' ? '刷新核对' : '确认').click();
    await expect.element(overtaken).toBeVisible();
    // The typed number is neither cleared nor replaced by the colleague's, so it can still be
    // compared or copied.
    await expect.element(field('实际票号')).toHaveValue('26310000001');
  },
);

test('whoever completes a visit second is told that their result is not stored', async () => {
  const { gateway } = await openPage(VisitsPage, { path: '/sales/visits' });
  const trade = gateway.part(tradeBook);
  const visit = trade
    .seenBy(staff.sales, 'visits')
    .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'PLANNED');
  if (!visit) throw new Error('No visit to complete');
  await act(visit.fields.number, '完成回访');
  await field('回访结果').fill('客户希望下周再谈');
  await confirmed();
  // A different result from the typed one, stored together with the new status before the page
  // confirms.
  visit.fields.result = '客户已确认续约';
  trade.setStatus(visit, 'COMPLETED', visit.fields.result);
  await button('确认').click();
  await expect.element(overtaken).toBeVisible();
  await expect.element(field('回访结果')).toHaveValue('客户希望下周再谈');
});

test('on the phone, too, a result stays in view when its visit is out of sight or was completed first', async () => {
  const opened = await openPage(TradeMobile, {
    path: '/sales/commercial',
    phone: true,
    query: { tab: 'visits' },
  });
  const trade = opened.gateway.part(tradeBook);
  const visit = trade
    .seenBy(staff.sales, 'visits')
    .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'PLANNED');
  if (!visit) throw new Error('No visit to complete');
  // The link narrows the phone's list to this visit, so the button below belongs to it.
  await opened.router.push({
    path: '/sales/commercial',
    query: { entityId: visit.id, tab: 'visits' },
  });
  await button('完成回访').click();
  await expect.element(button('未询问')).toHaveAttribute('aria-pressed', 'true');
  await field('回访结果').fill('客户希望下周再谈');
  // Out of sight with the customer that was shared
  const tenantId = visit.tenantId;
  // While the visit is without its tenant, the page is told that it does not exist or is not
  // permitted. The form stays usable, since the test confirms again later.
  visit.tenantId = '';
  await button('确认完成').click();
  await expect.element(page.getByText('记录不存在或您没有权限。').first()).toBeVisible();
  await expect.element(field('回访结果')).toHaveValue('客户希望下周再谈');
  // Put back before the visit is completed, so that the second attempt meets a finished visit and
  // not a missing one.
  visit.tenantId = tenantId;
  trade.setStatus(visit, 'COMPLETED', '客户已确认续约');
  await button('确认完成').click();
  await expect.element(overtaken).toBeVisible();
  await expect.element(field('回访结果')).toHaveValue('客户希望下周再谈');
  // Unlike after the first failure, there is nothing left to send once somebody else has completed
  // the visit.
  await expect.element(button('确认完成')).toBeDisabled();
});

test('a draft whose lines a colleague changed names them; one that was submitted says so', async () => {
  const { gateway } = await openPage(CommercialPage, {
    path: '/sales/commercial',
    query: { tab: 'contracts' },
  });
  const trade = gateway.part(tradeBook);
  const draft = trade
    .of('contracts')
    .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'DRAFT');
  // The line is the book's own object: changing it acts as the colleague, and reading it later
  // shows what is stored.
  const [line] = draft?.fields.lines ?? [];
  if (!draft || !line) throw new Error('No draft to edit');
  await row(draft.fields.name).getByRole('button', { name: '编辑' }).click();
  await field('成交单价').first().fill('900');
  // The form has typed only the price. It therefore takes over the quantity 7 but keeps its 900,
  // while the book still has 800.00 because the first save stored nothing.
  Object.assign(line, { quantity: '7', unitPrice: '800.00' });
  trade.touch(draft);
  await button('保存').click();
  await expect.element(page.getByText(/他人已改：“产品明细”。/)).toBeVisible();
  await expect.element(field('数量').first()).toHaveValue('7');
  expect(line.unitPrice).toBe('800.00');

  trade.setStatus(draft, 'PENDING_APPROVAL');
  // Saving twice shows that the refusal holds and that a second click does not slip through.
  for (let tries = 0; tries < 2; tries += 1) {
    await button('保存').click();
    await expect.element(page.getByText(/^这条记录现在已不能修改/)).toBeVisible();
  }
  await expect.element(field('成交单价').first()).toHaveValue('900');
});

test('new instalments that the browser sent twice by itself are planned once, and told as saved', async () => {
  const { gateway } = await openPage(CommercialPage, {
    path: '/sales/commercial',
    query: { tab: 'contracts' },
  });
  const plans = gateway.part(paymentPlanBook);
  const contract = gateway
    .part(tradeBook)
    .seenBy(staff.sales, 'contracts')
    .find(({ id, ownerUserId }) => ownerUserId === staff.sales.id && plans.of(id).length > 0);
  const [stopped, ...others] = plans.of(contract?.id ?? '');
  if (!contract || !stopped) throw new Error('No contract with instalments');
  // A voided instalment still counts among the contract's plans, which matters for the total at
  // the end.
  stopped.voided = true;
  await act(contract.fields.number, '回款计划');
  await field('计划金额').fill('12.5');
  await field('到期日期').fill('2027-01-15');
  // Written as the form sends it: 12.5 becomes 12.50, and untouched inputs get their defaults.
  const sent = { paymentMethod: null, plannedAmount: '12.50', reminderDays: 0, remark: null };
  plans.add(contract, [{ ...sent, dueDate: '2027-01-15' }]);
  await button('保存分期计划').click();
  await expect.element(page.getByText('回款计划已保存。').first()).toBeVisible();
  // The others, the voided one and one new instalment. With three at the start that makes four;
  // storing the new one twice would make five.
  expect(plans.of(contract.id)).toHaveLength(others.length + 2);
});
