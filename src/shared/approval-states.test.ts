/*
 * Checks that a step can be decided when task, instance and user all fit, and not once one of them
 * differs.
 */
import { expect, it } from 'vitest';

import { isMyCurrentApprovalStep } from './approval-states';

it("offers a decision only on the user's own step while it is the current one", () => {
  const instance = { currentNodeOrder: 2, id: 'a', status: 'PENDING' } as const;
  const task = {
    approvalInstanceId: 'a',
    approverUserId: 'me',
    nodeOrder: 2,
    status: 'PENDING',
  } as const;
  expect(isMyCurrentApprovalStep(task, instance, 'me')).toBe(true);
  // Each case departs from the accepted one in a single point: step order, instance status,
  // instance id or user.
  const others = [
    isMyCurrentApprovalStep({ ...task, nodeOrder: 1 }, instance, 'me'),
    isMyCurrentApprovalStep(task, { ...instance, status: 'WITHDRAWN' }, 'me'),
    isMyCurrentApprovalStep(task, { ...instance, id: 'b' }, 'me'),
    isMyCurrentApprovalStep(task, instance, 'you'),
  ];
  expect(others).not.toContain(true);
});
