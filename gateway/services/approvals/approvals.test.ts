/*
 * Runs the approval services against a seeded gateway, mostly through their routes and partly
 * through the books behind them. Each test gets its own world with one contract that was submitted
 * without an approval, and drives it or an office request through workflows, handoffs, withdrawals
 * and departures. The tests lean on the seeded staff and workflows, so changes to the seed can
 * break them. Status codes are checked as closely as results, because they tell a refusal (403)
 * from an outdated view (409).
 */
import { beforeEach, expect, test } from 'vitest';

import type {
  ApprovalInstance,
  ApprovalTask,
  HandoffCandidateList,
  WorkflowDefinitionOption,
} from '../../../src/api/workflow/approvals';
import type { WorkflowDefinition, WorkflowMemberPage } from '../../../src/api/workflow/definitions';
import { everyPage, grant } from '../../core/pages';
import { directory } from '../../core/directory';
import { staff } from '../../core/people';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { notificationBook } from '../notifications';
import { tradeBook } from '../trade/trade-book';
import { registerApprovals } from '.';
import { approvalBook } from './approval-book';
import { approvalInsights } from './approval-insights';
import { leftBehind } from './left-behind';
import { pendingTasks } from './pending-tasks';

/**
 * Access to pages is given to all these users, so a refusal in a test comes from another rule.
 */
const pages = grant(everyPage);
/**
 * Copies the staff, so that the shared objects keep their own pages. The cast restores the keys
 * that Object.fromEntries loses.
 */
const { colleague, everything, manager, sales, tenantAdmin } = Object.fromEntries(
  Object.entries(staff).map(([key, user]) => [key, { ...user, pages }]),
) as Record<keyof typeof staff, GatewayUser>;
/**
 * Stands in the order of the nodes of CONTRACT-REVIEW; the first test matches them by index.
 */
const approvers = [manager, tenantAdmin, everything];

let world: ReturnType<typeof open>;
// Tests change owners, staff and approvals in place, so each needs a fresh gateway.
beforeEach(() => {
  world = open();
});

function open() {
  const { as, gateway } = openServices(
    [registerApprovals],
    [sales, colleague, staff.newcomer, ...approvers],
  );
  // Returns the status with the answer, so that refusals can be compared like results. The type of
  // the answer is asserted by the caller and not checked.
  const call = async <T>(user: GatewayUser, method: string, path: string, body?: object) => {
    const { answer, status } = await as(user)(method, `/crm-workflow/v1/${path}`, body);
    return { answer: answer as T, status };
  };
  const trade = gateway.part(tradeBook);
  /** Submitted before, but nobody was asked to approve it. */
  const contract = trade
    .of('contracts')
    .find(({ ownerUserId, status }) => ownerUserId === sales.id && status === 'PENDING_APPROVAL');
  // The seed leaves the first such record of this owner without an approval, and it looks through
  // the contracts first. If it stops doing so, this fails early or the tests meet an approval that
  // already exists.
  if (!contract) throw new Error('No contract waits for its approval');
  const start = `approvals/sales/contracts/${contract.id}`;
  // The cast hides a missing task: when nothing is pending, callers fail at the first property
  // they read.
  const taskOf = async ({ id }: ApprovalInstance, user: GatewayUser) => {
    const { answer } = await call<ApprovalTask[]>(user, 'GET', `approvals/${id}/tasks`);
    return answer.find(({ status }) => status === 'PENDING') as ApprovalTask;
  };
  // Takes the first entry, which the tests treat as the latest notification.
  const news = ({ id }: GatewayUser) => gateway.part(notificationBook).of(id)[0];
  return { call, contract, gateway, news, start, taskOf };
}

test('a contract goes from approver to approver, and is approved with the last', async () => {
  const { call, contract, gateway, news, start, taskOf } = world;
  // A function, because the numbers are compared before, during and after the approval.
  const waiting = () => approvers.map((user) => gateway.part(pendingTasks).of(user).length);
  const before = waiting();
  const review = { definitionCode: 'CONTRACT-REVIEW' };
  const { answer: approval } = await call<ApprovalInstance>(sales, 'POST', start, review);
  expect(approval).toMatchObject({ businessId: contract.id, status: 'PENDING' });
  // A second start finds the approval by its record and gives a conflict, although the record is
  // still waiting.
  expect((await call(sales, 'POST', start, review)).status).toBe(409);
  // Just the first approver has more to do; the others get their task when it is their turn.
  expect(waiting()).toEqual([(before[0] ?? 0) + 1, before[1], before[2]]);

  for (const [nth, approver] of approvers.entries()) {
    const task = await taskOf(approval, approver);
    expect(news(approver)).toMatchObject({
      targetPath: `/office/approvals?instanceId=${approval.id}`,
      title: `待您审批：${contract.fields.name}`,
    });
    expect(task).toMatchObject({ canDecide: true, canTransfer: true, nodeOrder: nth + 1 });
    // The applicant holds no task here and never did, so this is a refusal and not a conflict.
    const refused = await call(sales, 'POST', `approval-tasks/${task.id}/approve`, {});
    expect(refused.status).toBe(403);
    await call(approver, 'POST', `approval-tasks/${task.id}/approve`, { comment: '同意' });
    // The rejection has no comment, which would be invalid input, but the task is no longer
    // pending and that is checked first.
    expect((await call(approver, 'POST', `approval-tasks/${task.id}/reject`, {})).status).toBe(409);
    // The record follows after the third decision, at nth 2; until then it keeps waiting.
    expect(contract.status).toBe(nth === 2 ? 'APPROVED' : 'PENDING_APPROVAL');
  }
  expect(waiting()).toEqual(before);
  expect(news(sales)?.title).toBe(`审批已通过：${contract.fields.name}`);
});

test('by every workflow that is offered, somebody else decides about a record', async () => {
  const path = 'approvals/definition-options';
  const offered = (await world.call<WorkflowDefinitionOption[]>(manager, 'GET', path)).answer;
  const codes = offered.map(({ definitionCode }) => definitionCode);
  // Keeps the loop below from passing with hardly any workflow to try.
  expect(codes.length).toBeGreaterThan(1);
  for (const definitionCode of codes) {
    // Opens a world for each workflow, since a contract takes one approval and no second.
    const { call, contract, gateway, start } = open();
    // Must happen before the start: the route admits the owner alone, and the applicant is copied
    // from the owner at that moment.
    contract.ownerUserId = manager.id;
    const { answer } = await call<ApprovalInstance>(manager, 'POST', start, { definitionCode });
    const book = gateway.part(approvalBook);
    const approval = book.readable(answer.id, manager);
    // Concludes through the book, which skips the routes' checks on who decides, so all nodes can
    // be passed without switching users.
    while (approval.status === 'PENDING') book.conclude(approval, 'APPROVED', null);
    expect(approval.tasks.map(({ approverUserId }) => approverUserId)).not.toContain(manager.id);
    // Without this, an approval with no tasks at all would satisfy the line above.
    expect(approval.tasks.length).toBeGreaterThan(0);
  }

  // The only approver is she herself.
  const { call, contract, start } = world;
  // Uses the untouched world of this test, whose contract has no approval yet.
  contract.ownerUserId = manager.id;
  const own = await call(manager, 'POST', start, { definitionCode: 'OFFICE-GENERAL' });
  expect(own.status).toBe(409);
});

test('whoever becomes the owner of a record can only pass its approval on', async () => {
  const { call, contract, start, taskOf } = world;
  const review = { definitionCode: 'CONTRACT-REVIEW' };
  const { answer } = await call<ApprovalInstance>(sales, 'POST', start, review);
  // Changed after the start, so the applicant is still the former owner while the record belongs
  // to its approver.
  contract.ownerUserId = manager.id;
  const task = await taskOf(answer, manager);
  expect(task).toMatchObject({ canDecide: false, canTransfer: true });
  // The manager does hold the task, so the refusal comes from the rule against deciding about
  // one's own business.
  expect((await call(manager, 'POST', `approval-tasks/${task.id}/approve`, {})).status).toBe(403);
  // Nor does the former owner end it any more, nor is it offered.
  const { answer: seen } = await call<ApprovalInstance>(sales, 'GET', `approvals/${answer.id}`);
  // The first answer was given before the owner changed and the second after it, hence true and
  // then false.
  expect([answer, seen].map(({ canWithdraw }) => canWithdraw)).toEqual([true, false]);
  expect((await call(sales, 'POST', `approvals/${answer.id}/withdraw`, {})).status).toBe(403);
});

test('whoever is asked to approve a record can open it, and changes nothing in it', async () => {
  const { call, contract, gateway, start, taskOf } = world;
  const trade = gateway.part(tradeBook);
  // Kept as a function, so that toThrow can call it and the same read can be tried again after the
  // transfer.
  const read = () => trade.readable('contracts', contract.id, colleague);
  const review = { definitionCode: 'CONTRACT-REVIEW' };
  const { answer } = await call<ApprovalInstance>(sales, 'POST', start, review);
  // Shows that the colleague's access comes from the transfer and was not there before.
  expect(read).toThrow();
  const { id } = await taskOf(answer, manager);
  const move = { expectedApproverUserId: manager.id, reason: '出差', targetUserId: colleague.id };
  await call(manager, 'POST', `approval-tasks/${id}/transfer`, move);
  // Reading succeeds now, but the empty list of actions shows that being asked to approve gives no
  // right to change the record.
  expect(trade.recordOf(read(), colleague).actions).toEqual([]);
});

test('an administrator decides in the place of somebody who has left, which is told', async () => {
  const { call, gateway, news, start, taskOf } = world;
  const { changeStaff, member } = gateway.part(directory);
  const staffId = member(manager.id)?.staffId ?? '';
  // Leaves seeded approvals without an available approver, which the summary and the notice below
  // report.
  changeStaff(staffId, { left: true });
  expect(gateway.part(leftBehind)(staffId, everything)).toMatch(/流程.*“合同审批”.*项待审批/);
  expect(news(tenantAdmin)).toMatchObject({
    targetPath: '/office/approvals?scope=tenant',
    title: expect.stringMatching(/^何静怡已离职，请另行指定审批人：/),
  });
  const { answer: known } = await call<WorkflowDefinition[]>(
    tenantAdmin,
    'GET',
    'workflow-definitions',
  );
  const review = known.find(({ definitionCode }) => definitionCode === 'CONTRACT-REVIEW');
  const draft = known.find(({ definitionCode }) => definitionCode === 'SAMPLE-LOAN');
  for (const workflow of [review, draft]) {
    expect(workflow?.unavailableApprovers).toEqual([{ displayName: '何静怡', userId: manager.id }]);
  }

  // Sends the whole definition as the body; the route reads nothing of it but definitionCode.
  const { answer } = await call<ApprovalInstance>(sales, 'POST', start, review);
  const { approverUserId, id } = await taskOf(answer, tenantAdmin);
  // The first node would be the manager's, so with the manager gone its task starts with the
  // administrator.
  expect(approverUserId).toBe(tenantAdmin.id);
  await call(tenantAdmin, 'POST', `approval-tasks/${id}/reject`, { comment: '价格有误' });
  expect(news(sales)?.title).toBe(`审批被驳回：${answer.title}`);
});

test('a withdrawn application leaves its record refused; its colleagues may read it, not more', async () => {
  const { call, contract, start } = world;
  const review = { definitionCode: 'CONTRACT-REVIEW' };
  const { answer } = await call<ApprovalInstance>(sales, 'POST', start, review);
  const path = `approvals/${answer.id}`;
  // Those who may not read an approval are told that it does not exist, and not that it is
  // forbidden.
  expect((await call(colleague, 'GET', path)).status).toBe(404);
  // The manager may read it as its approver, so here the refusal is about not being the applicant.
  expect((await call(manager, 'POST', `${path}/withdraw`, {})).status).toBe(403);
  // Both calls carry the same requestId, so the repetition gets the first result. As a new request
  // it would find no pending task and give a conflict.
  const withdrawal = { reason: '价格有误', requestId: crypto.randomUUID() };
  for (const status of [200, 200]) {
    expect((await call(sales, 'POST', `${path}/withdraw`, withdrawal)).status).toBe(status);
  }
  // Records end up as REJECTED here, while the approval itself is concluded as CANCELED.
  expect(contract.status).toBe('REJECTED');
});

test('a task moves on within the department, or by an administrator who did not apply', async () => {
  const { call, taskOf } = world;
  const apply = async (user: GatewayUser) => {
    const idempotencyKey = crypto.randomUUID();
    const request = { businessType: 'OFFICE_REQUEST', definitionCode: 'OFFICE-GENERAL' };
    const body = { ...request, idempotencyKey, title: '用印' };
    const first = await call<ApprovalInstance>(user, 'POST', 'approvals', body);
    // Sending the same key again must return the first application and not create another.
    expect((await call(user, 'POST', 'approvals', body)).answer).toEqual(first.answer);
    return first.answer;
  };
  const { id } = await taskOf(await apply(sales), manager);
  const candidates = async (user: GatewayUser, kind: string) => {
    const path = `approval-tasks/${id}/handoff-candidates?kind=${kind}`;
    return (await call<HandoffCandidateList>(user, 'GET', path)).answer.candidates;
  };
  // Not to who applied, nor to anybody without the right to decide.
  expect((await candidates(manager, 'TRANSFER')).map(({ userId }) => userId)).toEqual([
    colleague.id,
  ]);
  // A reassignment reaches across departments under the workflow's root, so it offers far more
  // people than the single one above.
  expect((await candidates(tenantAdmin, 'REASSIGN')).length).toBeGreaterThan(200);

  const move = {
    expectedApproverUserId: manager.id,
    reason: '出差',
    requestId: crypto.randomUUID(),
    targetUserId: colleague.id,
  };
  // Asked before and after the transfer, to show that the receipt appears with the handoff.
  const found = async () =>
    (await call(manager, 'GET', `approval-tasks/handoff-requests/${move.requestId}`)).answer;
  expect(await found()).toEqual({ found: false });
  expect((await call(manager, 'POST', `approval-tasks/${id}/transfer`, move)).status).toBe(200);
  expect(await found()).toEqual({ found: true });
  // The manager held the task until just now, so the answer is a conflict and not a refusal.
  expect((await call(manager, 'POST', `approval-tasks/${id}/approve`, {})).status).toBe(409);
  expect((await call(colleague, 'POST', `approval-tasks/${id}/approve`, {})).status).toBe(200);

  // Here the administrator is the applicant. The task still reports canReassign, yet expectRight
  // refuses the candidates for an approval of one's own.
  const own = await taskOf(await apply(tenantAdmin), tenantAdmin);
  expect(own.canReassign).toBe(true);
  const path = `approval-tasks/${own.id}/handoff-candidates?kind=REASSIGN`;
  expect((await call(tenantAdmin, 'GET', path)).status).toBe(403);
});

test('a workflow is published with approvers who still work here, and as it was seen', async () => {
  const { call, gateway } = world;
  const { answer } = await call<WorkflowDefinition[]>(tenantAdmin, 'GET', 'workflow-definitions');
  const draft = answer.find(({ definitionCode }) => definitionCode === 'SALES-DISCOUNT');
  if (!draft) throw new Error('No draft to publish');
  const publish = (expectedRevision: number) =>
    call<WorkflowDefinition>(tenantAdmin, 'POST', `workflow-definitions/${draft.id}/activate`, {
      expectedRevision,
    });
  const { changeStaff, member } = gateway.part(directory);
  // Takes the approver of the third node, who by the check below is not on the first page of
  // members. Publishing must therefore look further than that page.
  const approver = member(draft.nodes[2]?.approverUserId ?? '');
  if (!approver?.staffId) throw new Error('Nobody approves at the third node');

  const page = `workflow-directory/members?limit=100&rootDepartmentId=${draft.rootDepartmentId}`;
  const { answer: first } = await call<WorkflowMemberPage>(tenantAdmin, 'GET', page);
  // An incomplete page names the last user on it as the cursor for the next one.
  expect(first).toMatchObject({ complete: false, nextCursor: first.records.at(-1)?.userId });
  expect(first.records).not.toContainEqual(expect.objectContaining({ userId: approver.userId }));

  changeStaff(approver.staffId, { left: true });
  // The revision is right, so the departed approver is the one reason for this refusal.
  expect((await publish(draft.revision)).status).toBe(400);
  // Brings the approver back, which leaves the outdated revision as the cause of the next refusal.
  changeStaff(approver.staffId, { left: false });
  expect((await publish(draft.revision - 1)).status).toBe(409);
  // Succeeds with the revision read at the beginning, so the refused attempts did not raise it.
  expect((await publish(draft.revision)).answer).toMatchObject({
    currentVersion: (draft.currentVersion ?? 0) + 1,
    status: 'ACTIVE',
  });
});

test('what waits for approval is listed for its applicant, and for an administrator all of it', async () => {
  const { call, contract, gateway, start } = world;
  const insights = gateway.part(approvalInsights);
  // Evaluated anew at each call, so the counts before and after the start can be compared.
  const counted = () =>
    [
      insights.snapshotOf(sales, 'SELF'),
      insights.snapshotOf(colleague, 'SELF'),
      insights.snapshotOf(tenantAdmin, 'TENANT'),
    ].map(({ counts }) => counts.CONTRACT);
  const [own = 0, others, all = 0] = counted();
  await call(sales, 'POST', start, { definitionCode: 'CONTRACT-REVIEW' });
  // The colleague's count must stay the same, which shows that SELF is limited to one's own
  // applications.
  expect(counted()).toEqual([own + 1, others, all + 1]);
  // The list begins with the longest wait, so the approval just started is the last; this holds
  // while fewer than 200 items are cut off from.
  expect(insights.snapshotOf(sales, 'SELF').items.at(-1)).toMatchObject({
    amount: Number(contract.amountText),
    entityId: contract.id,
    type: 'CONTRACT',
  });
  // Without the rights of an administrator, the tenant's scope throws and does not fall back to
  // the user's own items.
  expect(() => insights.snapshotOf(sales, 'TENANT')).toThrow();
});
