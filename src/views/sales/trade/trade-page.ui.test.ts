/*
 * Drives the commercial page and the visits page in a browser against a gateway whose trade book
 * the tests read and change directly. openTrade mounts one tab of the commercial page, waits until
 * it has settled, and hands back the assistant's surface and the book. A test then picks a record
 * by owner and status, acts through the surface or the visible controls, and checks the page, the
 * book or both. The records it picks are the book's own objects, so a field set on one acts as a
 * change made behind the page's back.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { grant } from '@gateway/core/pages';
import { staff } from '@gateway/core/people';
import { paymentPlanBook } from '@gateway/services/trade/payment-plan-book';
import { tradeBook } from '@gateway/services/trade/trade-book';

import { pickAgentSurface } from '@/records/page-bridge';
import { openPage } from '@/testing/open-page';
import { act, button, dialog, row } from '@/testing/questions';

import CommercialPage from './CommercialPage.vue';
import VisitsPage from './VisitsPage.vue';

const path = '/sales/commercial';
/**
 * A locator looks for its element only when it is used, so it can be shared here before a page is
 * open.
 */
const question = dialog().filter({ hasText: '放弃尚未保存的修改？' });

async function openTrade(tab: string) {
  const opened = await openPage(CommercialPage, { path, query: { tab } });
  const trade = opened.gateway.part(tradeBook);
  // The total appears once the list has answered. Together with the idle surface below, it keeps a
  // test from acting during the first load.
  await expect.element(page.getByText(/^共 \d+ 条$/)).toBeVisible();
  const surface = pickAgentSurface(path, `sales.${tab}`);
  if (!surface) throw new Error('The page lets no assistant in');
  // A surface without isBusy would yield undefined, which is not false, so the poll would fail
  // instead of passing silently.
  await expect.poll(() => surface.isBusy?.()).toBe(false);
  return { ...opened, surface, trade };
}

test('a plan of the assistant fills in contract and instalment of a payment', async () => {
  const { gateway, surface, trade } = await openTrade('payments');
  // The second approved contract and, below, its second instalment: a form that merely fell back
  // on the first entry would not pass.
  const contract = trade
    .of('contracts')
    .filter(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'APPROVED')
    .at(1);
  const [, second] = gateway.part(paymentPlanBook).of(contract?.id ?? '');
  if (!contract || !second) throw new Error('No instalment to pay');

  // No drawer is open yet and a contract is not a condition of the list, so there is nothing to
  // write the choice to.
  expect(surface.selectEntityRef?.('contractId', contract.fields.number)).toMatchObject({
    status: 'NOT_FOUND',
  });
  expect(await surface.triggerToolbar?.('OPEN_CREATE_DRAWER')).toMatchObject({ ok: true });
  await expect.poll(() => surface.isBusy?.()).toBe(false);
  // The order of these keys does not matter, since fillFormDraft writes in the order of the form,
  // contract before instalment.
  const fields = {
    amount: 1000,
    contractId: contract.id,
    number: 'HK-TEST',
    paymentMethod: '银行转账',
    paymentPlanId: second.id,
  };
  const filled = await surface.fillFormDraft?.(fields);
  expect(filled).toMatchObject({ ok: true });
  expect(filled?.highlightedKeys).toHaveLength(5);

  // The request is lost before the book stores anything: both saves answer with ok false, and no
  // payment HK-TEST exists afterwards.
  gateway.fail({ kind: 'drop-before', method: 'POST', path: /payments$/ });
  expect(await surface.saveNewDraftRecord?.()).toMatchObject({ ok: false });
  expect(await surface.saveNewDraftRecord?.()).toMatchObject({ ok: false });
  expect(trade.of('payments').filter(({ fields: { number } }) => number === 'HK-TEST')).toEqual([]);
  // Not awaited here, because the refresh settles only after the question about unsaved input is
  // answered by the click below.
  const refreshing = surface.triggerToolbar?.('REFRESH');
  await question.getByRole('button', { name: '确认' }).click();
  expect(await refreshing).toMatchObject({ ok: true });
  await expect.poll(() => surface.isBusy?.()).toBe(false);

  await surface.triggerToolbar?.('OPEN_CREATE_DRAWER');
  await expect.poll(() => surface.isBusy?.()).toBe(false);
  // The confirmed refresh has reset the first draft, so the same values are filled in again before
  // the save that succeeds.
  await surface.fillFormDraft?.(fields);
  const saved = await surface.saveNewDraftRecord?.();
  expect(saved).toMatchObject({ entityType: 'payments', ok: true, summary: '已新建回款草稿' });
  expect(trade.find('payments', saved?.recordId)?.fields).toMatchObject({
    contractId: contract.id,
    paymentPlanId: second.id,
  });
});

test('an edit whose answer got lost is looked up in place, and shows in the list', async () => {
  const { gateway, trade } = await openTrade('contracts');
  const draft = trade
    .of('contracts')
    .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'DRAFT');
  if (!draft) throw new Error('No draft to edit');
  await row(draft.fields.name).getByRole('button', { name: '编辑' }).click();
  await page.getByLabelText('合同名称').fill('改名后的合同');
  // Here the change does get stored and only its answer is missing. The draft's id in the pattern
  // limits the failure to this contract.
  gateway.fail({ kind: 'lose-answer', method: 'PUT', path: new RegExp(draft.id) });
  await button('保存').click();
  // While the outcome is unknown the edit cannot be sent again; the check below settles it and
  // enables the button.
  await expect.element(button('保存')).toBeDisabled();
  await button('刷新核对').click();
  await expect.element(page.getByText('已核对：修改已保存。').first()).toBeVisible();
  await expect.element(row('改名后的合同').first()).toBeInTheDocument();
  await expect.element(button('保存')).toBeEnabled();
});

test("a save outlives a colleague's change, and keeps the drawer open while custom data is unsaved", async () => {
  const { trade } = await openTrade('contracts');
  const draft = trade
    .of('contracts')
    .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'DRAFT');
  if (!draft) throw new Error('No draft to edit');
  await row(draft.fields.name).getByRole('button', { name: '编辑' }).click();
  await page.getByLabelText('合同名称').fill('改名后的合同');
  await page.getByLabelText('纸质合同存放处').fill('三楼档案室');
  // Changed after the drawer has read the contract, so the first save brings the newest data into
  // the form instead of storing.
  draft.fields.remark = '同事补充的说明';
  trade.touch(draft);
  await button('保存').click();
  await expect.element(page.getByText(/已载入最新资料，您填写的内容仍在/)).toBeVisible();
  // The remark was not typed in the form and takes the colleague's text, while the typed name
  // stays for the second save.
  await expect.element(page.getByLabelText('备注')).toHaveValue('同事补充的说明');
  await button('保存').click();
  await expect.poll(() => draft.fields.name).toBe('改名后的合同');
  await expect.element(page.getByText('资料已保存。').first()).toBeVisible();
  await expect.element(page.getByLabelText('纸质合同存放处')).toHaveValue('三楼档案室');
  // The contract itself is saved by now, so the question can only come from the custom field.
  // Cancelling it keeps the drawer open.
  await userEvent.keyboard('{Escape}');
  await question.getByRole('button', { name: '取消' }).click();
});

test('a payment still names its contract when that went to the next owner, without an error', async () => {
  const { surface, trade } = await openTrade('payments');
  const seen = trade.seenBy(staff.sales, 'contracts').map(({ id }) => id);
  // The administrator's view supplies a payment whose contract the salesperson cannot see.
  const payment = trade
    .seenBy(staff.tenantAdmin, 'payments')
    .find(({ fields }) => !seen.includes(fields.contractId));
  const contract = trade.find('contracts', payment?.fields.contractId);
  if (!contract || !payment) throw new Error('No payment for a contract of others');
  // Only the payment changes hands. Its contract stays out of the salesperson's sight, and the
  // refresh makes the list show the payment.
  payment.ownerUserId = staff.sales.id;
  await surface.triggerToolbar?.('REFRESH');
  await row(payment.fields.number).getByRole('button', { name: '查看' }).click();
  await expect.element(dialog().getByText(contract.fields.number)).toBeVisible();
  // An alert could still follow a pending request, so its absence counts only once the surface is
  // idle.
  await expect.poll(() => surface.isBusy?.()).toBe(false);
  await expect.element(dialog().getByRole('alert')).not.toBeInTheDocument();
});

test('where contracts cannot be opened, a visit still tells which one it is about', async () => {
  // The same salesperson, but granted the visits page alone.
  const user = { ...staff.sales, pages: grant(['/sales/visits']) };
  const { gateway } = await openPage(VisitsPage, { path: '/sales/visits', user });
  const trade = gateway.part(tradeBook);
  const [visit] = trade.seenBy(user, 'visits');
  const contract = trade.find('contracts', visit?.fields.contractId);
  if (!contract || !visit) throw new Error('No visit with a contract');
  await row(visit.fields.number).getByRole('button', { name: '查看' }).click();
  await expect.element(dialog().getByText(contract.fields.number)).toBeVisible();
});

test('whoever only reads a contract is not offered to upload its scan', async () => {
  const { gateway } = await openPage(CommercialPage, {
    path: '/sales/commercial',
    query: { tab: 'contracts' },
    user: staff.manager,
  });
  const trade = gateway.part(tradeBook);
  // A contract that the manager can see without answering for it.
  const [contract] = trade
    .seenBy(staff.manager, 'contracts')
    .filter((known) => known.status === 'APPROVED' && !trade.answersFor(known, staff.manager));
  await act(contract?.fields.number ?? '', '扫描件核验');
  // Waits for the dialog to show its contract; before that, the missing upload button would prove
  // nothing.
  await expect.element(page.getByText(`合同编号：${contract?.fields.number}`)).toBeVisible();
  await expect.element(button('上传盖章扫描件核验')).not.toBeInTheDocument();
});

test('an empty form left open over night proposes today, one that was begun keeps its day', async () => {
  // Timeouts stay real, so code that waits on them goes on while the date and the intervals stand
  // still.
  const toFake = ['Date', 'clearInterval', 'setInterval'] as const;
  vi.useFakeTimers({ now: new Date('2026-12-31T17:30:00+08:00'), toFake: [...toFake] });
  onTestFinished(() => void vi.useRealTimers());
  // Opened after the clock is faked, so that the intervals the page sets run on the fake clock.
  await openTrade('payments');
  await button('新增').click();
  const day = dialog().getByLabelText('回款日期');
  await expect.element(day).toHaveValue('2026-12-31');
  // From 17:30 on 31 December, 16 hours lead to 09:30 on 1 January, and the untouched form moves
  // its day along.
  vi.advanceTimersByTime(16 * 60 * 60 * 1000);
  await expect.element(day).toHaveValue('2027-01-01');
  await dialog().getByLabelText('备注').fill('年底到账');
  // Another 24 hours reach 2 January, but the remark has begun the form, so it keeps 1 January.
  vi.advanceTimersByTime(24 * 60 * 60 * 1000);
  await expect.element(day).toHaveValue('2027-01-01');
});

test('a new contract says before it is filled in that there is no product for it', async () => {
  const { gateway } = await openTrade('contracts');
  // Done before the form opens, because the offer is looked up as soon as a new contract has a day
  // and a currency.
  for (const product of gateway.part(tradeBook).of('products')) product.status = 'INACTIVE';
  await button('新增').click();
  await expect.element(dialog('新增合同').getByText(/^没有符合合同签订日期和币种/)).toBeVisible();
});
