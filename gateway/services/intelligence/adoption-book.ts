/*
 * Keeps the record of each suggested action that a user took over, and ties it to a task in the
 * task book. Adopting checks the insight, stores the adoption under its request id and then tries
 * to make the task. While the office is closed the adoption stays without a task, and a later
 * makeTask call supplies it. Answers are put together from the adoption and the present state of
 * its task.
 */
import type { ActionAdoption } from '../../../src/api/agent/intelligence';
import { conflict, forbidden, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { taskBook } from '../office-tasks/task-book';
import { insightBook } from './insight-book';

export interface StoredAdoption extends Pick<
  ActionAdoption,
  'actionIndex' | 'note' | 'outcome' | 'priority' | 'requestId' | 'revision' | 'title'
> {
  customerId: string;
  dueAt: string;
  insightId: string;
  taskId?: string;
  userId: string;
}

type NewAdoption = Pick<
  StoredAdoption,
  'actionIndex' | 'dueAt' | 'insightId' | 'requestId' | 'title'
>;

/** Actions of analyses that users took over as their own tasks, by the request that did it */
export function adoptionBook(gateway: Gateway) {
  const { customers } = gateway.part(customerBook);
  const insights = gateway.part(insightBook);
  const tasks = gateway.part(taskBook);
  const adoptions = new Map<string, StoredAdoption>();
  /** False while no tasks can be made: what is adopted meanwhile waits for one. */
  const office = { open: true };

  return { adopt, adoptions, answerOf, makeTask, office, own };

  function own(requestId: string | undefined, user: GatewayUser): StoredAdoption {
    const found = adoptions.get(requestId ?? '');
    // An unknown request and one of another user end in the same error, so the answer does not
    // tell which it was.
    if (found?.userId !== user.id) throw notFound('没有该采纳请求的回执。');
    return found;
  }

  function adopt(wanted: NewAdoption, user: GatewayUser): StoredAdoption {
    const stored = insights.insight(wanted.insightId, user);
    const { canAdopt, customerId } = insights.answerOf(stored, user);
    if (!canAdopt) throw forbidden();
    // An analysis that is still running has no actions yet and ends here as well.
    if (!insights.analysisOf(stored)?.actions[wanted.actionIndex]) throw notFound('没有这项行动。');
    const isSame = ({ actionIndex, insightId, userId }: StoredAdoption) =>
      userId === user.id && insightId === wanted.insightId && actionIndex === wanted.actionIndex;
    // The request id plays no part in this comparison: a second request for the same action by the
    // same user is a conflict.
    if ([...adoptions.values()].some(isSame)) throw conflict('该行动已采纳为您的待办。');
    const taken: StoredAdoption = {
      ...wanted,
      customerId,
      note: '',
      outcome: 'UNASSESSED',
      priority: 50,
      revision: 1,
      userId: user.id,
    };
    // Stored before the task is made, so that the adoption exists even when makeTask returns
    // without one.
    adoptions.set(taken.requestId, taken);
    makeTask(taken);
    return taken;
  }

  /** Once, however often it is asked for */
  function makeTask(stored: StoredAdoption): void {
    if (stored.taskId || !office.open) return;
    const { customerId, dueAt, requestId, title, userId } = stored;
    const task = tasks.add({
      description: `来自沟通洞察：${customers.get(customerId)?.name ?? ''}`,
      dueAt,
      ownerUserId: userId,
      subject: `insight-action ${requestId}`,
      title,
    });
    // Set only after the task was added; from then on the guard above stops a second one.
    stored.taskId = task.id;
  }

  function answerOf(stored: StoredAdoption): ActionAdoption {
    const { customerId, insightId, userId, ...answer } = stored;
    const task = tasks.find(stored.taskId ?? '');
    // A task that exists overrides the stored title and due date, so edits made to the task show
    // up here.
    return {
      ...answer,
      ...(task && { dueAt: task.dueAt ?? undefined, title: task.title }),
      explanation: '进展以“我的任务”中的状态为准；完成不代表业务结果。',
      message: task ? '待办已建立，可在“我的任务”查看。' : '办公服务正在建立待办，请稍后核对。',
      taskState: task?.status ?? 'PENDING',
    };
  }
}
