/*
 * Serves the task routes of the signed-in user, and leaves storage and the rules of a task's life
 * to the shared task book. A route that names a task first fetches it through `book.own`, which
 * answers 404 for anybody else's. Routes that change a task then compare the revision that the
 * caller saw with the present one, and only then call the book. Answers that hold tasks pass
 * through `taskAnswer`, so that the stored extras stay inside.
 */
import type {
  DelegationMember,
  OfficeSubtaskCreate,
  OfficeSubtaskPage,
  OfficeTask,
  OfficeTaskCancellation,
  OfficeTaskCompletion,
  OfficeTaskCreate,
  OfficeTaskDelegation,
  OfficeTaskPage,
  OfficeTaskUpdate,
} from '../../../src/api/office/office-tasks';
import type { UnreadCount } from '../../../src/api/unread-counts';
import { shanghaiToday } from '../../../src/shared/date-range';
import { expectVersion } from '../../core/error';
import { pageOf } from '../../core/paging';
import type { Gateway } from '../../core/types';
import { taskAnswer } from './stored-task';
import { taskBook } from './task-book';

const path = '/crm-office/v1/office-tasks';
const readers = { pages: ['/office/tasks'] };
const writers = { ...readers, buttons: ['CRM_OFFICE_TASK_WRITE'] };

/** Everybody's own tasks. */
export function registerOfficeTasks(gateway: Gateway): void {
  const book = gateway.part(taskBook);

  /** What is overdue comes first, the longest time; all else stays as it is. */
  const lateSince = ({ dueAt, status }: OfficeTask) => {
    const late = status === 'OPEN' && dueAt && Date.parse(dueAt) < gateway.clock.now();
    // ISO strings in UTC sort by time, whatever offset the due time was written with:
    // `2026-03-01T08:00+08:00` becomes `2026-03-01T00:00:00.000Z`. Whatever is not late gets '9',
    // which sorts after such a date. Equal keys keep their order because the sort is stable, so
    // the rest stay newest first as the book gives them.
    return late ? new Date(dueAt).toISOString() : '9';
  };

  gateway.get<never, OfficeTaskPage>(
    path,
    ({ query, user }) => {
      // A filter that is absent or empty lets every task through; otherwise the value has to match
      // exactly.
      const asked = (name: string, value: string) => [null, '', value].includes(query.get(name));
      const found = book
        .of(user.id)
        .filter((task) => asked('status', task.status) && asked('priority', task.priority))
        .sort((one, other) => lateSince(one).localeCompare(lateSince(other)));
      const page = pageOf(found, query, 0);
      return { ...page, items: page.items.map(taskAnswer) };
    },
    readers,
  );

  gateway.get<never, UnreadCount>(
    `${path}/due-today-count`,
    ({ user }) => {
      // Both sides are turned into days in Shanghai, so the count does not depend on the server's
      // time zone. A task whose hour has already passed today still counts.
      const today = shanghaiToday(gateway.clock.now());
      const due = book
        .of(user.id)
        .filter(
          ({ dueAt, status }) =>
            status === 'OPEN' && dueAt && shanghaiToday(Date.parse(dueAt)) === today,
        );
      return { count: due.length };
    },
    readers,
  );

  gateway.get<never, { members: DelegationMember[] }>(
    `${path}/delegation-members`,
    ({ user }) => ({
      members: book.receivers(user).map(({ displayName, userId }) => ({ displayName, userId })),
    }),
    writers,
  );

  gateway.get<never, OfficeTask>(
    `${path}/:id`,
    ({ params, user }) => taskAnswer(book.own(params.id, user)),
    readers,
  );

  gateway.get<never, OfficeSubtaskPage>(
    `${path}/:id/subtasks`,
    ({ params, query, user }) => {
      const parent = book.own(params.id, user);
      const subtasks = book.subtasksOf(parent);
      const page = pageOf(subtasks, query, 0);
      return {
        ...page,
        items: page.items.map(taskAnswer),
        openCount: subtasks.filter(({ status }) => status === 'OPEN').length,
        parent: taskAnswer(parent),
      };
    },
    readers,
  );

  gateway.post<OfficeTaskCreate, OfficeTask>(
    path,
    ({ body, user }) => taskAnswer(book.add({ ...fieldsOf(body), ownerUserId: user.id })),
    writers,
  );

  gateway.post<OfficeSubtaskCreate, OfficeTask>(
    `${path}/:id/subtasks`,
    ({ body, params, user }) => {
      const parent = book.own(params.id, user);
      // Adding a subtask does not raise the parent's revision, so several can be added one after
      // another with the same expected number.
      expectVersion(parent.revision, body.expectedParentRevision);
      return taskAnswer(book.addSubtask(parent, fieldsOf(body)));
    },
    writers,
  );

  gateway.put<OfficeTaskUpdate, OfficeTask>(
    `${path}/:id`,
    ({ body, params, user }) => {
      const task = book.own(params.id, user);
      expectVersion(task.revision, body.expectedRevision);
      // The four fields are replaced together: a description that is left out becomes empty, a
      // priority NORMAL and a due time null.
      book.change(task, fieldsOf(body));
      return taskAnswer(task);
    },
    writers,
  );

  gateway.post<OfficeTaskCompletion, OfficeTask>(
    `${path}/:id/complete`,
    ({ body, params, user }) => {
      const task = book.own(params.id, user);
      expectVersion(task.revision, body.expectedRevision);
      book.complete(task, user);
      return taskAnswer(task);
    },
    writers,
  );

  gateway.post<OfficeTaskCancellation, OfficeTask>(
    `${path}/:id/cancel`,
    ({ body, params, user }) => {
      const task = book.own(params.id, user);
      expectVersion(task.revision, body.expectedRevision);
      book.cancel(task, body.reason);
      return taskAnswer(task);
    },
    writers,
  );

  gateway.post<OfficeTaskDelegation>(
    `${path}/:id/delegate`,
    ({ body, params, user }) => {
      const task = book.own(params.id, user);
      expectVersion(task.revision, body.expectedRevision);
      // Nothing is returned, as the task now belongs to somebody else and the sender can no longer
      // read it.
      book.delegate(task, user, body.targetUserId);
    },
    writers,
  );
}

/** No other field of a body reaches the book. */
const fieldsOf = ({
  description,
  dueAt,
  priority,
  title,
}: OfficeTaskCreate | OfficeTaskUpdate) => ({
  description,
  dueAt,
  priority,
  title,
});
