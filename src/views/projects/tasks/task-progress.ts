import type { ProjectTaskRow } from '@/api/projects/project-tasks';

export const progressText = ({ blocked }: Pick<ProjectTaskRow, 'blocked'>): string =>
  blocked ? '前置未完成' : '可推进';
