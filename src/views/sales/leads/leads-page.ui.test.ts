/*
 * Drives the lead page in a browser against a simulated gateway, both as the desktop page and as
 * the phone page. The desktop tests start from `openLeads`, the phone tests from
 * `openOfConversation`. From there they change the gateway's stored records behind the page's back
 * or make a request fail, and check what the user or the assistant is told.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import type { GatewayUser } from '@gateway/core/types';
import { conversationBook } from '@gateway/services/conversations/conversation-book';
import { conversationSample } from '@gateway/services/conversations/conversation-seed';
import { customerBook } from '@gateway/services/customers/customer-book';
import { leadBook } from '@gateway/services/leads/lead-book';

import type { LeadStatus } from '@/api/sales/leads';
import { useUserStore } from '@/framework/stores';
import { pickAgentSurface } from '@/records/page-bridge';
import { openPage } from '@/testing/open-page';
import { act, button, choose, dialog, row as rowOf, text } from '@/testing/questions';
import { comeBackAfter } from '@/testing/window-return';

import LeadsPage from './LeadsPage.vue';
import LeadsMobile from './mobile/LeadsMobile.vue';

const path = '/sales/leads';
const name = '台州黄岩模具产线改造咨询';
const row = rowOf(name).first();

/**
 * Waits for the row before returning, so that a test can act on it at once. `stored` is the
 * gateway's own record: what a test changes there is what a colleague would have changed, and the
 * page does not know it yet.
 */
async function openLeads(user: GatewayUser = staff.sales) {
  const opened = await openPage(LeadsPage, { path, user });
  const leads = opened.gateway.part(leadBook);
  const stored = leads.ofTenant(staff.sales.tenantId).find(({ lead }) => lead.name === name);
  if (!stored) throw new Error('The lead to work with is missing');
  await expect.element(row).toBeVisible();
  return { ...opened, leads, stored };
}

test('the assistant searches, files a lead and changes one', async () => {
  const { leads, stored } = await openLeads();
  const surface = pickAgentSurface(path, 'sales.leads');
  const fill = (fields: object) => surface?.fillFormDraft?.({ ...fields });
  expect(await surface?.triggerToolbar?.('DELETE')).toEqual({
    message: '不支持的线索工具栏动作：DELETE',
    ok: false,
  });
  await surface?.applyQueryFilter?.({ keyword: '岳麓', page: 3 });
  await expect.element(row).not.toBeInTheDocument();
  await surface?.triggerToolbar?.('RESET_FILTER');
  await expect.element(row).toBeVisible();

  await surface?.triggerToolbar?.('OPEN_CREATE_DRAWER');
  await expect.element(page.getByLabelText('线索名称')).toHaveFocus();
  // A name of 161 characters is refused and its field highlighted, and saving fails as well until
  // a valid name replaces it.
  const long = '名'.repeat(161);
  expect(await fill({ name: long })).toMatchObject({ highlightedKeys: ['name'], ok: false });
  expect(await surface?.saveNewDraftRecord?.()).toMatchObject({ ok: false });
  expect(await fill({ companyName: '岳麓生物', name: '培养箱采购' })).toMatchObject({ ok: true });
  const saved = await surface?.saveNewDraftRecord?.();
  expect(saved).toMatchObject({
    ok: true,
    summary: '新建线索草稿：培养箱采购',
    withdrawable: true,
  });
  expect(leads.leads.get(saved?.recordId ?? '')?.lead.ownerUserId).toBe(staff.sales.id);
  // After the save the drawer stays open but only for viewing, so the next two calls must be
  // refused until the lead is opened for editing.
  expect(surface?.getState()).toMatchObject({ drawerOpen: true, formMode: 'view' });
  expect(await fill({ name: '另一个' })).toMatchObject({ ok: false });
  expect(await surface?.submitConfirmedAction?.()).toMatchObject({
    error: '当前线索不处于可编辑状态',
  });

  // The key press goes to whatever has the focus, so the dialog must have it before Escape can
  // close it.
  await expect.element(dialog('线索详情')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await act(name, '编辑');
  await expect.poll(() => surface?.getState().formMode).toBe('edit');
  await fill({ sourceNote: '展会名片' });
  // A change to an existing lead cannot be withdrawn, unlike the new draft above.
  expect(await surface?.submitConfirmedAction?.()).toMatchObject({ ok: true, withdrawable: false });
  expect(stored.control.sourceNote).toBe('展会名片');
});

test('the assistant saves nothing again before somebody has looked', async () => {
  const { gateway, leads } = await openLeads();
  const surface = pickAgentSurface(path, 'sales.leads');
  await surface?.triggerToolbar?.('OPEN_CREATE_DRAWER');
  await surface?.fillFormDraft?.({ name: '培养箱采购' });
  // The gateway carries out the request and only the answer is lost, so the lead exists although
  // the save reports a failure. A second save would file it twice; it is refused, and exactly one
  // lead of that name remains.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /lead-records$/ });
  expect(await surface?.saveNewDraftRecord?.()).toMatchObject({ ok: false });
  expect(await surface?.saveNewDraftRecord?.()).toEqual({
    error: '当前账号或页面状态不允许保存新建线索',
    ok: false,
  });
  const named = [...leads.leads.values()].filter(({ lead }) => lead.name === '培养箱采购');
  expect(named).toHaveLength(1);
});

test('a transfer that never arrived is sent again with its request id', async () => {
  const { gateway, sentTo, stored } = await openLeads();
  const workflow = `/crm-api/v1/leads/${stored.lead.id}/workflow-action`;
  // Here the request is lost before the gateway acts on it, so the check later finds that nothing
  // was saved and the step may be sent again.
  gateway.fail({ kind: 'drop-before', method: 'POST', path: workflow });
  await act(name, '移交');
  const transfer = dialog('移交负责人');
  await transfer.getByRole('combobox').click();
  await page.getByTitle('何静怡').click();
  await expect.element(button('确认')).toBeDisabled();
  await page.getByLabelText('原因').fill('华东区域调整');
  await button('确认').click();
  await expect.element(transfer.getByText(/提交未获确认，请刷新核对/)).toBeVisible();
  // As long as the outcome is unknown the step cannot be confirmed again; the check has to come
  // first.
  await expect.element(button('确认')).toBeDisabled();
  await transfer.getByRole('button', { name: '刷新核对' }).click();
  await expect.element(transfer.getByText(/^已核对：没有保存。/)).toBeVisible();
  await button('确认').click();
  await expect.element(page.getByText(/^该线索已离开当前查询/).first()).toBeVisible();
  const sent = await sentTo(workflow);
  expect(sent).toHaveLength(2);
  // The repeat must equal the first request, with the same request id, so that both count as one
  // transfer.
  expect(sent[0]).toEqual(sent[1]);
});

test('the reason typed for a transfer does not open the form of the lead behind it', async () => {
  // An administrator still sees the lead after it has changed hands, so its details stay open. The
  // transfer button in them shows that they are in viewing mode and not in the form.
  await openLeads(staff.tenantAdmin);
  await act(name, '移交');
  await choose('目标成员', '何静怡');
  await page.getByLabelText('原因').fill('华东区域调整');
  await button('确认').click();
  await expect.element(text('线索负责人已更新。').first()).toBeVisible();
  await expect.element(dialog('线索详情').getByRole('button', { name: '移交' })).toBeVisible();
});

test('a share whose answer was lost is found, also when the first look fails', async () => {
  const { gateway, stored } = await openLeads();
  const shares = `/crm-api/v1/leads/${stored.lead.id}/shares`;
  await act(name, '授权');
  const share = dialog('线索授权');
  await share.getByRole('combobox').first().click();
  await page.getByTitle('何静怡').click();
  // The share is stored although its answer is lost, so a later look can find it.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: shares });
  await button('确认').click();
  const look = share.getByRole('button', { name: '刷新核对' });
  await expect.element(look).toBeVisible();
  // The first look fails too. The dialog must stay open with its button, because the second look
  // is what settles the matter.
  gateway.fail({ kind: 'status', method: 'GET', path: shares, status: 500 });
  await look.click();
  await expect.element(share.getByText('服务暂时不可用。')).toBeVisible();
  await look.click();
  await expect.element(share).not.toBeInTheDocument();
  await expect.element(page.getByText('已核对：操作已完成。').first()).toBeVisible();
  // The test chose a member but no access, so `READ` is what the dialog sends by itself.
  expect([...stored.shares.values()]).toEqual(['READ']);
});

test('a customer that a colleague changed is looked up again before a lead is merged into it', async () => {
  const { gateway, leads, stored } = await openLeads();
  const customers = gateway.part(customerBook);
  const customer = customers
    .ofTenant(staff.sales.tenantId)
    .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'ACTIVE');
  if (!customer) throw new Error('No customer to merge into');
  stored.lead.status = 'QUALIFIED';
  // With the same company name the customer turns up as a duplicate and can be picked to merge
  // into.
  stored.control.companyName = customer.name;
  leads.touch(stored);
  await button('刷新').click();
  await row.getByRole('button', { name: '转客户' }).click();
  const merge = () => choose('同名客户处理方式', `合并到：${customer.name}`);
  await merge();
  // No field changes here; touching the customer is enough to make the choice outdated. The
  // confirmation is then refused until the duplicates are checked and the customer is chosen
  // again.
  customers.touch(customer);
  await button('确认').click();
  await expect.element(text('目标客户已变化，请重新检查同名客户。')).toBeVisible();
  await button('检查同名客户').click();
  await merge();
  await button('确认').click();
  await expect.element(text(`线索已转为客户：${customer.name}。`).first()).toBeVisible();
  expect(stored.lead.convertedCustomerId).toBe(customer.id);
});

test('what ended meanwhile is not restored', async () => {
  const { leads, stored } = await openLeads();
  leads.remove(stored, staff.sales);
  const surface = pickAgentSurface(path, 'sales.leads');
  // The list leaves deleted leads out by default, so the filter is needed to reach the row.
  await surface?.applyQueryFilter?.({ lifecycle: 'DELETED' });
  await act(name, '恢复');
  await expect.element(dialog('确认管理操作')).toBeVisible();
  // The retention period ends while the dialog is already open, so the refusal can only come after
  // the confirmation.
  stored.control.retainUntil = stored.lead.createdAt;
  await button('确认').click();
  await expect.element(page.getByText('已超过保留期，不能恢复。').first()).toBeVisible();
});

test('what another user asked for is not told', async () => {
  const { pinia } = await openLeads();
  const user = useUserStore(pinia);
  const { userInfo } = user;
  const surface = pickAgentSurface(path, 'sales.leads');
  await surface?.triggerToolbar?.('OPEN_CREATE_DRAWER');
  await surface?.fillFormDraft?.({ name: '培养箱采购' });
  // The save is not awaited yet, so that the user can change while it is under way.
  const late = surface?.saveNewDraftRecord?.();
  // An empty user id stands for a change of user. The save still reports its success to the
  // caller, but the page shows neither the message nor the rows of the former user.
  user.userInfo = userInfo && { ...userInfo, userId: '' };
  expect(await late).toMatchObject({ ok: true });
  expect(page.getByText(/线索已建立/).elements()).toHaveLength(0);
  expect(page.getByRole('row').elements()).toHaveLength(0);
});

test('a lead that could not be read is read again on demand', async () => {
  const { gateway, stored } = await openLeads();
  // The pattern ends at the id, so the read of the lead itself fails but not longer paths such as
  // its shares. The name hides the page path of the same name within this test.
  const path = new RegExp(`/${stored.lead.id}$`);
  gateway.fail({ kind: 'status', method: 'GET', path, status: 500 });
  await row.getByRole('button', { name: '查看' }).click();
  const drawer = dialog('线索详情');
  // Waits until the failed read is over.
  await expect.element(drawer).toHaveAttribute('aria-busy', 'false');
  await drawer.getByRole('button', { name: '重试' }).click();
  await expect.element(drawer.getByText('联系人姓名')).toBeVisible();
  await expect.element(drawer.getByRole('button', { name: '重试' })).not.toBeInTheDocument();
});

test('a step that a colleague has overtaken says why, and its row follows', async () => {
  const { gateway, leads, stored } = await openLeads();
  const outdated = '线索已由他人处理或权限已变化，不能再执行此操作。';
  // Changes the status as a colleague would, unseen by the page. The test uses it for three cases:
  // the lead is overtaken while a dialog is open, before the conversion is opened, and by a
  // conversion that somebody else finished first.
  const settle = (status: LeadStatus) => {
    stored.lead.status = status;
    leads.touch(stored);
  };
  settle('NEW');
  await button('刷新').click();
  await act(name, '确认有效');
  settle('DISQUALIFIED');
  await button('确认').click();
  await expect.element(dialog('确认有效线索').getByText(outdated)).toBeVisible();
  await button('取消').click();
  await expect.element(dialog('确认有效线索')).not.toBeInTheDocument();
  await button('关闭').click();
  // Nobody has pressed refresh since the refusal, so the row must have been updated along with it.
  await expect.element(row).toHaveTextContent('已淘汰');

  settle('QUALIFIED');
  await button('刷新').click();
  await expect.element(row.getByRole('button', { name: '转客户' })).toBeVisible();
  settle('DISQUALIFIED');
  // The page still offers the conversion because it has not read the new status. The refusal
  // appears in the details of the lead.
  await row.getByRole('button', { name: '转客户' }).click();
  await expect.element(dialog('线索详情').getByText(outdated)).toBeVisible();

  settle('QUALIFIED');
  await button('关闭').click();
  await button('刷新').click();
  await row.getByRole('button', { name: '转客户' }).click();
  await expect.element(button('确认')).toBeEnabled();
  const [other] = gateway.part(customerBook).ofTenant(staff.sales.tenantId);
  // The lead is converted, but by somebody else, so the page must not report the user's own input
  // as saved.
  stored.lead.convertedCustomerId = other?.id;
  settle('CONVERTED');
  await button('确认').click();
  await expect.element(text('他人已先完成此操作，您填写的内容没有保存。').first()).toBeVisible();
});

test('a lead that has gone to a colleague closes with the step that was open on it', async () => {
  const { leads, stored } = await openLeads();
  await act(name, '移交');
  // The owner changes while the transfer dialog is already open, so it is the confirmation that
  // meets the refusal.
  stored.lead.ownerUserId = staff.manager.id;
  leads.touch(stored);
  await page.getByRole('combobox', { name: '目标成员' }).click();
  await page.getByTitle('何静怡').click();
  await page.getByLabelText('原因').fill('区域调整');
  await button('确认').click();
  await expect.element(dialog('移交负责人').getByText(/^这条记录现在已不能修改/)).toBeVisible();
  await button('取消').click();
  // Member and reason are still filled in, so leaving asks about unsaved input first. After that
  // no dialog may remain, and the row is gone because the lead belongs to the manager.
  await dialog(/未保存/)
    .getByRole('button', { name: '确认' })
    .click();
  await expect.element(row).not.toBeInTheDocument();
  await expect.element(dialog()).not.toBeInTheDocument();
});

test('whoever comes back to the window after a while sees what changed meanwhile', async () => {
  const { leads, stored } = await openLeads();
  comeBackAfter(10, () => {
    stored.lead.status = 'DISQUALIFIED';
    leads.touch(stored);
  });
  // Nothing is clicked here: the return to the window alone must make the page read the list
  // again.
  await expect.element(row).toHaveTextContent('已淘汰');
});

test('ticked leads stay ticked in a list that is read anew, and an export says when it takes all', async () => {
  await openLeads();
  const box = page.getByRole('checkbox', { name: `选择线索：${name}` }).first();
  await box.click();
  await button('刷新').click();
  await expect.element(box).toBeChecked();
  await button('导出').click();
  await expect.element(dialog().getByText(/^导出选中 1 条/)).toBeVisible();
  await button('取消').click();
  await expect.element(dialog()).not.toBeInTheDocument();
  // The second click takes the tick away, so the export changes from the one selected lead to all
  // that the query finds.
  await box.click();
  await button('导出').click();
  await expect
    .element(dialog().getByText(/^没有选中线索，将导出查询到的全部 \d+ 条。$/))
    .toBeVisible();
});

/**
 * Ties the first lead of the tenant to the first consultation of a sample conversation: the user
 * becomes its owner, its source becomes a channel event, and the consultation points to it. The
 * lead is opened through `entityId` only after that, so the page reads the tied records.
 */
async function openOfConversation(user: GatewayUser) {
  const { gateway, router } = await openPage(LeadsMobile, { path, phone: true, user });
  const [stored] = gateway.part(leadBook).ofTenant(user.tenantId);
  const talk = gateway.part(conversationBook).conversations.get(conversationSample(0));
  if (!stored || !talk?.consultations[0]) throw new Error('No consultation to work with');
  const { lead } = stored;
  Object.assign(lead, { ownerUserId: user.id, sourceType: 'CHANNEL_EVENT' });
  talk.consultations[0].leadId = lead.id;
  await router.push({ path, query: { entityId: lead.id } });
  await expect.element(text('澄海智能装备客户服务')).toBeVisible();
}

test('on a phone a lead shows what was written in its consultation', async () => {
  await openOfConversation(staff.everything);
  await button(/^咨询消息/).click();
  await expect.element(dialog('咨询消息').getByText(/三坐标测量机/)).toBeVisible();
  // The heading carries the failed delivery as its third part, after the side and the time.
  await expect.element(dialog('咨询消息').getByText(/^客服 · .+ · 发送失败$/)).toBeVisible();
});

test('on a phone whoever may not see the account learns whom to ask', async () => {
  // The same records as in the test before, but a user without access to the messages: the page
  // names the colleague to ask and offers no button for the messages.
  await openOfConversation(staff.sales);
  await expect.element(text('韩临风')).toBeVisible();
  await expect.element(page.getByText(/咨询内容请向接待同事了解/)).toBeVisible();
  await expect.element(button(/^咨询消息/)).not.toBeInTheDocument();
});
