/*
 * Sets up the generic explained step for projects: which actions are explained, what a transfer
 * must have first, and how an action is sent. The chosen next owner is kept beside the step's own
 * state, so clearing has to empty both.
 */
import { ref } from 'vue';

import { getProjectApi, listProjectHistoryApi, runProjectActionApi } from '@/api/projects/projects';
import type { ProjectRecord } from '@/api/projects/projects';
import type { PageWork } from '@/records/desktop/use-page-work';
import { toldAs } from '@/records/desktop/use-record-look';

import { projectSteps } from '../project-rights';
import { useExplainedStep } from '../use-explained-step';

/** A step in the life of a project, which only its owner takes */
export function useProjectStep(work: PageWork) {
  /** The next owner of a project that is handed over */
  const ownerId = ref('');
  const step = useExplainedStep<ProjectRecord>({
    explained: ['ARCHIVE', 'PAUSE', 'TRASH'],
    fault: (action) => (action === 'TRANSFER' && !ownerId.value ? '请选择项目内的新负责人。' : ''),
    idOf: ({ project }) => project.id,
    offered: projectSteps,
    read: (id) => getProjectApi(id).catch(toldAs('项目资料未加载，请刷新。')),
    readHistory: listProjectHistoryApi,
    reasonText: '请填写本次操作原因。',
    // The version goes along with the action as the project was read; an empty owner is sent as
    // undefined.
    send: ({ project: { id, version } }, action, reason) =>
      runProjectActionApi(id, action, version, reason, ownerId.value || undefined),
    updatedAt: ({ project }) => project.updatedAt,
    versionOf: ({ project }) => String(project.version),
    work,
  });

  // `clear` stands after the spread so that it replaces the step's own.
  return { ...step, clear, ownerId };

  function clear() {
    step.clear();
    ownerId.value = '';
  }
}
