/*
 * Builds the cards that the phone lists show for applications, waiting tasks and handled tasks.
 * Both task cards start from the same base of title and status and then set their own fields.
 * Missing names and times go through the label helpers, so the functions here need no checks of
 * their own.
 */
import type { ApprovalInstance, ApprovalTask } from '@/api/workflow/approvals';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import type { RecordCard } from '@/records/mobile/list/record-card';

import {
  approvalBusinessTypeLabel,
  approvalNodeLabel,
  approvalStatusEntry,
  approvalTaskStatusEntry,
  approvalTitleText,
  handoffKindLabel,
  personLabel,
  textOrUnavailable,
  waitingTimeText,
} from '../approval-labels';

const timeField = (label: string, time: null | string | undefined) => ({
  label,
  numeric: true,
  value: formatShanghaiDateTime(time),
});

const nodeText = (task: ApprovalTask) =>
  `${approvalBusinessTypeLabel(task.businessType)} · ${approvalNodeLabel(task)}`;

export function applicationCard(instance: ApprovalInstance): RecordCard {
  const { businessType, currentNodeOrder, status, title } = instance;
  // A node order that is null or 0 reads as ended; 2 reads as "第 2 节点".
  const place = currentNodeOrder ? `第 ${currentNodeOrder} 节点` : '已结束';
  return {
    fields: [
      { label: '类型', value: `${approvalBusinessTypeLabel(businessType)} · ${place}` },
      ...(status === 'PENDING'
        ? [
            { label: '当前审批人', value: textOrUnavailable(instance.currentApproverDisplayName) },
            timeField('提交时间', instance.submittedAt),
          ]
        : [timeField('结束时间', instance.completedAt)]),
    ],
    status: approvalStatusEntry(status),
    tags: [],
    title,
  };
}

/** A task that waits: one's own, or with its approver anybody's. */
export function waitingTaskCard(
  task: ApprovalTask,
  selfId: string,
  { approver }: { approver: boolean },
): RecordCard {
  // An empty label means that the task was never handed on, and then the card has no tag.
  const moved = handoffKindLabel(task.lastHandoffKind);
  // The spread has to come first: the base brings an empty list of tags, which the one below
  // replaces.
  return {
    ...taskCard(task),
    fields: [
      { label: '当前节点', value: nodeText(task) },
      ...(approver
        ? [
            {
              label: '当前审批人',
              value: personLabel(task.approverDisplayName, task.approverUserId, selfId),
            },
          ]
        : []),
      {
        label: '申请人',
        value: personLabel(task.applicantDisplayName, task.applicantUserId, selfId),
      },
      { label: '已等待', value: waitingTimeText(task.submittedAt ?? task.createdAt) },
    ],
    tags: moved ? [{ label: moved }] : [],
  };
}

export function handledTaskCard(task: ApprovalTask): RecordCard {
  // A canceled task was not decided by anybody, so its time gets another label. Without a decision
  // time the creation time is shown.
  const canceled = task.status === 'CANCELED';
  return {
    ...taskCard(task),
    fields: [
      { label: '节点', value: nodeText(task) },
      { label: '申请人', value: textOrUnavailable(task.applicantDisplayName) },
      timeField(canceled ? '取消时间' : '处理时间', task.decidedAt ?? task.createdAt),
    ],
  };
}

/**
 * Defined below its users, which works because they run only after the module has loaded.
 */
const taskCard = ({ approvalTitle, status }: ApprovalTask) => ({
  status: approvalTaskStatusEntry(status),
  tags: [],
  title: approvalTitleText(approvalTitle),
});
