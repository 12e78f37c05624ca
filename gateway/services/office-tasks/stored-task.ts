import type { OfficeTask } from '../../../src/api/office/office-tasks';

export interface StoredTask extends OfficeTask {
  /** The business matter that it was made for, in the words of the service that made it. */
  subject?: string;
}

/** A task as its owner sees it. */
export const taskAnswer = ({ subject: _, ...task }: StoredTask): OfficeTask => task;
