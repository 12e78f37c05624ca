import { computed, ref, shallowRef, watch } from 'vue';

import {
  listManualRepliesApi,
  manualReplyApi,
  replyReadinessApi,
  sendManualReplyApi,
} from '@/api/channels/manual-communication';
import type {
  ManualReply,
  ManualReplyRequest,
  ReplyReadiness,
} from '@/api/channels/manual-communication';
import { checkedReply, REPLY_BYTES, replyBytes, replyProgress } from '@/api/channels/reply-rules';
import { describeRequestFailure, refusalDetail } from '@/api/failures/request-failure';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { canManageChannels } from '@/records/channels/channel-rights';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';

import type { ConversationReader } from '../use-conversation-reader';
import { remainingText } from '../reply/reply-texts';
import { MISSING_REPLY_TEXT, readOnlyText, replyNotice } from './thread-texts';
import type { ReplyNotice } from './thread-texts';

export type ThreadReply = ReturnType<typeof useThreadReply>;

const MISSING: ReplyNotice = {
  detail: '点“发送”将重发同一请求，客户不会重复收到。',
  message: MISSING_REPLY_TEXT,
  type: 'warning',
};

/** The answer to one conversation's customer. What was typed outlives the composer it stands in. */
export function useThreadReply(
  conversationId: string,
  { decision, loading, messages }: Pick<ConversationReader, 'decision' | 'loading' | 'messages'>,
  /** The thread has more to show. */
  onThreadChanged: () => unknown,
) {
  const text = ref('');
  const readiness = shallowRef<ReplyReadiness>();
  /** Of an earlier visit, perhaps of a colleague: nobody knows yet what has become of it. */
  const earlier = shallowRef<ManualReply>();
  const told = shallowRef<ReplyNotice>();
  const readinessReads = useStep({ describe: () => '' });
  const lookUps = useStep({ describe: () => '' });
  const step = useStep({ describe: tellUnchecked });
  /** The service works on what was sent last: it is found again, also after the screen was left. */
  const taken = ref(false);

  const write = usePendingWrite<ManualReplyRequest, ManualReply, ManualReply>({
    describe: tellUnsent,
    lookUp: ({ requestId }) => look(requestId),
    missingText: MISSING_REPLY_TEXT,
    onFound: settle,
    onRefused: renew,
    onSaved: settle,
    progressOfAnswer: replyProgress,
    progressOfReceipt: replyProgress,
    runningText(reply) {
      taken.value = true;
      return tell(replyNotice(reply));
    },
    send: async (sent) =>
      checkedReply(await sendManualReplyApi(conversationId, sent), conversationId, sent),
    step,
  });
  const { pending, receiptMissing } = write;
  const sending = ref(false);
  /** What was sent last stands below the messages until they are read again. */
  const onItsWay = shallowRef<{ after: ConversationReader['messages']['value']; text: string }>();

  const bytes = computed(() => replyBytes(text.value));
  const tooLong = computed(() => bytes.value > REPLY_BYTES);
  const locked = computed(() => pending.value !== undefined || earlier.value !== undefined);
  const mayCompose = computed(
    () =>
      canManageChannels() &&
      decision.value?.mode === 'DIRECT_AVAILABLE' &&
      readiness.value?.canSend === true,
  );
  const canSend = computed(() => {
    if (step.busy.value || !mayCompose.value) return false;
    return receiptMissing.value || (!locked.value && !tooLong.value && text.value.trim() !== '');
  });
  const notice = computed((): ReplyNotice | undefined => {
    if (sending.value) return { message: '正在发送', type: 'info' };
    return receiptMissing.value ? MISSING : told.value;
  });

  // The next reply has begun.
  watch(text, (typed) => {
    if (typed && !locked.value && !step.busy.value) told.value = undefined;
  });

  return {
    busy: step.busy,
    canSend,
    check,
    checkable: computed(() => locked.value && !receiptMissing.value && !step.busy.value),
    /** Typed, and not known to be on its way to the customer */
    dirty: computed(() => text.value.trim() !== '' && !(write.unconfirmed.value && taken.value)),
    locked,
    mayCompose,
    notice,
    outgoing: computed(() => (onItsWay.value?.after === messages.value ? onItsWay.value.text : '')),
    prepare,
    /** Whether a reply can be written here is still being asked. */
    preparing: computed(() =>
      decision.value ? readinessReads.busy.value && !readiness.value : loading.value,
    ),
    readOnlyText: computed(() =>
      readOnlyText(canManageChannels(), decision.value, readiness.value),
    ),
    readiness,
    readReadiness,
    remaining: computed(() => (readiness.value ? remainingText(readiness.value) : '')),
    send,
    sending,
    text,
    tooLong,
  };

  /** When the conversation opens */
  async function prepare(): Promise<void> {
    await Promise.all([readReadiness(), findEarlier()]);
  }

  /** It names the customer's last message: an old one cannot be answered any more. */
  async function readReadiness(): Promise<void> {
    if (!canManageChannels()) return;
    await readinessReads.start(
      async (isCurrent) => {
        const answer = await replyReadinessApi(conversationId);
        if (isCurrent() && answer.conversationId === conversationId) readiness.value = answer;
      },
      () => {
        readiness.value = undefined;
      },
    );
  }

  async function findEarlier(): Promise<void> {
    if (!canManageChannels()) return;
    await lookUps.start(async (isCurrent) => {
      const replies = await listManualRepliesApi(conversationId);
      if (!isCurrent() || locked.value || step.busy.value) return;
      earlier.value = replies.find((reply) => replyProgress(reply) === 'running');
      if (earlier.value) tell(replyNotice(earlier.value));
    });
  }

  async function send(): Promise<void> {
    const { value: ready } = readiness;
    if (!canSend.value || !ready) return;
    sending.value = true;
    taken.value = false;
    onItsWay.value = { after: messages.value, text: pending.value?.content ?? text.value };
    if (receiptMissing.value) await write.retry();
    else {
      await write.submit({
        content: text.value,
        expectedGeneration: ready.generation,
        expectedRevision: ready.revision,
        reason: '手机端人工回复',
      });
    }
    sending.value = false;
    if (told.value?.type === 'success') return;
    // Unless it was refused, the service may have it in the thread by now.
    if (pending.value) await onThreadChanged();
    onItsWay.value = undefined;
  }

  async function check(): Promise<void> {
    const { value: known } = earlier;
    if (pending.value) return write.check();
    if (!known || step.busy.value) return;
    await step.run(async (isCurrent) => {
      const reply = await look(known.requestId);
      if (!isCurrent()) return;
      earlier.value = replyProgress(reply) === 'running' ? reply : undefined;
      tell(replyNotice(reply));
      renew();
    });
  }

  async function look(requestId: string): Promise<ManualReply> {
    const reply = await manualReplyApi(conversationId, requestId);
    return checkedReply(reply, conversationId, { requestId });
  }

  function settle(reply: ManualReply) {
    const next = replyNotice(reply);
    if (next.type === 'success') text.value = '';
    tell(next);
    renew();
  }

  function renew() {
    void readReadiness();
    void onThreadChanged();
  }

  function tell(next: ReplyNotice | undefined): string {
    told.value = next;
    return next?.message ?? '';
  }

  function tellUnsent(error: unknown): string {
    if (definiteFailureStatus(error) === undefined) {
      const detail = '发送结果未确认。请核对原请求，不要重复发送。';
      return tell({ detail, message: '结果未知，禁止重发', type: 'warning' });
    }
    const failure = describeRequestFailure(error, { action: 'submit', surface: 'mobile-page' });
    if (failure.situation === 'session-expired') return tell(undefined);
    return tell({ message: refusalDetail(failure) ?? failure.message, type: 'error' });
  }

  function tellUnchecked(error: unknown): string {
    const context = { action: 'read-block', surface: 'mobile-page' } as const;
    const { message: detail } = describeRequestFailure(error, context);
    return tell({ detail, message: '未能核对原请求，可稍后重试。', type: 'warning' });
  }
}
