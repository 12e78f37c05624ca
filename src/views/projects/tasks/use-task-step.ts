/*
 * Fits tasks to the shared dialog for steps: which steps a task offers, how it is read and how a
 * step is sent. CANCEL and TRASH are the two that need a reason.
 */
import {
  getProjectTaskApi,
  listTaskHistoryApi,
  runProjectTaskActionApi,
} from '@/api/projects/project-tasks';
import type { ProjectTaskRow } from '@/api/projects/project-tasks';
import type { PageWork } from '@/records/desktop/use-page-work';
import { toldAs } from '@/records/desktop/use-record-look';

import { taskSteps } from '../project-rights';
import { useExplainedStep } from '../use-explained-step';

/** A step in the life of a task */
export const useTaskStep = (work: PageWork) =>
  useExplainedStep<ProjectTaskRow>({
    explained: ['CANCEL', 'TRASH'],
    idOf: ({ task }) => task.id,
    offered: taskSteps,
    read: (id) => getProjectTaskApi(id).catch(toldAs('详细资料未加载，请刷新重试。')),
    readHistory: listTaskHistoryApi,
    reasonText: '请填写操作原因。',
    send: runProjectTaskActionApi,
    // Compared with the history to find out whether an unconfirmed step took place.
    updatedAt: ({ task }) => task.updatedAt,
    // Includes the project version, so a change elsewhere in the project also marks the task as
    // changed.
    versionOf: ({ projectVersion, task }) => `${projectVersion} ${task.version}`,
    work,
  });
