/*
 * Gives the label and tone for the status of a project or a task. All three lookups share one
 * table of labels and differ only in their tones, with a separate set for tasks in a list.
 */
import { PROJECT_LABELS } from '@/api/projects/project-rules';
import { codeEntry } from '@/shared/crm-enum';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';

type Tones = Readonly<Record<string, SemanticTone>>;

const PROJECT_STATUS_TONES: Tones = {
  ACTIVE: 'success',
  ARCHIVED: 'neutral',
  COMPLETED: 'success',
  ON_HOLD: 'warning',
  PLANNING: 'info',
  TRASHED: 'neutral',
};

const TASK_STATUS_TONES: Tones = {
  CANCELLED: 'neutral',
  DOING: 'info',
  DONE: 'success',
  TODO: 'info',
  TRASHED: 'neutral',
};

/** Beside so many others, the tasks under way stand out. */
const LISTED_TASK_TONES: Tones = { ...TASK_STATUS_TONES, TODO: 'neutral' };

/**
 * Anything but a string is looked up as an empty code, and spaces around a code are dropped, so '
 * DONE ' is found as DONE.
 */
const entryOf = (status: unknown, tones: Tones): CrmEnumEntry =>
  codeEntry(typeof status === 'string' ? status.trim() : '', PROJECT_LABELS, tones);

export const projectStatusEntry = (status: unknown) => entryOf(status, PROJECT_STATUS_TONES);
export const taskStatusEntry = (status: unknown) => entryOf(status, TASK_STATUS_TONES);
export const listedTaskStatus = (status: unknown) => entryOf(status, LISTED_TASK_TONES);
