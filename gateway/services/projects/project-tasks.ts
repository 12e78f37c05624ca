/*
 * Finds, checks and changes the tasks inside stored projects, and works out their reminders. A
 * write to an existing task starts with allowed, which finds the task, compares versions and
 * checks the action; its result then goes to change or step, which do not repeat that check. Both
 * end in move, which raises the version and adds to the history, whereas note only adds to the
 * history. The stored objects are altered in place, so every check that can throw runs before the
 * first assignment.
 */
import { PROJECT_WAITS } from '../../../src/api/projects/project-rules';
import type {
  ProjectTaskReminder,
  ProjectTaskRow,
  ProjectTaskStatus,
  ProjectTaskWrite,
} from '../../../src/api/projects/project-tasks';
import { conflict, expectVersion, forbidden, invalid, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { notificationBook } from '../notifications';
import { tellOfChange } from '../owner-news';
import { projectBook } from './project-book';
import { checkedTask, checkedText } from './project-fields';
import {
  isAwaited,
  isBlocked,
  isUnderWay,
  isUnfinished,
  manages,
  taskActions,
} from './project-rules';
import type { StoredMember, StoredProject, StoredTask } from './stored-project';

/**
 * RESTORE and REOPEN are absent because their target depends on the task; step works it out.
 */
const steps: Readonly<Record<string, ProjectTaskStatus>> = {
  CANCEL: 'CANCELLED',
  COMPLETE: 'DONE',
  START: 'DOING',
  TRASH: 'TRASHED',
};
/**
 * These need a reason, and are refused while an unfinished task depends on this one.
 */
const explained = ['CANCEL', 'TRASH'];
/** What an assignee hears of when somebody else does it */
const told: Readonly<Record<string, string>> = {
  CANCEL: '取消',
  REOPEN: '重新打开',
  RESTORE: '恢复',
  TRASH: '移入回收站',
};

/** A task with the project that it belongs to, and what its reader is there */
export interface FoundTask {
  member: StoredMember;
  project: StoredProject;
  task: StoredTask;
}

/** The tasks within the projects */
export function projectTasks(gateway: Gateway) {
  const book = gateway.part(projectBook);

  return { add, allowed, answerOf, change, dueReminders, find, note, remind, step };

  function answerOf({ member, project, task }: FoundTask): ProjectTaskRow {
    // Takes the lists, the reminder and the earlier status out, so that a row carries only the
    // remaining fields.
    const { attachments, comments, history, reminder, statusBefore, ...fields } = task;
    return {
      actions: taskActions(project, task, member),
      blocked: isBlocked(project, task),
      projectVersion: project.version,
      task: { ...fields, assigneeName: book.nameOf(task.assigneeUserId) },
    };
  }

  function find(id: string | undefined, user: GatewayUser): FoundTask {
    const project = book.of(user).find(({ tasks }) => tasks.some((task) => task.id === id));
    const task = project?.tasks.find((one) => one.id === id);
    const member = project && book.memberOf(project, user);
    // Trashed tasks exist only for those who manage the project. Everybody else gets the same
    // error as for an unknown id, and so does somebody who is no member.
    const hidden = task?.status === 'TRASHED' && !manages(member?.role);
    if (!task || !member || hidden) throw notFound('任务不存在，或您不是项目成员。');
    return { member, project, task };
  }

  /** The same for a write, which names the versions that its writer saw. */
  function allowed(
    id: string | undefined,
    user: GatewayUser,
    action: string,
    seen: { project: unknown; task?: unknown },
  ): FoundTask {
    const found = find(id, user);
    // Versions come first, so that a writer with an old view hears of that and not of an action
    // that has meanwhile become impossible. The task's version is compared only when one was
    // given.
    expectVersion(found.project.version, seen.project);
    if (seen.task !== undefined) expectVersion(found.task.version, seen.task);
    // taskActions leaves out CANCEL and TRASH for an awaited task as well; testing it here gives
    // the specific reason instead of the general refusal below.
    if (explained.includes(action) && isAwaited(found.project, found.task)) {
      throw conflict(PROJECT_WAITS.CANCEL);
    }
    if (!answerOf(found).actions.includes(action)) {
      throw forbidden('您的项目角色、项目状态或前置任务不允许此操作。');
    }
    return found;
  }

  function add(
    project: StoredProject,
    user: GatewayUser,
    sent: Partial<ProjectTaskWrite>,
  ): StoredTask {
    const member = book.memberOf(project, user);
    if (!isUnderWay(project) || !member || member.role === 'VIEWER') {
      throw forbidden('您的项目角色或项目状态不允许新增任务。');
    }
    // Compares the assignee as sent, so a member who does not manage the project has to name
    // themselves.
    expectOwnWork(member, sent.assigneeUserId);
    const fields = checkedTask(project, sent);
    expectPresent(fields.assigneeUserId);
    const task: StoredTask = {
      ...fields,
      attachments: [],
      comments: [],
      history: [book.newEntry(user, 'TASK_CREATE')],
      id: crypto.randomUUID(),
      status: 'TODO',
      updatedAt: gateway.clock.iso(),
      version: 1,
    };
    project.tasks.push(task);
    tellAssignee(project, task, user);
    return task;
  }

  // The sent fields replace the old ones as a whole: a description that is left out becomes empty
  // and a missing dueAt becomes null.
  function change(
    { member, project, task }: FoundTask,
    user: GatewayUser,
    sent: Partial<ProjectTaskWrite>,
  ): void {
    expectOwnWork(member, sent.assigneeUserId);
    const fields = checkedTask(project, sent, task);
    const passesOn = fields.assigneeUserId !== task.assigneeUserId;
    // Asked only when the assignee changes, so that other fields can still be edited after the
    // assignee has stopped working here.
    if (passesOn) expectPresent(fields.assigneeUserId);
    // Whoever has it now has read nothing of it.
    if (passesOn || fields.dueAt !== task.dueAt) task.reminder = undefined;
    // Has to follow the comparisons above, which need the old assignee and dueAt.
    Object.assign(task, fields);
    move(task, user, 'TASK_EDIT');
    if (passesOn) tellAssignee(project, task, user);
  }

  function expectPresent(userId: string): void {
    if (!book.worksHere(userId)) throw invalid({ assigneeUserId: '该成员已离职，请另选负责人。' });
  }

  function tellAssignee(
    { id, name }: StoredProject,
    { assigneeUserId, id: taskId, title }: StoredTask,
    by: GatewayUser,
  ): void {
    gateway.part(notificationBook).tell(by.id, [assigneeUserId], {
      category: 'TASK',
      targetPath: `/projects/tasks?projectId=${id}&taskId=${taskId}`,
      title: `项目“${name}”的任务“${title}”已分配给您`,
    });
  }

  function step(
    { project, task }: FoundTask,
    user: GatewayUser,
    action: string,
    sent: unknown,
  ): void {
    const reason = checkedText(sent, 'reason', 1000);
    // A reason of nothing but spaces counts as missing.
    if (explained.includes(action) && !reason.trim()) {
      throw invalid({ reason: '请填写操作原因。' });
    }
    const before = task.status;
    const reopened = before === 'DONE' ? 'DOING' : 'TODO';
    const restored = task.statusBefore ?? 'TODO';
    task.status = steps[action] ?? (action === 'RESTORE' ? restored : reopened);
    task.statusBefore = before;
    move(task, user, `TASK_${action}`, reason);
    // START and COMPLETE have no wording in told, so they end here without a message.
    const done = told[action];
    if (!done) return;
    // Only those who manage the project still find it in the recycle bin.
    const place = task.status === 'TRASHED' ? '' : `&taskId=${task.id}`;
    const targetPath = `/projects/tasks?projectId=${project.id}${place}`;
    const { assigneeUserId: ownerUserId, title: name } = task;
    tellOfChange(gateway, user, { done, name, noun: '项目任务', ownerUserId, targetPath });
  }

  /** A comment, a file or a reminder leaves the task as it is. */
  function note(task: StoredTask, user: GatewayUser, action: string): void {
    task.history.unshift(book.newEntry(user, action));
  }

  // Call it once for each change: the raised version is how allowed notices that another writer's
  // view is old. New entries go to the front of the history.
  function move(task: StoredTask, user: GatewayUser, action: string, reason = ''): void {
    task.version += 1;
    task.updatedAt = gateway.clock.iso();
    task.history.unshift(book.newEntry(user, action, reason));
  }

  /** The user's own tasks of which the reminder is due and has not been read */
  function dueReminders(project: StoredProject, user: GatewayUser): ProjectTaskReminder[] {
    const member = book.memberOf(project, user);
    if (!member || !isUnderWay(project)) return [];
    const now = gateway.clock.now();
    return project.tasks
      .filter((task) => task.assigneeUserId === user.id && isUnfinished(task) && isDue(task, now))
      .map((task) => ({
        level: Date.parse(task.dueAt ?? '') < now ? 'OVERDUE' : 'DUE_SOON',
        record: answerOf({ member, project, task }),
      }));
  }

  /** Read before the task is due, it reminds once more as soon as it is late. */
  function remind(task: StoredTask, user: GatewayUser, snoozedUntil: null | string): void {
    const isLate = Date.parse(task.dueAt ?? '') < gateway.clock.now();
    // A snooze lasts until the chosen time. Otherwise a reminder read early stays quiet until
    // dueAt, and one read late gets null and stays quiet until change clears it for a new assignee
    // or dueAt.
    task.reminder = { quietUntil: snoozedUntil ?? (isLate ? null : task.dueAt) };
    note(task, user, snoozedUntil ? 'REMINDER_SNOOZE' : 'REMINDER_ACK');
  }
}

/**
 * Before the first reading the lead time decides: due at 18:00 with 24 hours, it reminds from
 * 18:00 the day before, and with 0 hours from dueAt itself. After a reading only quietUntil
 * counts.
 */
function isDue({ dueAt, reminder, reminderHours }: StoredTask, now: number): boolean {
  const due = Date.parse(dueAt ?? '') - reminderHours * 60 * 60 * 1000;
  if (!reminder) return due <= now;
  return reminder.quietUntil !== null && Date.parse(reminder.quietUntil) <= now;
}

/**
 * In an edit this also keeps members who do not manage the project from handing their own task to
 * somebody else.
 */
function expectOwnWork({ role, userId }: StoredMember, assigneeUserId: unknown): void {
  if (!manages(role) && assigneeUserId !== userId) {
    throw invalid({ assigneeUserId: '成员只能维护本人任务。' });
  }
}
