import type { ProjectHistoryEntry, ProjectStatistics } from '@/api/projects/projects';

/** What a dialog shows of a project or a task */
export interface ShownLook {
  history?: readonly ProjectHistoryEntry[];
  statistics?: ProjectStatistics;
  /** Whose they are */
  subject: string;
}
