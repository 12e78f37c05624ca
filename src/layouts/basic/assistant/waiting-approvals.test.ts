/*
 * Checks how waiting approvals are counted, listed and announced, using partial records with only
 * the fields that matter. By default a record made here is a pending contract at step 2 with a
 * task for the user `me`, and each case varies from that.
 */
import { expect, it } from 'vitest';

import type { BiAskAnswer } from '@/api/bi/data-questions';
import type { ApprovalInstance, ApprovalTask } from '@/api/workflow/approvals';

import { withWaitingApprovals } from './waiting-approvals';

const answer = { approvalTypes: ['INVOICE', 'CONTRACT'], message: '等您审批。' } as BiAskAnswer;
const approval = (id: string, more: Partial<ApprovalInstance> = {}) =>
  ({
    businessType: 'CONTRACT',
    currentNodeOrder: 2,
    id,
    status: 'PENDING',
    title: `合同${id}`,
    ...more,
  }) as ApprovalInstance;
const task = (approvalInstanceId: string, more: Partial<ApprovalTask> = {}) =>
  ({
    approvalInstanceId,
    approverUserId: 'me',
    nodeOrder: 2,
    status: 'PENDING',
    ...more,
  }) as ApprovalTask;

it('counts what waits at a step of this user, of the kinds asked for', () => {
  // Only 1 passes: 2 stands at another step, 3 is of a kind not asked for, 4 is approved, 5 waits
  // for a colleague and 6 has no task.
  const approvals = [
    approval('1'),
    approval('2', { currentNodeOrder: 1 }),
    approval('3', { businessType: 'PAYMENT' }),
    approval('4', { status: 'APPROVED' }),
    approval('5'),
    approval('6'),
  ];
  const others = { approverUserId: 'colleague' };
  // Spreading the string gives one task for each of the ids 1 to 4.
  const tasks = [...'1234'].map((id) => task(id)).concat(task('5', others));
  const { facts, message } = withWaitingApprovals(answer, approvals, tasks, 'me');
  expect(facts).toEqual([
    { label: '发票', value: '0' },
    { label: '合同', value: '1' },
    { label: '合同1', note: '合同', value: '待审批' },
  ]);
  expect(message).toBe('等您审批。 可前往「申请与审批」查看和处理。');
});

it('lists the first twenty', () => {
  const ids = Array.from({ length: 23 }, (_, nth) => String(nth));
  const approvals = ids.map((id) => approval(id));
  const tasks = ids.map((id) => task(id));
  const { facts, message } = withWaitingApprovals(answer, approvals, tasks, 'me');
  expect(facts[1]).toEqual({ label: '合同', value: '23' });
  // Two counts, one for each kind asked for, and 20 listed approvals; the count itself still says
  // 23.
  expect(facts).toHaveLength(22);
  expect(message).toMatch(/处理。 此处展示前20条。$/);
});
