/*
 * Takes an accepted data request from the form through a preview to its execution. start fills and
 * opens the form, look fetches a preview of the chosen scope, and execute sends the scope,
 * fingerprint and policy version of that very preview. The preview ties the steps together: a
 * changed mode, range or revision drops it, and without one nothing is sent. Blocking, sending and
 * the pending request belong to the governance work passed in, whose messages this form clears
 * when it opens.
 */
import { computed, onDeactivated, reactive, ref, shallowRef, watch } from 'vue';

import { previewConversationDataApi } from '@/api/channels/conversation-data';
import type {
  DataExecutionMode,
  DataExecutionPreview,
  DataExecutionScope,
} from '@/api/channels/conversation-data';
import {
  DATA_EXECUTION_MODE_LABELS,
  dataExecutionModes,
  isBatchFixed,
  isDataPreviewInScope,
} from '@/api/channels/conversation-data-rules';
import type { ConversationDataRequest } from '@/api/channels/conversation-governance';
import { composeFailureText, salesFailureReason } from '@/api/failures/failure-text';
import { ask, askToDrop } from '@/components/desktop/confirm';
import { LEAVE_QUESTION } from '@/records/channels/channel-failures';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { useStep } from '@/records/use-step';
import { localInputToIso, toLocalSecondsInput } from '@/shared/date-time-input';

import type { ConversationGovernanceWork } from './use-conversation-governance';

export type DataExecutionForm = ReturnType<typeof useDataExecution>;

const PREVIEW_FAILED = '预览失败，请核对申请状态、权限、时间范围和共享规则版本。';

/** An accepted request is executed on just what was previewed. */
export function useDataExecution(conversationId: string, work: ConversationGovernanceWork) {
  const requestId = ref('');
  const request = computed(() =>
    work.snapshot.value?.requests.find(({ id }) => id === requestId.value),
  );
  const open = ref(false);
  const form = reactive({
    expiredOnly: false,
    from: '',
    mode: 'EXPORT' as DataExecutionMode,
    reason: '',
    to: '',
  });
  const preview = shallowRef<DataExecutionPreview>();
  const previews = useStep({
    describe: (error) => composeFailureText('', salesFailureReason(error), PREVIEW_FAILED),
  });
  const fixed = computed(() => isBatchFixed(form.mode));
  // Mode and range are prefilled, so only a reason makes the form worth a question before it is
  // dropped.
  const typed = computed(() => open.value && form.reason.trim() !== '');
  /** The request whose form was left with an open outcome: its text comes back. */
  let left = '';

  useUnsavedSection(() => typed.value);
  onDeactivated(end);
  // Another scope, or a newer state of the conversation, wants another look.
  watch(
    () => [
      work.snapshot.value?.revision,
      form.mode,
      form.from,
      form.to,
      !fixed.value && form.expiredOnly,
    ],
    dropPreview,
  );

  return {
    close,
    end,
    execute,
    fixed,
    form,
    look,
    modes: computed(() =>
      (request.value ? dataExecutionModes(request.value) : []).map((value) => ({
        label: DATA_EXECUTION_MODE_LABELS[value],
        value,
      })),
    ),
    /** What is still missing before it can be executed */
    obstacle: computed(() => {
      if (!preview.value) return '执行前请先预览范围。';
      // A count of 0 stops every mode but REVIEW, which may be carried out on an empty range.
      if (preview.value.count === 0 && form.mode !== 'REVIEW') return '范围内没有可处理的消息。';
      return form.reason.trim() ? '' : '请填写办理理由。';
    }),
    open,
    preview,
    previewFailure: previews.failure,
    previewing: previews.busy,
    start,
  };

  function start(wanted: ConversationDataRequest): void {
    const modes = dataExecutionModes(wanted);
    // The first mode offered is the preselected one; a request that offers none can't be opened.
    const [mode] = modes;
    if (work.blocked.value || wanted.state !== 'ACCEPTED' || !mode) return;
    // What was typed comes back only for the request that was left with an open outcome, and only
    // while its mode is still offered. Otherwise the form is filled anew.
    if (left !== wanted.id || !modes.includes(form.mode)) {
      const { executionExpiredOnly, executionFrom, executionTo, kind } = wanted;
      // A request without a range of its own gets one from the epoch to now. Unless the request
      // says otherwise, expiredOnly starts off for EXPORT and on for the other kinds.
      Object.assign(form, {
        expiredOnly: executionExpiredOnly ?? kind !== 'EXPORT',
        from: toLocalSecondsInput(executionFrom ?? new Date(0).toISOString()),
        mode,
        reason: '',
        to: toLocalSecondsInput(executionTo ?? new Date().toISOString()),
      });
    }
    // The watcher runs only when something it reads changes, which reopening with the same values
    // doesn't do. The preview of the request shown before must go all the same.
    dropPreview();
    work.info.value = '';
    work.failure.value = '';
    requestId.value = wanted.id;
    open.value = true;
  }

  function dropPreview() {
    // Stopped first, so that a preview still under way doesn't fill in for a scope that has been
    // given up.
    previews.stop();
    preview.value = undefined;
  }

  async function look(): Promise<void> {
    if (work.blocked.value || previews.busy.value) return;
    preview.value = undefined;
    await previews.start(async (isCurrent) => {
      // Taken before the call: the answer is measured against the revision on which it was asked
      // for, not one that arrives meanwhile.
      const { revision = 0 } = work.snapshot.value ?? {};
      const scope = currentScope();
      const answer = await previewConversationDataApi(conversationId, scope);
      if (!isDataPreviewInScope(answer, work.tenantId, conversationId, revision, scope)) {
        throw new Error('The preview is not of what was asked for');
      }
      if (isCurrent()) preview.value = answer;
    });
  }

  function currentScope(): DataExecutionScope {
    const { value: chosen } = request;
    const { expiredOnly, mode } = form;
    // A fixed batch takes its range and expired flag from the request, whatever the inputs say.
    // Other modes take the local times typed in the form, turned into ISO instants.
    const [from, to] = fixed.value
      ? [chosen?.executionFrom, chosen?.executionTo]
      : [localInputToIso(form.from), localInputToIso(form.to)];
    // Runs inside the preview step, so a missing or unreadable bound ends as a failed preview and
    // nothing is asked of the service.
    if (!chosen || !from || !to) throw new Error('No range');
    return {
      expiredOnly: fixed.value ? chosen.executionExpiredOnly === true : expiredOnly,
      from,
      mode,
      targetRequestId: chosen.id,
      to,
    };
  }

  async function execute(): Promise<void> {
    const { value: seen } = preview;
    // The preview may be dropped or replaced while the question is open. Comparing the object
    // itself keeps an agreement from covering a scope that the user never saw.
    if (!seen || work.blocked.value || !(await agrees(seen)) || preview.value !== seen) return;
    // The scope is that of the preview and not read from the form again, so it matches the
    // fingerprint beside it.
    await work.submit({
      action: 'EXECUTE_DATA',
      execution: {
        expectedPolicyVersion: seen.policy.version,
        previewFingerprint: seen.fingerprint,
        scope: seen.scope,
      },
      reason: form.reason.trim(),
    });
    // What was refused may be outdated, whatever has changed.
    if (open.value && !work.pending.value) dropPreview();
  }

  async function agrees({ count, policy, scope }: DataExecutionPreview): Promise<boolean> {
    const { mode } = scope;
    const texts: Partial<Record<DataExecutionMode, string>> = {
      DELETE: `仅处理预览中的${count}条消息正文；会话及回执保留，恢复期为${policy.recoveryDays}天。`,
      PURGE: `永久清理此批次${count}条到期恢复材料，已删除正文将无法恢复。`,
    };
    const text = texts[mode];
    // Only DELETE and PURGE have a text; the other modes go on without a question.
    return !text || ask(`${DATA_EXECUTION_MODE_LABELS[mode]}？`, text, { danger: true });
  }

  async function close(): Promise<void> {
    if (work.saving.value) return;
    const isOpen = work.pending.value !== undefined;
    // With an open outcome there is no question, since the text is kept and not lost.
    if (!isOpen && typed.value && !(await askToDrop(...LEAVE_QUESTION))) return;
    end();
    // Must follow end, which empties it.
    if (isOpen) left = requestId.value;
  }

  // Also runs when the page is deactivated. The inputs keep their values, but with left empty the
  // next start overwrites them.
  function end() {
    left = '';
    open.value = false;
    dropPreview();
  }
}
