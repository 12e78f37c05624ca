/*
 * Counts the tasks of a project by status, lateness and person, and works out how much is done.
 * Trashed tasks are removed first, so no figure includes them, while cancelled ones stay in the
 * totals but not in the completion rate.
 */
import type {
  ProjectMemberStatistics,
  ProjectStatistics,
} from '../../../src/api/projects/projects';
import { isBlocked, isUnfinished } from './project-rules';
import type { StoredProject, StoredTask } from './stored-project';

/** Over all tasks of a project but those in the recycle bin */
export function projectStatistics(
  project: StoredProject,
  now: number,
  nameOf: (userId: string) => string,
): ProjectStatistics {
  const tasks = project.tasks.filter(({ status }) => status !== 'TRASHED');
  const members = project.members.map(({ userId }) => userId);
  // Members come first, even those without tasks, then assignees who are no longer members, so
  // that their tasks still show up under a name.
  const people = [...new Set([...members, ...tasks.map(({ assigneeUserId }) => assigneeUserId)])];
  const done = count(tasks, isDone);
  const cancelled = count(tasks, ({ status }) => status === 'CANCELLED');
  // With 4 tasks, 1 cancelled and 2 done, the rate is 2 of 3, or 67. If nothing is left to count
  // it is 0 instead of a division by zero.
  const counted = tasks.length - cancelled;
  return {
    blocked: count(tasks, (task) => isUnfinished(task) && isBlocked(project, task)),
    cancelled,
    completionRate: counted > 0 ? Math.round((done / counted) * 100) : 0,
    doing: count(tasks, ({ status }) => status === 'DOING'),
    done,
    members: people.map((userId): ProjectMemberStatistics => {
      const own = tasks.filter(({ assigneeUserId }) => assigneeUserId === userId);
      return {
        currentMember: members.includes(userId),
        done: count(own, isDone),
        name: nameOf(userId),
        overdue: count(own, isOverdue),
        total: own.length,
        userId,
      };
    }),
    overdue: count(tasks, isOverdue),
    todo: count(tasks, ({ status }) => status === 'TODO'),
    total: tasks.length,
  };

  function isOverdue(task: StoredTask): boolean {
    // Without a dueAt the comparison is with NaN and therefore false, so such a task is not
    // overdue.
    return isUnfinished(task) && Date.parse(task.dueAt ?? '') < now;
  }
}

const isDone = ({ status }: StoredTask) => status === 'DONE';
const count = (tasks: readonly StoredTask[], holds: (task: StoredTask) => boolean) =>
  tasks.filter(holds).length;
