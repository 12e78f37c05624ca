/*
 * Drives the page of a campaign's sign-ups in a browser against a simulated gateway. Every test
 * starts with `openSignUps`, which reaches the list through a link and hands back the stored
 * sign-up behind the row. The tests then decide on that sign-up, or change stored records behind
 * the page, and check dialogs, rows and stored results.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { campaignBook } from '@gateway/services/campaigns/campaign-book';
import { customerBook } from '@gateway/services/customers/customer-book';
import { leadBook } from '@gateway/services/leads/lead-book';

import { openPage } from '@/testing/open-page';
import { act, button, choose, dialog, field, row, text } from '@/testing/questions';

import SignUpsPage from './SignUpsPage.vue';

const path = '/sales/marketing-submissions';
const waiting = '方启明';

/**
 * With `named`, the link also carries the id of the sign-up, which makes the page open its record
 * at once.
 */
async function openSignUps({ named = false } = {}) {
  // Adds this page to those of the sales user in a copy, so that the shared `staff` stays as it is
  // for other tests.
  const user = { ...staff.sales, pages: { ...staff.sales.pages, [path]: [] } };
  const opened = await openPage(SignUpsPage, { path, user });
  const signUps = [...opened.gateway.part(campaignBook).signUps.records.values()];
  const stored = signUps.find(({ submission }) => submission.fullName === waiting);
  if (!stored) throw new Error('The sign-up to work with is missing');
  const { campaignId, id: submissionId } = stored.submission;
  // Spreading `false` adds nothing, so without `named` the query holds the campaign alone.
  const query = { campaignId, ...(named && { submissionId }) };
  const follow = () => opened.router.push({ path, query });
  // The page was opened without a campaign and only asks for one. Waiting for that text makes sure
  // `follow` is a change of address on a page that already runs.
  await expect.element(text('请从市场活动行进入留资列表。').first()).toBeVisible();
  await follow();
  await expect.element(row(waiting)).toBeVisible();
  return { ...opened, follow, stored };
}

test('a refused decision keeps its reason, and can be sent again', async () => {
  const { gateway, stored } = await openSignUps();
  await act(waiting, '拒绝留资');
  await field('原因').fill('没有采购需求');
  // Only the first confirmation is refused; the second one below goes through with the same
  // reason.
  gateway.fail({ kind: 'status', method: 'POST', path: /resolve$/, status: 403 });
  await button('确认').click();
  await expect.element(dialog().getByRole('alert')).toBeVisible();
  await expect.element(field('原因')).toHaveValue('没有采购需求');
  await button('确认').click();
  await expect.element(dialog('拒绝留资')).not.toBeInTheDocument();
  // Reads the gateway's own record, so the decision is proved to be stored and not merely shown.
  expect(stored.submission).toMatchObject({ rejectReason: '没有采购需求', status: 'REJECTED' });
});

test('a sign-up that a colleague settled says so, in its dialog, behind it and in its row', async () => {
  const { gateway, stored } = await openSignUps({ named: true });
  const { signUps } = gateway.part(campaignBook);
  // The dialog object is a locator that is looked up anew on each use, so it still serves after
  // the record behind it has changed.
  const record = dialog('留资详情');
  await record.getByRole('button', { name: '创建线索' }).click();
  await field('原因').fill('已电话核实');
  // Settled after the dialog was opened, so the page offers a decision that no longer applies.
  stored.submission.status = 'REJECTED';
  // The status is written straight into the stored object, so the book has to be told about it
  // separately.
  signUps.touch(stored);
  await button('确认').click();
  const settled = '留资已处理或当前无维护权限，请刷新。';
  await expect.element(dialog().getByText(settled)).toBeVisible();
  // What was typed stays readable although it can no longer be sent.
  await expect.element(field('原因')).toHaveValue('已电话核实');
  await expect.element(button('确认')).toBeDisabled();
  await button('取消').click();
  // Only the decision is dropped here; the record dialog behind it stays open and must show the
  // new status by itself.
  await dialog(/^放弃/).getByRole('button').last().click();
  await expect.element(record.getByText('已拒绝')).toBeVisible();
  await expect.element(record.getByRole('button', { name: '创建线索' })).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(row(waiting)).toHaveTextContent('已拒绝');
});

test('a decision from the foot of the record is called off without closing the record', async () => {
  await openSignUps({ named: true });
  // The contact details appear only after a purpose is given. They serve as the sign that the
  // record was never closed: reopened, it would hide them again.
  await button('显式查看联系方式').click();
  await field('查看目的').fill('电话核实需求');
  await button('确认').click();
  const record = dialog('留资详情');
  await expect.element(record.getByText('13700004100')).toBeVisible();
  await record.getByRole('button', { name: '拒绝留资' }).click();
  // Looked up inside the decision dialog, since the record dialog stays open behind it. No reason
  // was typed, so nothing asks before closing.
  await dialog('拒绝留资').getByRole('button', { name: '取消' }).click();
  await expect.element(dialog('拒绝留资')).not.toBeInTheDocument();
  await expect.element(record.getByText('13700004100')).toBeVisible();
});

test('a customer that may only be read takes no sign-up; another one does', async () => {
  const { gateway } = await openSignUps();
  const customers = gateway.part(customerBook);
  // A customer owned by the manager is one that the sales user can reach only through the share
  // set below.
  const foreign = customers
    .ofTenant(staff.sales.tenantId)
    .find(({ ownerUserId, status }) => ownerUserId === staff.manager.id && status === 'ACTIVE');
  if (!foreign) throw new Error('No customer to share');
  customers.setShare(foreign, staff.manager, staff.sales.id, 'READ');
  await act(waiting, '关联已有客户');
  await field('原因').fill('老客户的新需求');
  // A shared customer is offered as a candidate; that it may not be changed shows only once it is
  // chosen.
  await choose('关联对象', foreign.name);
  await expect.element(text('该客户只有读取权限，不能修改来源关联。')).toBeVisible();
  await expect.element(button('确认')).toBeDisabled();
  // The second choice must also lift the message and the block that the first one left.
  await choose('关联对象', '杭州云杉精密仪器有限公司');
  await expect.element(button('确认')).toBeEnabled();
});

test('a sign-up is tied to one of the leads of its person, told apart by their companies', async () => {
  const { gateway, stored } = await openSignUps();
  const leads = gateway.part(leadBook);
  // Takes two leads that the sales user may edit, because both have to turn up as candidates.
  const [known, other] = leads
    .ofTenant(staff.sales.tenantId)
    .filter((one) => leads.actionsOf(one, staff.sales).edit);
  if (!known || !other) throw new Error('No leads to choose from');
  Object.assign(known.control, { companyName: '苏州平江百货', contactName: waiting });
  Object.assign(other.control, { companyName: '余姚舜江塑业', contactName: waiting });
  // With the same lead name and the same contact, the company is all that tells the two candidates
  // apart.
  other.lead.name = known.lead.name;
  await act(waiting, '关联已有线索');
  await field('原因').fill('同一需求');
  await choose('关联对象', `${known.lead.name} · 苏州平江百货 · ${waiting}`);
  await button('确认').click();
  await expect.element(row(waiting)).toHaveTextContent('已关联');
  // The row would say 已关联 for either lead; only the stored id proves that the chosen one was
  // taken.
  expect(stored.submission.leadId).toBe(known.lead.id);
});

test('the sign-up in the address opens once, and again when the link is followed again', async () => {
  const { follow } = await openSignUps({ named: true });
  await expect.element(dialog('留资详情')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog('留资详情')).not.toBeInTheDocument();
  // Searching again reloads the list while the address still names the sign-up; that alone must
  // not reopen it.
  await button('查询').click();
  await expect.element(row(waiting)).toBeVisible();
  await expect.element(dialog('留资详情')).not.toBeInTheDocument();
  // The address does not change here, so the page has to notice the navigation itself and not just
  // a new query.
  await follow();
  await expect.element(dialog('留资详情')).toBeVisible();
});
