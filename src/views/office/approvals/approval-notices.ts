/*
 * Turns what was last read about an application into short notices telling a user why a task does
 * or does not wait for them. The functions are pure: they take a reading, or the vanished tasks
 * with their hand-offs, plus the user's id, and build a message with an optional detail. Where
 * there is nothing to explain the result is undefined, except after a refused step, which always
 * gets a notice. Hand-offs are put in order of time before the last one counts, and movedAway
 * settles for three of the four explanations whether the user gave the task up.
 */
import type { ApprovalHandoff, ApprovalInstance, ApprovalTask } from '@/api/workflow/approvals';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import { APPROVAL_TASK_STATUS_LABELS } from '@/shared/approval-states';

import {
  approvalTitleText,
  handoffDoneLabel,
  handoffKindLabel,
  handoffOperatorLabel,
  textOrUnavailable,
} from './approval-labels';
import { byTime, currentApprovalTask } from './approval-model';
import type { ApprovalAbilities, ApprovalRights } from './approval-model';

/** Why a task no longer waits for the user, or why it does now. */
export interface ApprovalNotice {
  detail?: string;
  message: string;
  type: 'info' | 'warning';
}

/** An application as it was read last. */
export interface ApprovalReading {
  handoffs: readonly ApprovalHandoff[];
  instance: ApprovalInstance;
  tasks: readonly ApprovalTask[];
}

/**
 * The caller reads hand-offs for this many tasks too; raised here alone, the extra tasks would
 * only get the general wording.
 */
const EXPLAINED = 3;
/**
 * Added only where a reading exists, because it tells the user that the page was refreshed.
 */
const REFRESHED = '，已为您刷新';

/** The last move of a task that the user held once and holds no longer. */
function movedAway(handoffs: readonly ApprovalHandoff[], taskId: string, selfId: string) {
  // After me → b and b → c the last move is b → c, so the first holder is told about c, who has
  // the task now. After me → b and b → me the task is back and there is nothing to tell.
  const moves = byTime(handoffs).filter((handoff) => handoff.taskId === taskId);
  const last = moves.at(-1);
  if (!last || last.toUserId === selfId) return undefined;
  // Looks through every move, not just the last, since the user may have let go several moves ago.
  // Somebody who never held the task gets nothing.
  return moves.some(({ fromUserId }) => fromUserId === selfId) ? last : undefined;
}

const story = (handoff: ApprovalHandoff, more = '') =>
  `${handoffOperatorLabel(handoff)}于 ${formatShanghaiDateTime(handoff.occurredAt)} ${handoffKindLabel(handoff.kind)}${more}。原因：${handoff.reason}`;

const awayNotice = (handoff: ApprovalHandoff): ApprovalNotice => ({
  detail: story(handoff),
  message: `这个节点${handoffDoneLabel(handoff.kind)}给${textOrUnavailable(handoff.toDisplayName)}，您不需要再处理。`,
  type: 'warning',
});

/** Stands above an application whose current task changed hands. */
export function explainApproverChange(
  reading: ApprovalReading | undefined,
  selfId: string,
): ApprovalNotice | undefined {
  if (!reading || !selfId) return undefined;
  const { handoffs, instance, tasks } = reading;
  const task = currentApprovalTask(instance, tasks);
  if (!task) return undefined;
  // Moves of other nodes don't count; only those of the task that is current now.
  const last = byTime(handoffs)
    .filter(({ taskId }) => taskId === task.id)
    .at(-1);
  if (!last) return undefined;
  if (task.approverUserId === selfId) {
    // The user is the approver, yet the last known move went to somebody else: the two don't fit
    // together, so no origin is claimed.
    if (last.toUserId !== selfId) return undefined;
    return {
      detail: story(last, `，原审批人${textOrUnavailable(last.fromDisplayName)}`),
      message: `这个节点${handoffDoneLabel(last.kind)}给您。`,
      type: 'info',
    };
  }
  // Asked before the applicant's case, so an applicant who also gave the task away reads that they
  // are done with it.
  const away = movedAway(handoffs, task.id, selfId);
  if (away) return awayNotice(away);
  if (instance.applicantUserId !== selfId) return undefined;
  return {
    detail: '申请继续审批中，无需重新提交。',
    message: `审批人已变更：第 ${task.nodeOrder} 节点改由${textOrUnavailable(task.approverDisplayName)}审批。`,
    type: 'info',
  };
}

/** Why the task that waits for the user offers no decision. */
export function explainLockedTask(
  reading: ApprovalReading | undefined,
  selfId: string,
  { approve, transfer }: Pick<ApprovalRights, 'approve' | 'transfer'>,
  { decide }: Pick<ApprovalAbilities, 'decide'>,
): ApprovalNotice | undefined {
  const task = reading && currentApprovalTask(reading.instance, reading.tasks);
  // Silent for everybody but the current approver, and for an approver who can approve.
  if (!selfId || task?.approverUserId !== selfId || approve) return undefined;
  if (!decide) {
    const detail = '请联系管理员为您开通审批权限，或改派给其他同事。';
    return { detail, message: '这个节点由您审批，但您没有审批权限。', type: 'warning' };
  }
  // The user may decide in general but not here. Whether they may transfer only changes the
  // advice, not the reason.
  return {
    detail: transfer ? '请转交给其他同事，或由管理员改派。' : '请由管理员改派给其他同事。',
    message: '您是这项业务的负责人，不能自己审批。',
    type: 'warning',
  };
}

/**
 * After the service refused a step because the task had moved on. Without a new reading the notice
 * does not claim one.
 */
export function explainHandledTask(
  reading: ApprovalReading | undefined,
  taskId: string,
  selfId: string,
): ApprovalNotice {
  if (!reading) return { message: '这个节点的状态已变化。', type: 'info' };
  const { handoffs, instance, tasks } = reading;
  // Comes before the look at the task: a withdrawn application is explained by the withdrawal even
  // if the task itself carries a decision.
  if (instance.status === 'WITHDRAWN') {
    const name = textOrUnavailable(instance.applicantDisplayName);
    return {
      detail: `申请人${name}已于 ${formatShanghaiDateTime(instance.completedAt)} 撤回申请${REFRESHED}。`,
      message: '这条申请已不需要您处理。',
      type: 'warning',
    };
  }
  const task = tasks.find(({ id }) => id === taskId);
  if (task?.status === 'APPROVED' || task?.status === 'REJECTED') {
    const at = formatShanghaiDateTime(task.decidedAt);
    const status = APPROVAL_TASK_STATUS_LABELS[task.status];
    // The step was refused although the decision is the user's own, so it was made elsewhere.
    if (task.approverUserId === selfId) {
      const detail = `${at} ${status}${REFRESHED}。`;
      return { detail, message: '您已在其他设备处理过这个节点。', type: 'info' };
    }
    const name = textOrUnavailable(task.approverDisplayName);
    return {
      detail: `${name}已于 ${at} 处理（${status}）${REFRESHED}，无需重复操作。`,
      message: '这个节点已由他人处理。',
      type: 'warning',
    };
  }
  // Reached by a task that is pending, canceled or not in the reading at all.
  const away = movedAway(handoffs, taskId, selfId);
  return away ? awayNotice(away) : { message: `这个节点的状态已变化${REFRESHED}。`, type: 'info' };
}

/** After the list was read again: what became of the tasks that are gone from it. */
export function explainVanishedTasks(
  vanished: readonly ApprovalTask[],
  /** Of each task's application, in the same order */
  handoffs: readonly (readonly ApprovalHandoff[])[],
  selfId: string,
): ApprovalNotice | undefined {
  if (vanished.length === 0) return undefined;
  // With four tasks gone the detail has three sentences, while the message still counts four.
  const detail = vanished.slice(0, EXPLAINED).map((task, nth) => {
    // Paired by position. A missing entry counts as no hand-offs and leads to the general wording.
    const away = movedAway(handoffs[nth] ?? [], task.id, selfId);
    const became = away
      ? `${handoffDoneLabel(away.kind)}给${textOrUnavailable(away.toDisplayName)}`
      : '已处理或已变更';
    return `“${approvalTitleText(task.approvalTitle)}”${became}。`;
  });
  return {
    detail: detail.join(''),
    message: `列表已更新：${vanished.length} 条申请已不需要您处理`,
    type: 'info',
  };
}
