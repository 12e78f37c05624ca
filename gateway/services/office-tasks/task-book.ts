import type { OfficeTaskPayload } from '../../../src/api/office/office-tasks';
import type { Member } from '../../core/directory';
import { conflict, invalid, notFound } from '../../core/error';
import { receiversOn } from '../../core/page-rights';
import { textOf } from '../../core/text-of';
import type { Gateway, GatewayUser } from '../../core/types';
import { notificationBook } from '../notifications';
import type { StoredTask } from './stored-task';
import { checkedTask } from './task-fields';
import { seedTasks } from './task-seed';

type NewTask = Partial<OfficeTaskPayload> &
  Pick<StoredTask, 'ownerUserId' | 'parentTaskId' | 'subject'>;

/**
 * The one book of everybody's tasks; their reminders and what is due today follow from it. Other
 * services put their own in with a `subject`, by which they find the open one again.
 */
export function taskBook(gateway: Gateway) {
  const tasks = new Map(seedTasks(gateway).map((task) => [task.id, task]));
  /** Told of every task that somebody else has got, as it was before: what it is about may have to go along. */
  const followers: ((task: StoredTask, user: GatewayUser, ownerUserId: string) => void)[] = [];
  /** Told of every task that was done */
  const completions: ((task: StoredTask, user: GatewayUser) => void)[] = [];

  return {
    add,
    addSubtask,
    cancel,
    change,
    complete,
    completions,
    delegate,
    find: (id: string) => tasks.get(id),
    followers,
    handOver,
    of,
    openAbout,
    own,
    receivers,
    subtasksOf,
  };

  /** A user's own tasks and subtasks, the newest first. */
  function of(ownerUserId: string): StoredTask[] {
    return [...tasks.values()].filter((task) => task.ownerUserId === ownerUserId).reverse();
  }

  /** The open task about a matter, whoever has it by now. */
  function openAbout(subject: string): StoredTask | undefined {
    return [...tasks.values()].find((task) => task.subject === subject && task.status === 'OPEN');
  }

  /** Anybody else's task does not exist for the user. */
  function own(id: string | undefined, user: GatewayUser): StoredTask {
    const task = tasks.get(id ?? '');
    if (task?.ownerUserId !== user.id) throw notFound();
    return task;
  }

  /** The oldest first, as they are worked through. */
  function subtasksOf({ id }: StoredTask): StoredTask[] {
    return [...tasks.values()].filter(({ parentTaskId }) => parentTaskId === id);
  }

  function add({ ownerUserId, parentTaskId, subject, ...sent }: NewTask): StoredTask {
    const createdAt = gateway.clock.iso();
    const task: StoredTask = {
      ...checkedTask(sent),
      createdAt,
      id: crypto.randomUUID(),
      ownerUserId,
      ...(parentTaskId && { parentTaskId }),
      revision: 1,
      status: 'OPEN',
      ...(subject && { subject }),
      updatedAt: createdAt,
    };
    tasks.set(task.id, task);
    return task;
  }

  function addSubtask(parent: StoredTask, sent: Partial<OfficeTaskPayload>): StoredTask {
    expectOpen(parent);
    if (parent.parentTaskId) throw conflict('子任务下不能再建子任务。');
    return add({ ...sent, ownerUserId: parent.ownerUserId, parentTaskId: parent.id });
  }

  function change(task: StoredTask, sent: Partial<OfficeTaskPayload>): void {
    expectOpen(task);
    move(task, checkedTask(sent));
  }

  function complete(task: StoredTask, user: GatewayUser): void {
    expectOpen(task);
    expectSubtasksClosed(task);
    move(task, { status: 'COMPLETED' });
    for (const tell of completions) tell(task, user);
  }

  function cancel(task: StoredTask, sent: unknown): void {
    expectOpen(task);
    expectSubtasksClosed(task);
    const cancelReason = textOf(sent);
    if (!cancelReason || cancelReason.length > 1000) {
      throw invalid({ reason: '请填写1至1000字的取消原因。' });
    }
    move(task, { cancelReason, status: 'CANCELLED' });
  }

  /** Who can take over a task. */
  function receivers(user: GatewayUser): Member[] {
    return receiversOn(gateway, user, '/office/tasks');
  }

  /** The task belongs to the colleague from now on, who is told about it. */
  function delegate(task: StoredTask, user: GatewayUser, targetUserId: unknown): void {
    expectOpen(task);
    if (task.parentTaskId) throw conflict('子任务不能单独委派。');
    if (subtasksOf(task).length > 0) throw conflict('含子任务的任务暂不能委派。');
    const target = receivers(user).find(({ userId }) => userId === targetUserId);
    if (!target) throw invalid({ targetUserId: '请选择本部门或下级部门的成员。' });
    handOver(task, user, target.userId);
  }

  /** With its subtasks, which would keep it open; its new owner is told about it. */
  function handOver(task: StoredTask, user: GatewayUser, ownerUserId: string): void {
    const before = { ...task };
    for (const one of [task, ...subtasksOf(task)]) move(one, { ownerUserId });
    for (const follow of followers) follow(before, user, ownerUserId);
    gateway.part(notificationBook).tell(user.id, [ownerUserId], {
      category: 'TASK',
      targetPath: `/office/tasks?taskId=${task.id}`,
      title: `任务“${task.title}”已分配给您`,
    });
  }

  function expectSubtasksClosed(task: StoredTask): void {
    if (subtasksOf(task).some(({ status }) => status === 'OPEN')) {
      throw conflict('请先完成或取消全部子任务。');
    }
  }

  function move(task: StoredTask, changes: Partial<StoredTask>): void {
    Object.assign(task, changes);
    task.revision += 1;
    task.updatedAt = gateway.clock.iso();
  }
}

function expectOpen({ status }: StoredTask): void {
  if (status !== 'OPEN') throw conflict('任务已完成或已取消，不能再修改。');
}
