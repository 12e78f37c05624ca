/*
 * Hands the one gateway to four registrations in turn, so that a single call of registerApprovals
 * sets up approvals on it.
 */
import type { Gateway } from '../../core/types';
import { registerApprovalInsights } from './approval-insights';
import { registerApprovalRecords } from './approval-records';
import { registerApprovalTasks } from './approval-tasks';
import { registerWorkflowDefinitions } from './workflow-definitions';

export function registerApprovals(gateway: Gateway): void {
  registerApprovalRecords(gateway);
  registerApprovalTasks(gateway);
  registerApprovalInsights(gateway);
  registerWorkflowDefinitions(gateway);
}
