import type { ProjectTaskRow } from '@/api/projects/project-tasks';

export const progressText = ({ blocked }: Pick<ProjectTaskRow, 'blocked'>): string =>
  blocked ? '前置未完成' : '可推进';

/** With the number of those that have to be done before */
export const taskDependencyText = ({
  blocked,
  task: { dependencies },
}: Pick<ProjectTaskRow, 'blocked' | 'task'>): string =>
  `${progressText({ blocked })}（${Array.isArray(dependencies) ? dependencies.length : 0}项）`;
