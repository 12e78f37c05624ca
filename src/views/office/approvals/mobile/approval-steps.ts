import type { ApprovalTask, ApprovalTaskStatus } from '@/api/workflow/approvals';
import type { Step, StepState } from '@/components/state/step';
import type { CrmEnumEntry } from '@/shared/crm-enum';

import { approvalTaskStatusEntry } from '../approval-labels';

export interface ApprovalStep extends Step {
  /** Whose turn it is or was */
  line: string;
  tag: CrmEnumEntry;
}

const STATES: Readonly<Record<ApprovalTaskStatus, StepState>> = {
  APPROVED: 'done',
  CANCELED: 'stopped',
  PENDING: 'here',
  REJECTED: 'refused',
};

export function approvalTaskStep(
  task: ApprovalTask,
  texts: Pick<ApprovalStep, 'comment' | 'label' | 'line' | 'note'>,
): ApprovalStep {
  const tag = approvalTaskStatusEntry(task.status);
  return {
    ...texts,
    key: task.id,
    number: task.nodeOrder,
    state: STATES[task.status] ?? 'ahead',
    stateText: tag.label,
    tag,
  };
}
