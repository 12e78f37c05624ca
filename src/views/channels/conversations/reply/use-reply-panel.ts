import { computed, reactive, ref } from 'vue';
import type { Ref } from 'vue';

import type {
  ManualReply,
  ReplyReadiness,
  ReplyResolution,
} from '@/api/channels/manual-communication';
import { isReplyTooLong, REPLY_BYTES, replyBytes } from '@/api/channels/reply-rules';
import { askToDrop } from '@/components/desktop/confirm';
import { LEAVE_QUESTION } from '@/records/channels/channel-failures';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';

import { useManualReply } from './use-manual-reply';
import { useReplyDraft } from './use-reply-draft';

export interface ReplyForm {
  content: string;
  reason: string;
}

/** What the panel tells, whichever part of it has worked last. */
export interface PanelTexts {
  failure: Ref<string>;
  info: Ref<string>;
}

export type ReplyPanel = ReturnType<typeof useReplyPanel>;

/** The reply to the customer of one conversation: its text, its draft, and how it goes out. */
export function useReplyPanel(conversationId: string, onThreadChanged: () => void) {
  const form = reactive<ReplyForm>({ content: '', reason: '人工客户沟通' });
  const texts: PanelTexts = { failure: ref(''), info: ref('') };
  const draft = useReplyDraft(conversationId, form, texts);
  const reply = useManualReply(conversationId, form, texts, {
    onAccepted: (text) => void draft.discardSent(text),
    onThreadChanged,
  });
  const asked = ref<'discard' | 'send'>();
  /** As the user saw the conversation: what comes while the question is open is read first. */
  let seen: ReplyReadiness | undefined;
  const resolved = ref<ManualReply>();
  const resolution = reactive<ReplyResolution>({ outcome: 'NOT_SENT', reason: '' });

  const writing = computed(
    () =>
      draft.saving.value ||
      reply.busy.value ||
      [draft.write, reply.write].some(({ pending }) => pending.value !== undefined),
  );
  const busy = computed(() => draft.loading.value || writing.value);
  const bytes = computed(() => replyBytes(form.content));
  const filled = computed(() => form.content.trim() !== '' && form.reason.trim() !== '');
  const canSend = computed(
    () =>
      reply.readiness.value?.canSend === true &&
      !busy.value &&
      filled.value &&
      bytes.value <= REPLY_BYTES,
  );

  useUnsavedSection(() => draft.unsaved.value || writing.value);
  void draft.load();
  void reply.refresh();

  return {
    asked,
    askToSend,
    busy,
    bytes,
    canSend,
    conversationId,
    discard,
    draft,
    dropResolution,
    failure: computed(
      () => texts.failure.value || draft.readFailure.value || reply.readFailure.value,
    ),
    filled,
    form,
    info: texts.info,
    reply,
    resolution,
    resolve,
    resolved,
    send,
    startResolution,
    take,
    writing,
  };

  /** A suggested text, in place of what is in the composer; nothing is saved or sent. */
  function take(suggestion: string): void {
    if (busy.value || !draft.draft.value) return;
    texts.info.value = '';
    texts.failure.value = '';
    if (isReplyTooLong(suggestion)) {
      texts.failure.value = 'AI建议超过回复长度限制，请先人工精简，原草稿未改变。';
      return;
    }
    form.content = suggestion;
    texts.info.value = '已填入AI建议，请核对后保存草稿；发送需另行确认。';
  }

  function askToSend() {
    seen = reply.readiness.value;
    asked.value = 'send';
  }

  /** Whatever comes of it is told in the panel, where it can be settled. */
  async function send(): Promise<void> {
    if (!canSend.value || !seen) return;
    await reply.send(seen);
    asked.value = undefined;
  }

  async function discard(): Promise<void> {
    if (busy.value || !form.reason.trim()) return;
    await draft.submit('DISCARD');
    asked.value = undefined;
  }

  function startResolution(record: ManualReply) {
    resolution.reason = '';
    resolved.value = record;
  }

  async function dropResolution(): Promise<void> {
    const typed = resolution.reason.trim() !== '';
    if (!typed || (await askToDrop(...LEAVE_QUESTION))) resolved.value = undefined;
  }

  async function resolve(): Promise<void> {
    const { value: record } = resolved;
    const reason = resolution.reason.trim();
    if (!record || reply.busy.value || !reason) return;
    const done = await reply.resolve(record.requestId, { ...resolution, reason });
    const latest = reply.records.value?.find(({ requestId }) => requestId === record.requestId);
    // Its answer may have been lost, or somebody else was faster.
    if (done || latest?.state !== 'UNKNOWN') resolved.value = undefined;
  }
}
