/*
 * Reads proposed owners for an unassigned record and sends the assignment to the one chosen,
 * together with a reason. Reading and writing share one step, whose busy state holds both back.
 * The order is generate, choose, assign: the command is built from the suggestions read, not from
 * the row as it is by then. A request whose outcome is open is kept and blocks new ones until it
 * is settled.
 */
import { computed, ref, shallowRef, watch } from 'vue';

import {
  getAssignmentOwnerHistoryApi,
  getAssignmentSuggestionsApi,
  isValidAssignmentSuggestions,
  submitAssignmentApi,
} from '@/api/sales/assignment-suggestions';
import type {
  AssignmentCandidate,
  AssignmentEntityType,
  AssignmentReceipt,
  AssignmentSuggestions,
} from '@/api/sales/assignment-suggestions';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { useKeptRequest } from '@/records/writes/use-kept-request';
import type { Identified } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';

import type { PendingAssignment } from './pending-assignment';

export interface AssignmentProps {
  administrator: boolean;
  /** The to-do that asks for an owner. */
  row: { entityId: string; entityType: string; factVersion?: string; label: string };
}

const READ_FAILED = '建议读取失败，请核对成员范围、所属维护按钮和未分配状态。';
/**
 * Assigning takes both the page and its button, so each kind of record names the two.
 */
const RIGHTS: Readonly<Record<AssignmentEntityType, { button: string; path: string }>> = {
  CUSTOMER: { button: 'CRM_CUSTOMER_WRITE', path: '/sales/customers' },
  LEAD: { button: 'CRM_LEAD_WRITE', path: '/sales/leads' },
};

/** Proposes owners and assigns the record to the chosen one. */
export function useAssignment(
  props: Readonly<AssignmentProps>,
  { onChanged, onRefused }: { onChanged: () => void; onRefused: () => void },
) {
  const step = useStep({ describe: () => READ_FAILED });
  const suggestions = shallowRef<AssignmentSuggestions>();
  const choosing = ref(false);
  const candidate = shallowRef<AssignmentCandidate>();
  const reason = ref('');

  const request = useKeptRequest<PendingAssignment, AssignmentReceipt>({
    key: 'assignment',
    // The request counts as done only if one history entry has both its id and the intended owner;
    // a later change of owner does not hide that entry.
    lookUp: async ({ command, entity, id, requestId }) => {
      const history = await getAssignmentOwnerHistoryApi(entity, id);
      return history.some(
        (entry) => entry.requestId === requestId && entry.newOwnerUserId === command.ownerUserId,
      );
    },
    onDone: () => {
      choosing.value = false;
      onChanged();
    },
    // The record went on; what was typed is confirmed on its new state.
    onRefused: () => {
      onRefused();
      void readSuggestions();
    },
    // A duplicate means that the service had carried out the first sending; otherwise the replay
    // is what took effect.
    replayed: ({ duplicate }) =>
      duplicate
        ? '已核对：上次的分配此前已生效。'
        : '上次的分配此前没有生效，现已按原内容生效一次。',
    send: submit,
    step,
    texts: {
      checkFailed: '原请求核对失败，请稍后重试核对。',
      discarded: '已放弃核对上次的分配。请到来源历史确认负责人后再操作。',
      missing: '尚未找到原请求的归属历史。可以按原请求再核对一次；不要创建另一个分配请求。',
      notStored: '无法保存请求核对信息，本次未发送。',
      refused: '资料、合法候选或权限已变化，请刷新后重新判断。',
      seeAlso: '上次分配是否已生效，请到来源历史核对负责人。',
      unconfirmed: '分配结果未确认，请核对原请求；不会自动再次分配。',
    },
  });
  const { busy, kept, notice } = request;

  // Whatever is not LEAD is treated as a customer.
  const entityType = computed(() => (props.row.entityType === 'LEAD' ? 'LEAD' : 'CUSTOMER'));
  const mayAssign = computed(() => {
    const { button, path } = RIGHTS[entityType.value];
    const grant = navigationSnapshot.value;
    // Without a grant, or without buttons for this path, this is undefined and ends as false.
    const granted = grant?.paths.includes(path) && grant.buttonsByPath[path]?.includes(button);
    return props.administrator && Boolean(granted);
  });
  // A reason of blanks does not count, and a kept request must be settled first.
  const confirmable = computed(
    () =>
      mayAssign.value &&
      !kept.value &&
      Boolean(suggestions.value && candidate.value && reason.value.trim()),
  );

  // Suggestions hold for one record in one state of its facts. Dropping them also makes
  // confirmable false, so nothing can be assigned on an old basis.
  watch([() => props.row.entityId, () => props.row.factVersion], () => {
    step.stop();
    suggestions.value = undefined;
    choosing.value = false;
  });

  return {
    assign,
    candidate,
    choose,
    choosing,
    confirmable,
    generate,
    mayAssign,
    reason,
    request,
    suggestions,
  };

  async function generate() {
    if (busy.value || kept.value || !mayAssign.value) return;
    notice.value = undefined;
    await readSuggestions();
    // Told here and not in readSuggestions, so that the read after a refusal does not write over
    // the notice about that refusal.
    if (step.failure.value) request.tell('warning', step.failure.value);
  }

  async function readSuggestions(): Promise<boolean> {
    // Kind and id are fixed before the await, so the answer is checked against what was asked even
    // if the row changes meanwhile.
    const type = entityType.value;
    const id = props.row.entityId;
    // Emptied first, so that nothing can be confirmed while the new read runs.
    suggestions.value = undefined;
    return step.start(async (isCurrent) => {
      const answer = await getAssignmentSuggestionsApi(type, id);
      if (!isCurrent()) return;
      // Thrown inside the step, an unfit answer is told with the same text as a failed read.
      if (!isValidAssignmentSuggestions(answer, type, id)) throw new TypeError('No suggestions');
      suggestions.value = answer;
      const chosen = candidate.value?.userId;
      // Finds the earlier choice in the new list: if 7 was chosen and the list now has 3 and 7,
      // the new entry for 7 is taken; if it has only 3, the choice is gone and must be made again.
      candidate.value = answer.candidates.find(({ userId }) => userId === chosen);
    });
  }

  function choose(chosen: AssignmentCandidate) {
    if (busy.value || kept.value || !mayAssign.value) return;
    candidate.value = chosen;
    // A reason was written for one candidate and does not carry over to the next.
    reason.value = '';
    notice.value = undefined;
    choosing.value = true;
  }

  async function assign() {
    const basis = suggestions.value;
    const chosen = candidate.value;
    if (!basis || !chosen || !confirmable.value) return;
    await request.submit({
      command: {
        expectedUpdatedAt: basis.expectedUpdatedAt,
        ownerUserId: chosen.userId,
        reason: reason.value.trim(),
      },
      entity: basis.entityType,
      id: basis.entityId,
      label: props.row.label,
      ownerName: chosen.displayName,
    });
    // The way on is on the panel.
    if (kept.value) choosing.value = false;
  }
}

async function submit(assignment: Identified<PendingAssignment>): Promise<AssignmentReceipt> {
  const { command, entity, id, requestId } = assignment;
  const receipt = await submitAssignmentApi(entity, id, { ...command, requestId });
  // A receipt for another request proves nothing about this one, so it is thrown as an error
  // rather than taken as success.
  if (receipt?.requestId === requestId) return receipt;
  throw new Error('The receipt is of another request');
}
