import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue';

import {
  getAssignmentOwnerHistoryApi,
  getAssignmentSuggestionsApi,
  isValidAssignmentSuggestions,
  submitAssignmentApi,
} from '@/api/sales/assignment-suggestions';
import type {
  AssignmentCandidate,
  AssignmentEntityType,
  AssignmentSuggestions,
} from '@/api/sales/assignment-suggestions';
import {
  definiteFailureStatus,
  describeReplayRejected,
  describeVerifyFailure,
  describeWriteFailure,
  isReplayRejected,
} from '@/api/write-outcome';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { createTurns } from '@/shared/late-answers';
import { createUuid } from '@/shared/random';

import {
  dropPendingAssignment,
  keepPendingAssignment,
  readPendingAssignment,
} from './pending-assignment';
import type { PendingAssignment } from './pending-assignment';

export interface AssignmentProps {
  administrator: boolean;
  /** Tenant and user. */
  identity: string;
  /** The to-do that asks for an owner. */
  row: { entityId: string; entityType: string; factVersion: string; label: string };
}

export type Assignment = ReturnType<typeof useAssignment>;

const CHANGED_TEXT = '资料、合法候选或权限已变化，请刷新后重新判断。';
const RIGHTS: Readonly<Record<AssignmentEntityType, { button: string; path: string }>> = {
  CUSTOMER: { button: 'CRM_CUSTOMER_WRITE', path: '/sales/customers' },
  LEAD: { button: 'CRM_LEAD_WRITE', path: '/sales/leads' },
};

/**
 * Proposes owners and assigns the chosen one. A request whose outcome is open is kept before it
 * goes out, so that even after a reload nothing else is sent until it is settled.
 */
export function useAssignment(props: Readonly<AssignmentProps>, onChanged: () => void) {
  const turns = createTurns();
  const suggestions = shallowRef<AssignmentSuggestions>();
  const pending = shallowRef<PendingAssignment>();
  const busy = ref(false);
  const warning = ref('');
  const success = ref('');
  const dialog = ref<'' | 'assign' | 'discard' | 'replay'>('');
  const candidate = shallowRef<AssignmentCandidate>();
  const reason = ref('');
  const replayOffered = ref(false);
  const discardOffered = ref(false);

  const entityType = computed(() => (props.row.entityType === 'LEAD' ? 'LEAD' : 'CUSTOMER'));
  const mayAssign = computed(() => {
    const { button, path } = RIGHTS[entityType.value];
    const grant = navigationSnapshot.value;
    const granted = grant?.paths.includes(path) && grant.buttonsByPath[path]?.includes(button);
    return props.administrator && Boolean(granted);
  });

  watch(() => props.identity, restore, { immediate: true });
  watch([() => props.row.entityId, () => props.row.factVersion], forgetSuggestions);
  onScopeDispose(turns.end);

  return {
    assign,
    busy,
    candidate,
    choose,
    dialog,
    discard,
    discardOffered,
    generate,
    mayAssign,
    pending,
    reason,
    replay,
    replayOffered,
    success,
    suggestions,
    verify,
    warning,
  };

  function restore() {
    forgetSuggestions();
    dialog.value = '';
    tell({});
    forgetPending();
    try {
      pending.value = readPendingAssignment(props.identity);
    } catch {
      tell({ warning: '上次分配请求记录不可读取，请核对来源历史。' });
    }
  }

  async function generate() {
    if (busy.value || pending.value || !mayAssign.value) return;
    const type = entityType.value;
    const id = props.row.entityId;
    suggestions.value = undefined;
    tell({});
    await work(async (isCurrent) => {
      try {
        const answer = await getAssignmentSuggestionsApi(type, id);
        if (!isCurrent()) return;
        if (!isValidAssignmentSuggestions(answer, type, id)) throw new TypeError('No suggestions');
        suggestions.value = answer;
      } catch {
        if (!isCurrent()) return;
        tell({ warning: '建议读取失败，请核对成员范围、所属维护按钮和未分配状态。' });
      }
    });
  }

  function choose(chosen: AssignmentCandidate) {
    if (busy.value || pending.value || !mayAssign.value) return;
    candidate.value = chosen;
    reason.value = '';
    dialog.value = 'assign';
  }

  async function assign() {
    const basis = suggestions.value;
    const chosen = candidate.value;
    const why = reason.value.trim();
    if (!basis || !chosen || !why || busy.value || pending.value || !mayAssign.value) return;
    const sent: PendingAssignment = {
      command: {
        expectedUpdatedAt: basis.expectedUpdatedAt,
        ownerUserId: chosen.userId,
        reason: why,
        requestId: createUuid(),
      },
      entity: basis.entityType,
      id: basis.entityId,
      label: props.row.label,
      ownerName: chosen.displayName,
    };
    try {
      keepPendingAssignment(props.identity, sent);
    } catch {
      tell({ warning: '无法保存请求核对信息，本次未发送。' });
      return;
    }
    pending.value = sent;
    success.value = '';
    await work(async (isCurrent) => {
      try {
        await submit(sent);
        if (!isCurrent()) return;
        settle({});
        onChanged();
      } catch (error) {
        if (!isCurrent()) return;
        dialog.value = '';
        if (definiteFailureStatus(error) === undefined) {
          tell({ warning: '分配结果未确认，请核对原请求；不会自动再次分配。' });
        } else {
          suggestions.value = undefined;
          settle({ warning: describeWriteFailure(error, CHANGED_TEXT) });
        }
      }
    });
  }

  /** Looks for the request in the history of owners. */
  async function verify() {
    const open = pending.value;
    if (!open || busy.value) return;
    const { ownerUserId, requestId } = open.command;
    await work(async (isCurrent) => {
      try {
        const history = await getAssignmentOwnerHistoryApi(open.entity, open.id);
        if (!isCurrent()) return;
        const done = history.some(
          (entry) => entry.requestId === requestId && entry.newOwnerUserId === ownerUserId,
        );
        if (done) {
          settle({});
          onChanged();
          return;
        }
        replayOffered.value = true;
        tell({
          warning: '尚未找到原请求的归属历史。可以按原请求再核对一次；不要创建另一个分配请求。',
        });
      } catch {
        if (isCurrent()) tell({ warning: '原请求核对失败，请稍后重试核对。' });
      }
    });
  }

  /** Sends the kept request once more as it was: the service does it at most once. */
  async function replay() {
    const open = pending.value;
    if (!open || busy.value) return;
    dialog.value = '';
    success.value = '';
    await work(async (isCurrent) => {
      try {
        const { duplicate } = await submit(open);
        if (!isCurrent()) return;
        settle({
          success: duplicate
            ? '已核对：上次的分配此前已生效。'
            : '上次的分配此前没有生效，现已按原内容生效一次。',
        });
        onChanged();
      } catch (error) {
        if (!isCurrent()) return;
        if (isReplayRejected(error)) {
          const followUp = '上次分配是否已生效，请到来源历史核对负责人。';
          settle({ warning: describeReplayRejected(error, CHANGED_TEXT, followUp) });
        } else {
          discardOffered.value = true;
          tell({ warning: describeVerifyFailure(error) });
        }
      }
    });
  }

  function discard() {
    if (!pending.value || busy.value) return;
    settle({ success: '已放弃核对上次的分配。请到来源历史确认负责人后再操作。' });
  }

  async function submit({ command, entity, id }: PendingAssignment) {
    const receipt = await submitAssignmentApi(entity, id, command);
    if (receipt?.requestId !== command.requestId)
      throw new Error('The receipt is of another request');
    return receipt;
  }

  async function work(job: (isCurrent: () => boolean) => Promise<void>) {
    const isCurrent = turns.begin();
    busy.value = true;
    await job(isCurrent);
    if (isCurrent()) busy.value = false;
  }

  /** The outcome of the kept request is known. */
  function settle(texts: { success?: string; warning?: string }) {
    dropPendingAssignment(props.identity);
    forgetPending();
    dialog.value = '';
    tell(texts);
  }

  function forgetPending() {
    pending.value = undefined;
    replayOffered.value = false;
    discardOffered.value = false;
  }

  function forgetSuggestions() {
    turns.end();
    busy.value = false;
    suggestions.value = undefined;
    if (dialog.value === 'assign') dialog.value = '';
  }

  function tell(texts: { success?: string; warning?: string }) {
    success.value = texts.success ?? '';
    warning.value = texts.warning ?? '';
  }
}
