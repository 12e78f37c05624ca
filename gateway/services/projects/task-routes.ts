/*
 * Serves the HTTP routes for tasks inside projects. The handlers hold little logic: each finds its
 * project or task for the asking user through the project book or the task part, and then hands
 * the work on. Writes also pass along or compare the versions the client last saw, so a change
 * made in between can be noticed. Task rows go out through answerOf, which needs the member and
 * project beside the task.
 */
import type {
  ProjectTaskReminder,
  ProjectTaskRow,
  ProjectTaskWrite,
  TaskDependencyCandidate,
} from '../../../src/api/projects/project-tasks';
import type { Page, ProjectHistoryEntry } from '../../../src/api/projects/projects';
import { asked } from '../../core/asked';
import { expectVersion, forbidden } from '../../core/error';
import { pageOf } from '../../core/paging';
import type { Gateway } from '../../core/types';
import { projectBook } from './project-book';
import { isUnfinished, manages } from './project-rules';
import { projectTasks } from './project-tasks';
import type { StoredTask } from './stored-project';
import { registerTaskNotes } from './task-notes';

const root = '/crm-project/v1/projects';
const readers = { pages: ['/projects/tasks'] };
/**
 * Spreading readers keeps the page requirement the same for reads and writes, and adds a button on
 * top.
 */
const writers = { ...readers, buttons: ['CRM_PROJECT_TASK_WRITE'] };
const reminded = { ...readers, buttons: ['CRM_PROJECT_REMINDER'] };

interface TaskStep {
  expectedProjectVersion: number;
  expectedVersion: number;
  reason: string;
}
interface ReminderAnswer {
  acknowledged: boolean;
  expectedTaskVersion: number;
  snoozeUntil: null | string;
}

/** The work within the projects */
export function registerProjectTasks(gateway: Gateway): void {
  const book = gateway.part(projectBook);
  const work = gateway.part(projectTasks);
  registerTaskNotes(gateway);

  gateway.get<never, ProjectTaskRow>(
    `${root}/tasks/:taskId`,
    ({ params, user }) => work.answerOf(work.find(params.taskId, user)),
    readers,
  );

  gateway.put<ProjectTaskWrite, ProjectTaskRow>(
    `${root}/tasks/:taskId`,
    ({ body, params, user }) => {
      // The same body type serves creation, where no task version exists yet, so expectedVersion
      // can be absent and gets a fallback here.
      const seen = { project: body.expectedProjectVersion, task: body.expectedVersion ?? '' };
      // The check for EDIT comes before the change, and the answer is built from the same found
      // object afterwards, so change has to update that object in place.
      const found = work.allowed(params.taskId, user, 'EDIT', seen);
      work.change(found, user, body);
      return work.answerOf(found);
    },
    writers,
  );

  gateway.post<TaskStep>(
    `${root}/tasks/:taskId/actions/:action`,
    ({ body, params: { action = '', taskId }, user }) => {
      const seen = { project: body.expectedProjectVersion, task: body.expectedVersion };
      // The action from the path goes both to the check and to the step, so what was checked is
      // what is carried out.
      work.step(work.allowed(taskId, user, action, seen), user, action, body.reason);
    },
    writers,
  );

  gateway.get<never, ProjectHistoryEntry[]>(
    `${root}/tasks/:taskId/history`,
    ({ params, user }) => book.historyOf(work.find(params.taskId, user).task),
    readers,
  );

  gateway.post<ReminderAnswer>(
    `${root}/tasks/:taskId/reminder`,
    ({ body, params, user }) => {
      const { task } = work.find(params.taskId, user);
      expectVersion(task.version, body.expectedTaskVersion);
      // Only the assignee answers a reminder. The version is compared first, so a stale request
      // fails on that before the person is looked at.
      if (task.assigneeUserId !== user.id) throw forbidden();
      // An acknowledgement wins: it passes null even if snoozeUntil was sent as well.
      work.remind(task, user, body.acknowledged ? null : body.snoozeUntil);
    },
    reminded,
  );

  gateway.get<never, Page<ProjectTaskRow>>(
    `${root}/:id/tasks`,
    ({ params, query, user }) => {
      const { member, project } = book.own(params.id, user);
      const { is, names } = asked(query);
      // Trash is a separate view for those who manage the project. For anybody else trash stays
      // false, and trashed tasks are filtered out even when asked for by status.
      const trash = query.get('status') === 'TRASHED' && manages(member.role);
      // Since filter makes a new array, the sort leaves the order of project.tasks alone.
      const found = project.tasks
        .filter(
          (task) =>
            (task.status === 'TRASHED') === trash &&
            names(task.title, task.description) &&
            is('status', task.status) &&
            is('assignee', task.assigneeUserId),
        )
        .sort(nextFirst);
      // Paging comes before answerOf, so rows are built for the shown page alone.
      const page = pageOf(found, query);
      const items = page.items.map((task) => work.answerOf({ member, project, task }));
      return { ...page, items };
    },
    readers,
  );

  gateway.post<ProjectTaskWrite, ProjectTaskRow>(
    `${root}/:id/tasks`,
    ({ body, params, user }) => {
      const { member, project } = book.own(params.id, user);
      // A new task has no version of its own, so the project's is compared, and that before add
      // touches the project.
      expectVersion(project.version, body.expectedProjectVersion);
      return work.answerOf({ member, project, task: work.add(project, user, body) });
    },
    writers,
  );

  gateway.get<never, TaskDependencyCandidate[]>(
    `${root}/:id/dependencies`,
    ({ params, user }) =>
      book
        .own(params.id, user)
        .project.tasks.filter(({ status }) => status !== 'TRASHED')
        .map(({ dependencies, id, status, title }) => ({ dependencies, id, status, title })),
    readers,
  );

  gateway.get<never, Page<ProjectTaskReminder>>(
    `${root}/:id/reminders`,
    ({ params, query, user }) =>
      pageOf(work.dueReminders(book.own(params.id, user).project, user), query),
    readers,
  );
}

/** What is to be done stands before what is over, and what falls due first before the rest. */
function nextFirst(one: StoredTask, other: StoredTask): number {
  // A finished task against an unfinished one gives 1 and goes behind it; two of the same kind
  // give 0 and fall through to the due date.
  const over = Number(!isUnfinished(one)) - Number(!isUnfinished(other));
  // A task without a due date counts as '9', which as text stands behind a date such as
  // '2026-12-19'.
  return over || (one.dueAt ?? '9').localeCompare(other.dueAt ?? '9');
}
