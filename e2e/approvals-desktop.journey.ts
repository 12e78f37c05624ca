/*
 * Plays the approval work of applicants, approvers and administrators in a desktop browser,
 * against a gateway that the tests hold as an object. They seldom seed data: they look up a
 * fitting record in the gateway's books, act on it through the page, then compare what the page
 * says with what the books hold. Between two clicks they arm a failure with gateway.fail or
 * conclude an approval behind the page's back, so the place of those lines within a test is what
 * makes the situation.
 */
import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { approvalBook } from '../gateway/services/approvals/approval-book';
import { pendingTaskOf } from '../gateway/services/approvals/stored-approval';
import { todoBook } from '../gateway/services/todos/todo-book';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { expect, staff, test } from './fixtures';
import { button, dialog, row } from './questions';

/**
 * The user must be signed in before this is called.
 */
async function open(page: Page, tab: string) {
  await page.goto('/#/office/approvals');
  await page.getByRole('tab', { name: tab }).click();
}

/**
 * The option is looked up on the whole page, and is there to be picked only once the combobox has
 * been opened.
 */
async function chooseWorkflow(page: Page, name: string) {
  await page.getByRole('combobox', { name: '审批流程' }).click();
  await page.getByRole('option', { name }).click();
}

/** A contract of the colleague that only the last approver has still to look at. */
function nearlyApproved(gateway: GatewayInstance) {
  // Both records are handed out as the gateway holds them, so a test can watch them change after
  // the page has acted.
  const approvals = gateway.part(approvalBook);
  const approval = approvals
    .ofTenant('1001')
    .find(({ businessType, status }) => businessType === 'CONTRACT' && status === 'PENDING');
  if (!approval) throw new Error('No contract is being approved');
  // Ends because approving a node opens the task of the next one. With three nodes and one task it
  // runs twice and leaves the third task pending; if conclude added no task, it would never end.
  while (approval.tasks.length < approval.nodes.length) {
    approvals.conclude(approval, 'APPROVED', null);
  }
  const contract = gateway.part(tradeBook).find('contracts', approval.businessId);
  if (!contract) throw new Error('The contract is gone');
  return { approval, contract };
}

test('a decision whose answer got lost is sent again and counts once', async ({
  gateway,
  page,
  signIn,
}) => {
  const { approval, contract } = nearlyApproved(gateway);
  // A function, because the to-do book is asked twice: the contract must be on the list before the
  // decision and off it afterwards.
  const asked = () =>
    gateway
      .part(todoBook)
      .todosOf(staff.everything, { horizonDays: 0, poolRiskDays: 7, scope: 'SELF' })
      .some(({ entityId }) => entityId === contract.id);
  expect(asked()).toBe(true);
  await signIn('everything');
  await open(page, '待我审批');
  await row(page, approval.title).getByRole('button', { name: '查看并办理' }).click();
  await page.getByRole('button', { name: '通过当前节点' }).click();
  const decision = dialog(page, '通过审批节点');
  await decision.getByLabel('审批意见').fill('条款已核对。');
  // Armed right before the click it is meant for. The gateway carries out the approval and the
  // page never hears of it.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /approve$/ });
  await decision.getByRole('button', { name: '确认' }).click();
  await expect(decision.getByText(/^操作未完成。相同内容重试会复用操作编号；/)).toBeVisible();
  // Nothing was edited in between, so this is the retry that the message speaks of, sent under the
  // same operation number. A second approval of an ended application would not give the success
  // message.
  await decision.getByRole('button', { name: '确认' }).click();
  await expect(page.getByText('申请已通过')).toBeVisible();
  await expect(dialog(page, '申请详情').getByText('已结束')).toBeVisible();
  // Read from the record found at the start; the decision must have reached the contract, not just
  // the approval.
  expect(contract.status).toBe('APPROVED');
  expect(asked()).toBe(false);
  await button(page, '查看合同').click();
  await expect(row(page, contract.fields.number)).toBeVisible();
  // Going back has to bring the detail dialog up again, not merely the list.
  await page.goBack();
  await expect(dialog(page, '申请详情').getByText(approval.title).first()).toBeVisible();
});

test('whoever decides on what was withdrawn meanwhile reads so', async ({
  gateway,
  page,
  signIn,
}) => {
  const { approval } = nearlyApproved(gateway);
  await signIn('everything');
  await open(page, '待我审批');
  await row(page, approval.title).getByRole('button', { name: '查看并办理' }).click();
  await page.getByRole('button', { name: '通过当前节点' }).click();
  // Must come after the decision dialog is open: the page then still offers a decision that the
  // gateway can no longer accept.
  gateway.part(approvalBook).conclude(approval, 'CANCELED', null);
  const decision = dialog(page, '通过审批节点');
  await decision.getByRole('button', { name: '确认' }).click();
  await expect(decision.getByText(/^操作未完成。/)).toBeVisible();
  await decision.getByRole('button', { name: '取消' }).click();
  await expect(page.getByText('这条申请已不需要您处理。')).toBeVisible();
});

test('a request whose answer got lost is only opened by the same text; the next one is new', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await open(page, '我的申请');
  const form = dialog(page, '提交办公申请');
  // Types nothing itself, so it sends whatever the form still holds: nothing on the first call,
  // the kept words on the later two.
  const send = async () => {
    await page.getByRole('button', { name: '提交办公申请' }).click();
    await form.getByRole('button', { name: '确认' }).click();
  };
  const started = () =>
    gateway
      .part(approvalBook)
      .ofTenant('1001')
      .filter(({ title }) => title === '展厅用电申请').length;

  // The empty form is stopped by its own checks. The failure is armed after this, so that it meets
  // the first complete request.
  await send();
  await expect(form.getByText('请填写申请标题。')).toBeVisible();
  await expect(form.getByText('请选择审批流程。')).toBeVisible();
  await chooseWorkflow(page, '办公申请');
  await form.getByLabel('申请标题').fill('展厅用电申请');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /approvals$/ });
  await form.getByRole('button', { name: '确认' }).click();
  await expect(form.getByText(/^提交未完成，可在内容不变时用同一编号重试。/)).toBeVisible();
  await form.getByRole('button', { name: '取消' }).click();
  await page.getByRole('button', { name: '刷新', exact: true }).click();
  // The list proves that the request was recorded, although the form called it unfinished.
  await expect(row(page, '展厅用电申请')).toBeVisible();
  // Its text waits in the page, whose tab does not go unasked.
  await button(page, '关闭申请与审批').click();
  await dialog(page, '放弃尚未提交的申请或审批意见？')
    .getByRole('button', { name: '取消' })
    .click();

  // Same words, outcome still unknown: the gateway must recognise the request, and the page opens
  // it instead of announcing a new one.
  await send();
  const detail = dialog(page, '申请详情');
  await expect(detail.getByText('展厅用电申请').first()).toBeVisible();
  // Stands after the check of the detail dialog, since toBeHidden passes at once while nothing has
  // appeared yet.
  await expect(page.getByText('申请已提交')).toBeHidden();
  expect(started()).toBe(1);
  await detail.getByRole('button', { name: '关闭' }).click();
  // The earlier request is accounted for by now, so the very same words count as a new one and the
  // number goes from 1 to 2.
  await send();
  await expect(page.getByText('申请已提交')).toBeVisible();
  expect(started()).toBe(2);
});

test('what a lost answer leaves open is locked until it is found out, and shown once it is left', async ({
  gateway,
  page,
  signIn,
}) => {
  const approvals = gateway.part(approvalBook);
  await signIn('manager');
  await open(page, '待我审批');
  await button(page, '提交办公申请').click();
  const form = dialog(page, '提交办公申请');
  const title = form.getByLabel('申请标题');
  await chooseWorkflow(page, '总经理审批');
  await title.fill('展厅用电申请');
  gateway.fail({ kind: 'status-after', method: 'POST', path: /approvals$/, status: 503 });
  await form.getByRole('button', { name: '确认' }).click();
  await expect(form.getByText(/^提交未完成/)).toBeVisible();
  // While the outcome is unknown the words cannot be changed, as a retry has to carry the same
  // content.
  await expect(title).toBeDisabled();
  await form.getByRole('button', { name: '确认' }).click();
  await expect(page.getByText('申请已提交')).toBeVisible();
  await button(page, '关闭').click();
  // The field is renamed to "of" because "title" already names the input above.
  expect(approvals.ofTenant('1001').filter(({ title: of }) => /用电/.test(of))).toHaveLength(1);

  await page.getByRole('tab', { name: '待我审批' }).click();
  await button(page, '查看并办理').first().click();
  await button(page, '驳回申请').click();
  const decision = dialog(page, '驳回申请');
  await decision.getByLabel('驳回理由').fill('金额有误');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /reject$/ });
  await decision.getByRole('button', { name: '确认' }).click();
  await expect(decision.getByText(/^操作未完成。/)).toBeVisible();
  // Leaves without a retry. The page then has to find out by itself that the rejection took
  // effect.
  await decision.getByRole('button', { name: '取消' }).click();
  await expect(dialog(page, '申请详情').getByText('已结束')).toBeVisible();
  await expect(button(page, '驳回申请')).toBeHidden();
});

test('an administrator gives a task to a colleague, and hears of one that was decided meanwhile', async ({
  browser,
  gateway,
  page,
  signIn,
}) => {
  const ofManager = gateway
    .part(approvalBook)
    .ofTenant('1001')
    .filter((approval) => {
      // An approval without a pending task gives undefined here and drops out.
      const held = pendingTaskOf(approval)?.approverUserId === staff.manager.id;
      // Leaves out what the administrator or the colleague applied for, as these two act in this
      // test.
      const own: string[] = [staff.tenantAdmin.id, staff.colleague.id];
      return held && !own.includes(approval.applicantUserId);
    });
  const [given, decided] = ofManager;
  if (!given || !decided) throw new Error('The manager has too little to decide');
  await signIn('tenantAdmin');
  // As the notification says that somebody has left.
  await page.goto('/#/office/approvals?scope=tenant');
  const handoff = dialog(page, '改派审批任务');
  // Fills in the hand-off but does not confirm it; the callers do that after arranging what goes
  // wrong. The candidates fail to load on both calls, so the retry button is there to be clicked.
  const reassign = async ({ title }: { title: string }) => {
    await page.getByLabel('搜索申请或节点').fill(title);
    gateway.fail({ kind: 'status', method: 'GET', path: /candidates/, status: 500 });
    await row(page, title).first().getByRole('button', { name: '改派' }).click();
    await handoff.getByRole('button', { name: '重试' }).click();
    await handoff.getByLabel('新审批人').fill('陈思远');
    await page.getByRole('option', { name: /^陈思远/ }).click();
    await handoff.getByLabel('改派原因').fill('部门负责人出差');
  };

  await reassign(given);
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /reassign$/ });
  await handoff.getByRole('button', { name: '确认改派' }).click();
  await expect(handoff.getByLabel('改派原因')).toBeDisabled();
  // In place of a second confirmation the page offers to look up what happened, and finds the
  // hand-off done.
  await handoff.getByRole('button', { name: '刷新核对' }).click();
  await expect(page.getByText('已改派给陈思远')).toBeVisible();
  expect(pendingTaskOf(given)?.approverUserId).toBe(staff.colleague.id);

  await reassign(decided);
  // Decided after the form was filled in, so that the confirmation comes too late.
  gateway.part(approvalBook).conclude(decided, 'APPROVED', null);
  await handoff.getByRole('button', { name: '确认改派' }).click();
  await expect(page.getByText('这个节点已由他人处理。')).toBeVisible();

  // A page from the browser has a context of its own, which keeps the two sessions apart.
  const colleague = await browser.newPage();
  await signIn('colleague', colleague);
  await colleague.goto(`${new URL(page.url()).origin}/#/overview`);
  await button(colleague, /^通知中心，\d+条未读$/).click();
  await colleague
    .getByRole('listitem')
    .filter({ hasText: `待您审批：${given.title}` })
    .getByRole('button', { name: '前往处理' })
    .click();
  await expect(colleague.getByText('这个节点已改派给您。')).toBeVisible();
  await button(colleague, '关闭').click();
  // The address ends without a query, so closing has led back to the plain list.
  await expect(colleague).toHaveURL(/approvals$/);
  await colleague.close();
});
