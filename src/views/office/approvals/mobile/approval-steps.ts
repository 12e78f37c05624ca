/*
 * Maps the timeline of an application to the steps that the phone shows. A task becomes a numbered
 * step whose state follows its status; a hand-off becomes an unnumbered step in the state "moved".
 * Order and length of the timeline are kept, so sorting is up to whoever built it.
 */
import type { ApprovalTask, ApprovalTaskStatus } from '@/api/workflow/approvals';
import type { ListedStep, StepState } from '@/components/state/step';
import type { CrmEnumEntry } from '@/shared/crm-enum';

import { formatShanghaiDateTime } from '@/shared/shanghai-time';

import {
  approvalNodeLabel,
  approvalTaskStatusEntry,
  approvalTaskTimeText,
  handoffDoneLabel,
  handoffOperatorLabel,
  personLabel,
} from '../approval-labels';
import type { TimelineEntry } from '../approval-model';

export interface ApprovalStep extends ListedStep {
  /** Whose turn it is or was */
  line: string;
  tag: CrmEnumEntry;
}

/**
 * The type demands an entry for each known status, so a new one can't be forgotten here.
 */
const STATES: Readonly<Record<ApprovalTaskStatus, StepState>> = {
  APPROVED: 'done',
  CANCELED: 'stopped',
  PENDING: 'here',
  REJECTED: 'refused',
};

/**
 * The caller supplies the wording, while key, number, state and tag come from the task. A status
 * outside the table falls back to "ahead".
 */
export function approvalTaskStep(
  task: ApprovalTask,
  texts: Pick<ApprovalStep, 'comment' | 'label' | 'line' | 'note'>,
): ApprovalStep {
  const tag = approvalTaskStatusEntry(task.status);
  return {
    ...texts,
    key: task.id,
    number: task.nodeOrder,
    state: STATES[task.status] ?? 'ahead',
    stateText: tag.label,
    tag,
  };
}

/** Tasks and hand-offs of an application, as its detail tells them. */
export function timelineSteps(timeline: readonly TimelineEntry[], selfId: string): ApprovalStep[] {
  return timeline.map((entry) => {
    if (entry.kind === 'task') {
      const { task } = entry;
      return approvalTaskStep(task, {
        comment: task.decisionComment ?? undefined,
        label: approvalNodeLabel(task),
        line: personLabel(task.approverDisplayName, task.approverUserId, selfId),
        note: approvalTaskTimeText(task, selfId),
      });
    }
    // The entry's own key is used, as one task can be handed on several times and its id would
    // repeat.
    const { handoff, key } = entry;
    const { fromDisplayName, fromUserId, kind, occurredAt, reason, toDisplayName, toUserId } =
      handoff;
    const label = handoffDoneLabel(kind);
    // Reads as giver → receiver, with the user's own id passed along so that either side can be
    // recognised as the user.
    const people = [
      personLabel(fromDisplayName, fromUserId, selfId),
      personLabel(toDisplayName, toUserId, selfId),
    ];
    // The tag is put together by hand, because a hand-off has no task status to look one up with.
    return {
      comment: `原因：${reason}`,
      key,
      label: approvalNodeLabel(handoff),
      line: people.join(' → '),
      note: `${formatShanghaiDateTime(occurredAt)} · ${handoffOperatorLabel(handoff)}`,
      state: 'moved',
      stateText: label,
      tag: { description: `状态为“${label}”。`, known: true, label, semantic: 'neutral' },
    };
  });
}
