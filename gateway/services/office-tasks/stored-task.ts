import type { OfficeTask } from '../../../src/api/office/office-tasks';

export interface StoredTask extends OfficeTask {
  createdAt: string;
  /** The business matter that it was made for, in the words of the service that made it. */
  subject?: string;
}

/** A task as its owner sees it. */
export const taskAnswer = ({ createdAt: _, subject: __, ...task }: StoredTask): OfficeTask => task;
