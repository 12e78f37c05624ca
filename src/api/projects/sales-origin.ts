import type { FollowUpSubjectType } from '../sales/follow-up-operations';
import { panelRequestClient } from '../request';

export type ProjectTaskStatus = 'BLOCKED' | 'CANCELLED' | 'DOING' | 'DONE' | 'TODO';

/** The sales record that a project was started from. */
export interface SalesOrigin {
  id: string;
  type: FollowUpSubjectType;
}

/** How far a task is that was started from a sales record. */
export interface SalesOriginTask {
  assignee?: null | string;
  completedAt?: null | string;
  completedBy?: null | string;
  completionNote?: null | string;
  dueAt?: null | string;
  goal?: null | string;
  projectName: string;
  status: ProjectTaskStatus;
  taskId: string;
  title: string;
}

export function getSalesOriginProgressApi({ id, type }: SalesOrigin): Promise<SalesOriginTask[]> {
  return panelRequestClient.get('/v1/projects/sales-origin/progress', {
    baseURL: '/crm-project',
    params: { type, id },
  });
}
