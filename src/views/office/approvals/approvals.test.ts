/*
 * Checks the approval rules and texts that need no page: rights, timeline order, links, notices,
 * warnings and the limits of a hand-off reason. The tests share one pending application at node 2
 * and one task of that node, and change single fields by spreading, so each case shows only what
 * matters to it. Nothing is mocked and no state is carried from test to test. The expected texts
 * are written out in full where the wording itself is the rule.
 */
import { expect, test } from 'vitest';

import type { ApprovalHandoff, ApprovalInstance, ApprovalTask } from '@/api/workflow/approvals';

import { handoffOperatorLabel, waitingTimeText } from './approval-labels';
import {
  approvalRecordLink,
  approvalRights,
  approvalTimeline,
  chosenWorkflow,
} from './approval-model';
import {
  explainApproverChange,
  explainHandledTask,
  explainLockedTask,
  explainVanishedTasks,
} from './approval-notices';
import { finalWarning } from './decision-texts';
import { validateHandoffReason } from './handoff-rules';

/**
 * 01:00 UTC is 09:00 in Shanghai, the time that the expected texts show.
 */
const at = '2026-12-18T01:00:00Z';
/**
 * Pending at node 2, the same order as the task below, which makes that task the current one.
 */
const instance: ApprovalInstance = {
  applicantDisplayName: '周明哲',
  applicantUserId: 'applicant',
  businessId: 'c1',
  businessType: 'CONTRACT',
  completedAt: at,
  createdAt: at,
  currentNodeOrder: 2,
  definitionCode: 'SEAL',
  definitionVersion: 1,
  id: 'i1',
  status: 'PENDING',
  submittedAt: at,
  title: '用印申请',
};
const task: ApprovalTask = {
  approvalInstanceId: 'i1',
  approverDisplayName: '陈思远',
  approverUserId: 'me',
  createdAt: at,
  id: 't2',
  nodeName: '财务复核',
  nodeOrder: 2,
  status: 'PENDING',
};
/**
 * One string serves as id and as display name, so a text naming "b" proves which side of the move
 * was used. The hour must stay a single digit, as the zero before it is fixed.
 */
const handoff = (from: string, to: string, hour = 1): ApprovalHandoff => ({
  fromDisplayName: from,
  fromUserId: from,
  id: `${from}-${to}`,
  kind: 'TRANSFER',
  nodeName: '财务复核',
  nodeOrder: 2,
  occurredAt: `2026-12-18T0${hour}:00:00Z`,
  operatorDisplayName: from,
  operatorRole: 'APPROVER',
  reason: '出差',
  taskId: 't2',
  toDisplayName: to,
  toUserId: to,
});

const may = { decide: true, submit: true };
/**
 * Rights are compared as whole objects, so a right granted by mistake fails a case as surely as
 * one that is missing.
 */
const none = {
  approve: false,
  reassign: false,
  reject: false,
  transfer: false,
  withdraw: false,
};
const deciding = { ...none, approve: true, reject: true };

// Columns: name, changes to the task, changes to the application, user, abilities, expected
// rights. The first row leaves canDecide out and may still decide, while false takes the decision
// away; transfer and reassign appear only in rows that set their flag to true. An administrator
// who is also the approver decides and gets no reassign. In the last row the ended application
// outweighs canDecide.
test.each([
  ['by its approver', {}, {}, 'me', may, deciding],
  [
    'whose approver may pass it on',
    { canTransfer: true },
    {},
    'me',
    may,
    { ...deciding, transfer: true },
  ],
  ['that the service keeps from its approver', { canDecide: false }, {}, 'me', may, none],
  ['without the right to decide', {}, {}, 'me', { decide: false, submit: true }, none],
  ['by an administrator', { canReassign: true }, {}, 'admin', may, { ...none, reassign: true }],
  ['by an administrator who decides it', { canReassign: true }, {}, 'me', may, deciding],
  ['by the applicant', {}, {}, 'applicant', may, { ...none, withdraw: true }],
  ['about what the applicant gave away', {}, { canWithdraw: false }, 'applicant', may, none],
  [
    'of an ended application',
    { canDecide: true },
    { status: 'APPROVED' as const },
    'me',
    may,
    none,
  ],
])('a task %s', (_, ofTask, ofInstance, selfId, abilities, rights) => {
  const tasks = [{ ...task, ...ofTask }];
  expect(approvalRights({ ...instance, ...ofInstance }, tasks, selfId, abilities)).toEqual(rights);
});

test('whoever gave a task away is told so, unless it came back', () => {
  // Only the approver's id changes; the display name stays 陈思远, which is why the applicant below
  // reads that name and not "b".
  const read = (approverUserId: string, ...handoffs: ApprovalHandoff[]) => ({
    handoffs,
    instance,
    tasks: [{ ...task, approverUserId }],
  });
  const away = read('b', handoff('me', 'b'));
  expect(explainApproverChange(away, 'me')?.message).toBe('这个节点已转交给b，您不需要再处理。');
  expect(explainApproverChange(away, 'b')?.message).toBe('这个节点已转交给您。');
  expect(explainApproverChange(away, 'applicant')?.message).toBe(
    '审批人已变更：第 2 节点改由陈思远审批。',
  );
  // Neither approver, former holder nor applicant: no notice.
  expect(explainApproverChange(away, 'other')).toBeUndefined();
  // Passed with the later move first, so the result depends on sorting by time and not on the
  // order of the list.
  const back = read('me', handoff('b', 'me', 2), handoff('me', 'b'));
  expect(explainApproverChange(back, 'me')?.message).toBe('这个节点已转交给您。');
  // One reading, two answers: the task came back to "me", who gets the general text, while "b"
  // gave it away and is told who has it.
  expect(explainHandledTask(back, 't2', 'me').message).toBe('这个节点的状态已变化，已为您刷新。');
  expect(explainHandledTask(back, 't2', 'b').message).toMatch(/^这个节点已转交给me/);
});

test('a refused step is explained by what was read, and claims no reading that failed', () => {
  const done = (approverUserId: string) => ({
    handoffs: [],
    instance,
    tasks: [{ ...task, approverUserId, decidedAt: at, status: 'REJECTED' as const }],
  });
  expect(explainHandledTask(done('b'), 't2', 'me')).toEqual({
    detail: '陈思远已于 2026-12-18 09:00 处理（已驳回），已为您刷新，无需重复操作。',
    message: '这个节点已由他人处理。',
    type: 'warning',
  });
  expect(explainHandledTask(done('me'), 't2', 'me').message).toMatch(/^您已在其他设备/);
  // The task is still marked as rejected here, and the withdrawal must win over it.
  const withdrawn = { ...done('b'), instance: { ...instance, status: 'WITHDRAWN' as const } };
  expect(explainHandledTask(withdrawn, 't2', 'me').detail).toMatch(/^申请人周明哲已于/);
  expect(explainHandledTask(undefined, 't2', 'me').message).toBe('这个节点的状态已变化。');
});

test('of many vanished tasks three are explained', () => {
  const gone = ['一', '二', '三', '四'].map((approvalTitle) => ({ ...task, approvalTitle }));
  // Hand-offs for two of the four tasks: the first has a move, the second an empty list, the third
  // no entry. The last two must read alike.
  const notice = explainVanishedTasks(gone, [[handoff('me', 'b')], []], 'me');
  expect(notice?.message).toBe('列表已更新：4 条申请已不需要您处理');
  expect(notice?.detail).toBe('“一”已转交给b。“二”已处理或已变更。“三”已处理或已变更。');
  expect(explainVanishedTasks([], [], 'me')).toBeUndefined();
});

test('whoever is asked and cannot decide reads why; a workflow is only chosen if it is the only one', () => {
  const reading = { handoffs: [], instance, tasks: [task] };
  const why = (rights: Partial<typeof none>, decide: boolean, selfId = 'me') =>
    explainLockedTask(reading, selfId, { ...none, ...rights }, { decide })?.message;
  expect(why({}, false)).toBe('这个节点由您审批，但您没有审批权限。');
  expect(why({ transfer: true }, true)).toBe('您是这项业务的负责人，不能自己审批。');
  // Silence in two cases: the approver can approve, or the user is not the approver.
  expect([why({ approve: true }, true), why({}, false, 'other')]).toEqual([undefined, undefined]);

  const [one, other] = [{ definitionCode: 'A' }, { definitionCode: 'B' }];
  // Of two workflows none is picked for the user. A single one is taken even against a different
  // earlier choice, as in the last line.
  expect(chosenWorkflow([one, other], '')).toBe('');
  expect(chosenWorkflow([one, other], 'B')).toBe('B');
  expect(chosenWorkflow([one], 'B')).toBe('A');
});

test('hand-offs stand before the task of their node', () => {
  const first = { ...task, id: 't1', nodeOrder: 1 };
  // Both lists go in with the later entry first; the timeline must order nodes first, then the
  // moves of node 2 by time, then its task.
  const moves = [handoff('b', 'c', 2), handoff('me', 'b')];
  expect(approvalTimeline([task, first], moves).map(({ key }) => key)).toEqual([
    'task-t1',
    'handoff-me-b',
    'handoff-b-c',
    'task-t2',
  ]);
});

test('texts for what is short, long, missing or unknown', () => {
  // A negative wait, as from a clock that runs behind, reads as under an hour, and 24 hours turn
  // into a day. What follows the bracket is cut off and not compared.
  const waited = (hours: number) => waitingTimeText(at, Date.parse(at) + hours * 3_600_000);
  expect([waited(-1), waited(23), waited(24)].map((text) => text.split('（')[0])).toEqual([
    '不足 1 小时',
    '23 小时',
    '1 天',
  ]);
  expect(waitingTimeText('')).toBe('—');
  expect(
    handoffOperatorLabel({ operatorDisplayName: '周明哲', operatorRole: 'TENANT_ADMIN' }),
  ).toBe('周明哲（租户管理员）');
  // The first is one character after trimming, so too short. The third is 500 characters but 1000
  // UTF-16 units and must pass; the last is one character over.
  expect([' 好 ', '同意', '𠮷'.repeat(500), '字'.repeat(501)].map(validateHandoffReason)).toEqual([
    '请填写 2–500 字的原因。',
    '',
    '',
    '请填写 2–500 字的原因。',
  ]);
  // Contracts are found by a tab in the query, invoices by a path of their own, and an office
  // request has no record to link to.
  expect(approvalRecordLink(instance)?.location.query).toEqual({
    entityId: 'c1',
    tab: 'contracts',
  });
  expect(approvalRecordLink({ ...instance, businessType: 'INVOICE' })?.location).toEqual({
    path: '/sales/invoices',
    query: { entityId: 'c1' },
  });
  expect(approvalRecordLink({ ...instance, businessType: 'OFFICE_REQUEST' })).toBeUndefined();
});

test('ending an application says what is lost for good with a business record', () => {
  expect(finalWarning('withdraw', instance)).toBe(
    '撤回不能恢复：这份合同不能再修改，也不能再次提交审批。',
  );
  expect(finalWarning('reject', { businessType: 'PAYMENT' })).toBe(
    '驳回不能恢复：这笔回款不能再修改，也不能再次提交审批。',
  );
  // Approving loses nothing, and neither does ending an office request, so both give the empty
  // text.
  expect(finalWarning('approve', instance)).toBe('');
  expect(finalWarning('reject', { businessType: 'OFFICE_REQUEST' })).toBe('');
});
