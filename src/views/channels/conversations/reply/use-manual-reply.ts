import { shallowRef } from 'vue';

import {
  cancelManualReplyApi,
  listManualRepliesApi,
  manualReplyApi,
  replyReadinessApi,
  resolveManualReplyApi,
  sendManualReplyApi,
} from '@/api/channels/manual-communication';
import type {
  ManualReply,
  ManualReplyRequest,
  ReplyReadiness,
  ReplyResolution,
} from '@/api/channels/manual-communication';
import { checkedReply, isReplySent, replyProgress } from '@/api/channels/reply-rules';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { describeChannelRead, describeChannelWrite } from '@/records/channels/channel-failures';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { formatSalesDateTime } from '@/shared/shanghai-time';

import { MISSING_REPLY_TEXT, replyOutcomeText } from './reply-texts';
import type { PanelTexts, ReplyForm } from './use-reply-panel';

/** Replies to the customer: the one that is under way, and what became of earlier ones. */
export function useManualReply(
  conversationId: string,
  form: ReplyForm,
  { failure, info }: PanelTexts,
  events: {
    /** The customer has the text. */
    onAccepted: (text: string) => void;
    onThreadChanged: () => void;
  },
) {
  const readiness = shallowRef<ReplyReadiness>();
  const records = shallowRef<readonly ManualReply[]>();
  const reads = useStep({ describe: describeChannelRead });
  const step = useStep({ describe: describeChannelRead, failure });
  /** A person has settled it, and no answer came: the records tell whether that stands. */
  let settling = '';

  const write = usePendingWrite<ManualReplyRequest, ManualReply, ManualReply>({
    describe: (error) =>
      definiteFailureStatus(error) === undefined
        ? '发送结果未确认。请核对原请求，不要重复发送。'
        : describeChannelWrite(error),
    info,
    lookUp: (sent) => look(sent),
    missingText: MISSING_REPLY_TEXT,
    onFound: settle,
    // The customer may have written meanwhile.
    onRefused: events.onThreadChanged,
    onSaved: settle,
    progressOfAnswer: replyProgress,
    progressOfReceipt: replyProgress,
    runningText: replyOutcomeText,
    send: async (sent) =>
      checkedReply(await sendManualReplyApi(conversationId, sent), conversationId, sent),
    step,
  });
  const { pending, receiptMissing } = write;

  return {
    busy: step.busy,
    cancel,
    checkRecord,
    readFailure: reads.failure,
    readiness,
    records,
    refresh,
    /** The same behind what is shown. */
    renew: () => reads.renew(readAll),
    resolve,
    send,
    write: { ...write, check, retry },
  };

  /** Whether the next reply can go out, and the last ones as they are now. */
  async function refresh(): Promise<void> {
    const { value: before } = readiness;
    await reads.start(readAll);
    // The next reply answers what the customer wrote last: it comes into view.
    if (before && before.generation !== readiness.value?.generation) events.onThreadChanged();
  }

  async function readAll(isCurrent: () => boolean) {
    const [ready, list] = await Promise.all([
      replyReadinessApi(conversationId),
      listManualRepliesApi(conversationId),
    ]);
    if (!isCurrent()) return;
    const fits = [ready, ...list].every((answer) => answer.conversationId === conversationId);
    if (!fits) throw new Error('回复状态与会话不符');
    readiness.value = ready;
    records.value = list;
    const settled = list.find(({ requestId }) => requestId === settling);
    if (!settled || settled.state === 'UNKNOWN') return;
    settling = '';
    failure.value = '';
    info.value = replyOutcomeText(settled);
  }

  async function send({ generation, revision }: ReplyReadiness): Promise<void> {
    await write.submit({
      content: form.content,
      expectedGeneration: generation,
      expectedRevision: revision,
      reason: form.reason.trim(),
    });
    await refresh();
  }

  async function retry(): Promise<void> {
    await write.retry();
    await refresh();
  }

  async function check(): Promise<void> {
    await write.check();
    await refresh();
  }

  async function look(sent: Pick<ManualReply, 'requestId'>): Promise<ManualReply> {
    return checkedReply(await manualReplyApi(conversationId, sent.requestId), conversationId, sent);
  }

  function settle(reply: ManualReply) {
    info.value = replyOutcomeText(reply);
    if (isReplySent(reply)) {
      events.onAccepted(form.content);
      form.content = '';
    }
    events.onThreadChanged();
  }

  /** It never arrived; from now on it can't. */
  async function cancel(): Promise<void> {
    const { value: open } = pending;
    if (!open || !receiptMissing.value) return;
    const reason = '核对原请求不存在后取消，保留编辑内容';
    const cancelled = await step.run(async () => {
      await cancelManualReplyApi(conversationId, open.requestId, reason);
    }, tellWrite);
    if (cancelled) await check();
  }

  /** One of the list. Only the reply that is under way itself ends by it. */
  async function checkRecord({ changedAt, requestId }: ManualReply): Promise<void> {
    if (requestId === pending.value?.requestId) return check();
    const { value: told } = failure;
    await step.run(async (isCurrent) => {
      const reply = await look({ requestId });
      if (!isCurrent()) return;
      // It says nothing about what is told above it.
      const about = told ? `${formatSalesDateTime(changedAt)}的回复：` : '';
      info.value = `${about}${replyOutcomeText(reply)}`;
    });
    failure.value ||= told;
    await refresh();
  }

  /** Records what a person found out about a reply of unknown outcome. True when that is known. */
  async function resolve(requestId: string, resolution: ReplyResolution): Promise<boolean> {
    settling = '';
    const answered = await step.run(
      async (isCurrent) => {
        const answer = await resolveManualReplyApi(conversationId, requestId, resolution);
        const reply = checkedReply(answer, conversationId, { requestId });
        if (isCurrent()) info.value = replyOutcomeText(reply);
      },
      (error) => {
        tellWrite(error);
        if (definiteFailureStatus(error) === undefined) settling = requestId;
      },
    );
    const open = settling !== '';
    if (!answered) await refresh();
    const done = answered || (open && !settling);
    if (done && requestId === pending.value?.requestId) await check();
    else if (answered) await refresh();
    if (done) events.onThreadChanged();
    return done;
  }

  function tellWrite(error: unknown) {
    failure.value = describeChannelWrite(error);
  }
}
