/*
 * Drives the opportunities page in a browser against a gateway whose books can be read and changed
 * from here. Each test opens the page through openOpportunities, directly or by way of
 * openFollowUp, and then acts through the visible controls or the agent surface. A colleague, a
 * deleted file or a voided contract is played by writing to the books or calling the API behind
 * the page's back. gateway.fail with lose-answer stands for a write that is carried out while its
 * answer gets lost, so the page has to find out what became of it.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { customerBook } from '@gateway/services/customers/customer-book';
import { followUpBook } from '@gateway/services/follow-ups';
import { isOpen, opportunityBook } from '@gateway/services/opportunities/opportunity-book';
import { fileBook } from '@gateway/services/record-files/file-book';
import { tradeBook } from '@gateway/services/trade/trade-book';

import { convertFollowUpToOpportunityApi } from '@/api/sales/opportunity-records';
import { pickAgentSurface } from '@/records/page-bridge';
import { openPage } from '@/testing/open-page';
import { act, button, choose, dialog, field, row } from '@/testing/questions';

import OpportunitiesPage from './OpportunitiesPage.vue';

const path = '/sales/opportunities';
const drawer = dialog('新增商机');

async function openOpportunities(query = {}) {
  const opened = await openPage(OpportunitiesPage, { path, query });
  const book = opened.gateway.part(opportunityBook);
  await expect.element(button('新增')).toBeVisible();
  // A function and not a list, so that a test called after a save sees what the book holds by
  // then.
  const own = () =>
    [...book.opportunities.values()].filter(({ ownerUserId }) => ownerUserId === staff.sales.id);
  return { ...opened, book, own };
}

/** A follow-up of an own customer, in the words that begin a new opportunity. */
async function openFollowUp() {
  const opened = await openOpportunities();
  const customers = opened.gateway.part(customerBook);
  // The customer must be the user's own as well, because the page refuses to begin an opportunity
  // for a customer that list.isCreatable denies.
  const followUp = [...opened.gateway.part(followUpBook).records.values()].find(
    ({ deletedAt, ownerUserId, subjectId }) =>
      !deletedAt &&
      ownerUserId === staff.sales.id &&
      customers.customers.get(subjectId)?.ownerUserId === staff.sales.id,
  );
  if (!followUp) throw new Error('No follow-up to begin with');
  const { id: newFromFollowUp, subjectId: customerId } = followUp;
  // Kept for a second call: the page forgets newFromFollowUp once the drawer has begun, so the
  // same address is a real change of route again.
  const follow = () => opened.router.push({ path, query: { customerId, newFromFollowUp } });
  await follow();
  await expect.element(drawer).toBeVisible();
  return { ...opened, customerId, follow, followUpId: newFromFollowUp };
}

test('the assistant chooses among customers and makes an opportunity once', async () => {
  const { gateway, own } = await openOpportunities();
  const surface = pickAgentSurface(path, 'sales.opportunities');
  const fields = { currency: 'usd', expectedAmount: 48000, name: '出口检测线' };
  // Refused while no drawer is open, and again below while the customer is still undecided. Only
  // after SELECTED does the same draft go in.
  expect(await surface?.fillFormDraft?.(fields)).toMatchObject({ ok: false });
  expect(await surface?.triggerToolbar?.('OPEN_CREATE_DRAWER')).toMatchObject({ ok: true });
  const several = await surface?.selectEntityRef?.('customerId', '有限公司');
  expect(several).toMatchObject({ status: 'AMBIGUOUS' });
  expect(await surface?.fillFormDraft?.(fields)).toMatchObject({ ok: false });
  // The defaults keep an empty answer from throwing here; the expectation of SELECTED is then what
  // has to fail.
  const [{ id = '', label = '' } = {}] = several?.candidates ?? [];
  expect(await surface?.selectEntityRef?.('customerId', label, id)).toMatchObject({
    status: 'SELECTED',
  });
  expect(await surface?.fillFormDraft?.(fields)).toMatchObject({ ok: true });

  // The first save makes the record although it reports a failure. The second must not make
  // another one, which the list of exactly one element below proves.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: '/crm-api/v1/opportunities' });
  expect(await surface?.saveNewDraftRecord?.()).toMatchObject({ ok: false });
  expect(await surface?.saveNewDraftRecord?.()).toMatchObject({ ok: false });
  const made = own().filter(({ name }) => name === fields.name);
  // The draft said usd and 48000: the surface turns them into USD and the text 48000, and the book
  // keeps 48000.00.
  expect(made).toMatchObject([{ currency: 'USD', customerId: id, expectedAmountText: '48000.00' }]);
  await drawer.getByRole('button', { name: '刷新核对' }).click();
  await expect.element(drawer.getByText(/已有同名未结束商机“出口检测线”/)).toBeVisible();
});

test('a follow-up becomes one opportunity, also when a colleague is faster', async () => {
  const { customerId, follow, followUpId, own } = await openFollowUp();
  await expect.element(button('保存')).toBeDisabled();
  await page.getByRole('checkbox', { name: /已核对这条跟进/ }).click();
  const surface = pickAgentSurface(path, 'sales.opportunities');
  await surface?.fillFormDraft?.({ expectedAmount: 52000, expectedCloseDate: '2030-01-01' });
  await page.getByRole('textbox', { name: '商机名称' }).fill('二期扩产');
  // The colleague converts the same follow-up while the drawer is open, so the save below is
  // refused with a definite status and the page looks up which opportunity the follow-up has
  // become.
  const rival = await convertFollowUpToOpportunityApi(followUpId, {
    confirmed: true,
    currency: 'CNY',
    customerId,
    expectedAmount: '1',
    expectedCloseDate: '2030-01-01',
    name: '同事的商机',
    primaryContactId: null,
  });
  await button('保存').click();
  await expect.element(drawer.getByText('这条跟进已关联商机“同事的商机”。')).toBeVisible();
  // A refusal must leave what was typed in the drawer, and nothing of it in the book.
  await expect.element(field('预计金额')).toHaveValue('52000');
  expect(own().some(({ name }) => name === '二期扩产')).toBe(false);

  // Not awaited yet: the navigation waits for the answer to the question about unsaved changes, so
  // awaiting it here would never get to the button.
  const leaving = follow();
  const question = dialog().filter({ hasText: '放弃尚未保存的商机修改？' });
  await question.getByRole('button', { name: '确认' }).click();
  await leaving;
  await expect.element(row('同事的商机')).toBeVisible();
  // Two rows are the heading and the one opportunity that the follow-up is linked to.
  expect(page.getByRole('row').elements()).toHaveLength(2);
  expect(rival.name).toBe('同事的商机');
});

test('an edit outlasts the change of a colleague and leaves custom data in reach', async () => {
  const { book, gateway, own } = await openOpportunities();
  // It must be open and editable for this user, or the row has no edit to begin with.
  const stored = own().find((one) => isOpen(one) && book.recordOf(one, staff.sales).canEdit);
  if (!stored) throw new Error('No opportunity to edit');
  await row(stored.name).first().getByRole('button', { name: '编辑' }).click();
  await field('预计金额').fill('99000.5');
  const { currency, expectedCloseDate } = stored;
  const others = { currency, expectedCloseDate, name: '改过的名称', primaryContactId: null };
  // Written after the editor was opened, so the form still rests on the older values. The amount
  // was changed on both sides, 99000.5 against 7, and is reported as a conflict; the name was
  // changed by the colleague alone and is taken over.
  book.update(stored, { ...others, expectedAmount: '7' });
  await button('保存').click();
  await expect.element(dialog('编辑商机').getByText(/他人已改：预计金额“7”/)).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: '商机名称' })).toHaveValue('改过的名称');

  // The id is part of the address of the PUT, so the pattern hits the save of this record only.
  gateway.fail({ kind: 'lose-answer', method: 'PUT', path: new RegExp(stored.id) });
  await choose('采购决策进度', '立项与预算');
  await button('保存').first().click();
  await page.getByRole('button', { name: '刷新核对' }).click();
  await expect.element(page.getByText('已核对：修改已保存。').first()).toBeVisible();
  // The book changes this same object in place, so it shows the saved amount: 99000.5 typed,
  // 99000.50 kept.
  expect(stored.expectedAmountText).toBe('99000.50');
  await expect
    .element(page.getByRole('combobox', { name: '采购决策进度' }))
    .toHaveTextContent('立项与预算');
});

test('the history names the file that was deleted since, and the contract that was voided', async () => {
  const { book, gateway } = await openOpportunities();
  const [files, trade] = [gateway.part(fileBook), gateway.part(tradeBook)];
  // The contract leads to the opportunity, since the evidence below needs a contract that really
  // belongs to it.
  const contract = trade
    .of('contracts')
    .find(({ fields, ownerUserId }) => ownerUserId === staff.sales.id && fields.opportunityId);
  const stored = book.opportunities.get(contract?.fields.opportunityId ?? '');
  const changedAt = stored?.history[0]?.changedAt;
  if (!contract || !stored || !changedAt) throw new Error('No opportunity with a contract');
  const shelf = files.shelf('OPPORTUNITY', stored.id);
  const upload = { reason: '方案', sensitive: false };
  const file = await files.add(shelf, new File(['方案'], '方案.txt'), staff.sales, upload);
  // Both are retired in the books while the evidence goes on naming their ids. The history must
  // still find their names and mark them.
  file.state = 'DELETED';
  contract.status = 'VOIDED';
  stored.evidence = [{ approvedContractId: contract.id, changedAt, solutionFileId: file.id }];

  await act(stored.name, '阶段历史');
  const history = dialog('商机阶段历史');
  await expect.element(history.getByText('方案.txt（已删除）')).toBeVisible();
  const { name, number } = contract.fields;
  await expect.element(history.getByText(`${number} · ${name}（已作废）`)).toBeVisible();
});

test('without products, who may make none is told so, and the service decides', async () => {
  const { gateway, own } = await openOpportunities();
  // With every product inactive there is nothing to quote, which brings up the offer to make a
  // first one.
  for (const product of gateway.part(tradeBook).of('products')) product.status = 'INACTIVE';
  const stored = own().find(({ stage }) => stage === 'QUALIFICATION');
  if (!stored) throw new Error('No opportunity to quote for');
  await act(stored.name, '推进阶段');
  await button('AI创建报价单 (.xlsx)').click();
  await expect.element(page.getByText(/^暂无可报价的人民币产品/)).toBeVisible();
  // The page explains but does not bar the button; the refusal in the alert comes from the
  // service.
  await button('生成并关联报价单 (.xlsx)').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('您没有执行该操作的权限。');
});
