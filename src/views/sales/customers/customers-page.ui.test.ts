/*
 * Drives the customer page in a browser against a test gateway whose customer book can be read and
 * changed directly. Tests reach behind the page through that book, either to verify what was
 * stored or to play a colleague who acts in the meantime. The assistant's surfaces are called as
 * plain objects, so their results can be checked next to what the page shows.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { customerBook } from '@gateway/services/customers/customer-book';

import { agentTouchedSurfaces, pickAgentSurface } from '@/records/page-bridge';
import { openPage } from '@/testing/open-page';
import { act, button, row } from '@/testing/questions';

import CustomersPage from './CustomersPage.vue';

const path = '/sales/customers';

async function openCustomers() {
  const opened = await openPage(CustomersPage, { path });
  // Waits for a known row, so that a test does not begin before the list has loaded.
  await expect.element(row('杭州云杉精密仪器有限公司').first()).toBeVisible();
  const surface = (id: string) => {
    const found = pickAgentSurface(path, id);
    // The lookup may return a surface other than the requested one, so the id is compared before a
    // test relies on it.
    if (found?.surfaceId !== id) throw new Error(`${id} is not registered`);
    return found;
  };
  return { ...opened, surface };
}

test('the assistant searches, files a customer and edits one', async () => {
  const { gateway, surface } = await openCustomers();
  const list = surface('sales.customers');
  // The page number is not among the keys the filter takes over. The command answers before the
  // search is done, which is why the next check waits for the row to vanish.
  expect(await list.applyQueryFilter?.({ keyword: '岳麓', page: 3 })).toMatchObject({ ok: true });
  await expect.element(row('杭州云杉精密仪器有限公司').first()).not.toBeInTheDocument();
  // No customer is open for editing yet, so the draft must be refused.
  expect(await list.fillFormDraft?.({ name: '新名' })).toMatchObject({ ok: false });

  const create = surface('sales.customers.create');
  expect(await create.triggerToolbar?.('OPEN_CREATE_DRAWER')).toMatchObject({ ok: true });
  // Opening and saving are both refused while the drawer is busy, so the test waits for it to
  // settle.
  await expect.poll(() => create.isBusy?.()).toBe(false);
  expect(await create.selectEntityRef?.('owner', '陈思远')).toMatchObject({ status: 'SELECTED' });
  expect(await create.saveNewDraftRecord?.()).toMatchObject({
    error: '客户名称必填。；请填写建档依据，最多500字。',
    ok: false,
  });
  await create.fillFormDraft?.({ name: '岳麓新客户', reason: '电话咨询' });
  // Not awaited, because the promise stays pending until the question is answered below. Filling
  // through the bare surface set no touched mark, so the draft is treated as the user's.
  const reopened = create.triggerToolbar?.('OPEN_CREATE_DRAWER');
  const question = page.getByRole('dialog').filter({ hasText: '放弃尚未完成的客户建档？' });
  // Cancelling keeps the draft, and the save that follows depends on it still being there.
  await question.getByRole('button', { name: '取消' }).click();
  expect(await reopened).toMatchObject({ ok: false });
  const saved = await create.saveNewDraftRecord?.();
  expect(saved).toMatchObject({ ok: true, summary: '新建客户档案：岳麓新客户' });
  const stored = gateway.part(customerBook).customers.get(saved?.recordId ?? '');
  // The colleague selected above did not become the owner, since the form takes a selected owner
  // from administrators alone.
  expect(stored?.ownerUserId).toBe(staff.sales.id);

  await act('岳麓新客户', '编辑');
  await expect.poll(() => list.getState().formMode).toBe('edit');
  await list.fillFormDraft?.({ name: '岳麓老客户', status: 'INACTIVE' });
  // Sets the mark by hand, so that the next typing can be seen to remove it.
  agentTouchedSurfaces.add('sales.customers');
  await page.getByLabelText('客户名称').last().fill('岳麓大客户');
  expect(agentTouchedSurfaces.has('sales.customers')).toBe(false);
  expect(await list.submitConfirmedAction?.()).toMatchObject({ ok: true });
  // The name typed by the user wins over the assistant's, while the status set by the assistant is
  // kept. The record fetched before the edit shows both, so the book changes it in place.
  expect([stored?.name, stored?.status]).toEqual(['岳麓大客户', 'INACTIVE']);
});

test('an action that never arrived is sent again with its request id, a later one with a new one', async () => {
  const { gateway, sentTo } = await openCustomers();
  const name = '长沙岳麓生物科技有限公司';
  const { id = '' } = gateway
    .part(customerBook)
    .ofTenant(staff.sales.tenantId)
    .find((customer) => customer.name === name) ?? { id: '' };
  const actions = `/crm-api/v1/customer-records/${id}/actions`;
  const share = async () => {
    await act(name, '授权共享');
    await page.getByRole('dialog').getByRole('combobox').first().click();
    await page.getByTitle('陈思远').click();
    await button('确认').click();
  };
  // Drops the request before the gateway handles it, which leaves the page unable to tell whether
  // the action took effect.
  gateway.fail({ kind: 'drop-before', method: 'POST', path: actions });
  await share();
  await expect.element(page.getByText(/^结果未确认，关闭后刷新检查/)).toBeVisible();
  // The dialog must be closed and opened again before another attempt, hence the Escape below.
  await expect.element(button('确认')).toBeDisabled();
  await userEvent.keyboard('{Escape}');
  await share();
  await expect.element(page.getByText('客户操作已完成。').first()).toBeVisible();
  const sent = (await sentTo(actions)) as { requestId: string }[];
  // One distinct id over all sends shows that the second attempt repeats the first request.
  expect(new Set(sent.map(({ requestId }) => requestId)).size).toBe(1);
  // Once the action has succeeded, no remembered request may remain in session storage.
  expect(Object.keys(sessionStorage).filter((key) => key.includes('customer-action'))).toEqual([]);
});

test('a customer that went to somebody else leaves the list', async () => {
  const { gateway } = await openCustomers();
  const book = gateway.part(customerBook);
  // A customer number is required because the row is found by it later.
  const stored = [...book.customers.values()].find(
    ({ customerNumber, ownerUserId }) => customerNumber && ownerUserId === staff.sales.id,
  );
  if (!stored?.customerNumber) throw new Error('No customer to hand over');
  const change = { ownerUserId: staff.colleague.id, reason: '片区调整', requestId: '' };
  // Changes the book directly, so the list on screen still shows the customer when it is opened.
  book.transfer(stored, staff.tenantAdmin, change);
  await row(stored.customerNumber).getByRole('button', { name: '查看' }).click();
  await expect.element(page.getByText(/记录不存在或您没有权限/).first()).toBeVisible();
  await expect.element(row(stored.customerNumber)).not.toBeInTheDocument();
});

test('whoever is typing into a customer that goes to somebody else is told so', async () => {
  const { gateway } = await openCustomers();
  const book = gateway.part(customerBook);
  const name = '长沙岳麓生物科技有限公司';
  const stored = [...book.customers.values()].find((customer) => customer.name === name);
  if (!stored) throw new Error('No customer to hand over');
  await act(name, '编辑');
  const typed = page.getByLabelText('客户名称').last();
  await typed.fill('岳麓大客户');
  const change = { ownerUserId: staff.colleague.id, reason: '片区调整', requestId: '' };
  // Happens while the edit drawer is open with unsaved text, so the loss of access comes to light
  // on saving.
  book.transfer(stored, staff.tenantAdmin, change);
  await button('保存').click();
  await expect.element(page.getByText(/^这条记录现在已不能修改/)).toBeVisible();
  // The refused save must not throw away what was typed.
  await expect.element(typed).toHaveValue('岳麓大客户');
});

test('what a colleague did meanwhile is known with the next try', async () => {
  const { gateway } = await openPage(CustomersPage, { path, user: staff.tenantAdmin });
  const name = '长沙岳麓生物科技有限公司';
  const { customers } = gateway.part(customerBook);
  await act(name, '移交');
  await page.getByRole('dialog').getByRole('combobox').first().click();
  await page.getByTitle('陈思远').click();
  await page.getByLabelText('变更原因').fill('区域调整');
  const stored = [...customers.values()].find((customer) => customer.name === name);
  // Replaces owner and timestamp behind the open dialog, so the version it read earlier no longer
  // matches.
  Object.assign(stored ?? {}, {
    ownerUserId: staff.colleague.id,
    updatedAt: '2099-01-01T00:00:00Z',
  });
  await button('确认').click();
  await expect.element(page.getByText(/^资料已被他人修改。已载入最新资料/).first()).toBeVisible();
  // The first confirmation loaded the new version; the second is judged against it and fails for
  // another reason, as the chosen member already owns the customer.
  await button('确认').click();
  await expect.element(page.getByText(/该成员已是客户的负责人/).first()).toBeVisible();
});
