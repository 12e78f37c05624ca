/*
 * Loads, saves and discards the stored draft of a reply and keeps it in step with the composer's
 * form. Writes carry the revision last read, and the answer becomes the new base for the next
 * write. Two ways lead from an answer to the screen: one replaces the typed text with the stored
 * one, the other keeps what is typed and only names the difference. Answers are checked against
 * the conversation before they are used. Failure and info texts are shared with the rest of the
 * panel.
 */
import { computed, shallowRef } from 'vue';

import {
  getReplyDraftApi,
  replyDraftReceiptApi,
  writeReplyDraftApi,
} from '@/api/channels/reply-drafts';
import type { ReplyDraft, ReplyDraftReceipt, ReplyDraftWrite } from '@/api/channels/reply-drafts';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { describeChannelRead, describeChannelWrite } from '@/records/channels/channel-failures';
import { keepTyped } from '@/records/writes/keep-typed';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { createUuid } from '@/shared/random';

import type { PanelTexts, ReplyForm } from './use-reply-panel';

/**
 * The state an answer must show if the action just sent is the latest thing that happened to the
 * draft.
 */
const STATE_AFTER = { DISCARD: 'DISCARDED', SAVE: 'SAVED' } as const;

/** The reply as the service keeps it for this user, until it is sent. */
export function useReplyDraft(
  conversationId: string,
  form: ReplyForm,
  { failure, info }: PanelTexts,
) {
  const draft = shallowRef<ReplyDraft>();
  const reads = useStep({ describe: describeChannelRead });
  const step = useStep({ describe: describeChannelRead, failure });
  // A step of its own, so that a failed clean-up gets its own wording and does not count as
  // saving.
  const cleanUp = useStep({
    describe: () => '已发送内容的草稿未能自动丢弃，请手动丢弃。',
    failure,
  });

  const write = usePendingWrite<ReplyDraftWrite, ReplyDraft, ReplyDraftReceipt>({
    describe: describeChannelWrite,
    info,
    // A receipt that was not found has to match by request id only; one that was found must name
    // the same action, too.
    lookUp: async ({ action, requestId }) => {
      const receipt = await replyDraftReceiptApi(conversationId, requestId);
      const fits = receipt.requestId === requestId && (!receipt.found || receipt.action === action);
      if (!fits) throw new Error('草稿回执不匹配');
      return receipt;
    },
    missingText: '未发现原请求。可明确重试同一请求，或放弃本机等待后载入最新草稿。',
    // The receipt only proves that the request went through. The text is read anew and then
    // replaces what is in the composer.
    onFound: async (_receipt, isCurrent) => {
      const latest = await read();
      if (!isCurrent()) return;
      accept(latest);
      info.value = '原请求已完成，已载入最新草稿；未重复提交或发送消息。';
    },
    // Only a conflict (409) calls for a new read, since the stored revision is no longer the
    // expected one. The typed text stays, and a differing stored text is added to the reason.
    onRefused: async (error) => {
      if (definiteFailureStatus(error) !== 409) return;
      const reason = failure.value;
      failure.value = `${reason}${await renew()}`;
    },
    onSaved: (answer, { action, expectedRevision }) => {
      accept(answer);
      // SAVE sent with expected revision 4 is fresh when the answer has revision 5 and state
      // SAVED. Revision 6, or DISCARDED, means that something else has happened since.
      const isFresh =
        answer.revision === expectedRevision + 1 && answer.state === STATE_AFTER[action];
      if (!isFresh) info.value = '原草稿操作已有回执，已载入最新草稿；请核对当前状态，未发送消息。';
      else if (action === 'SAVE') info.value = '草稿已保存，仅本人可查看；尚未发送给客户。';
      else info.value = '草稿已丢弃，未发送客户消息。';
    },
    send: async (sent) => checked(await writeReplyDraftApi(conversationId, sent)),
    step,
  });

  return {
    discardSent,
    draft,
    load,
    loading: reads.busy,
    readFailure: reads.failure,
    saving: step.busy,
    submit,
    unsaved: computed(() => form.content !== '' && form.content !== draft.value?.content),
    write: { ...write, discard: giveUp },
  };

  // Replaces the composer's text, so callers must make sure that nothing unsaved is in it.
  function load(): Promise<boolean> {
    return reads.start(async (isCurrent) => {
      const latest = await read();
      if (isCurrent()) accept(latest);
    });
  }

  /** True when it is done. */
  async function submit(action: ReplyDraftWrite['action']): Promise<boolean> {
    // Without a draft there is no revision to write against.
    if (!draft.value) return false;
    return write.submit({
      action,
      content: action === 'SAVE' ? form.content : '',
      expectedRevision: draft.value.revision,
      reason: form.reason.trim(),
    });
  }

  /** What the customer has by now is not prepared any more, and never goes out twice. */
  async function discardSent(reply: string): Promise<void> {
    const { value: saved } = draft;
    // A stored draft that shares neither half with the sent text is other work and stays.
    if (saved?.state !== 'SAVED' || !isMadeOf(saved.content, reply)) return;
    // Goes past the pending write, which may be needed for the next reply; hence the request id
    // made here.
    await cleanUp.run(async (isCurrent) => {
      const answer = await writeReplyDraftApi(conversationId, {
        action: 'DISCARD',
        content: '',
        expectedRevision: saved.revision,
        reason: form.reason.trim() || '内容已发送',
        requestId: createUuid(),
      });
      // The next reply may already be under way in the composer.
      if (isCurrent()) draft.value = checked(answer);
    });
  }

  async function giveUp(): Promise<void> {
    write.discard();
    const stored = await renew();
    info.value = `已放弃本机等待，不撤销服务器操作；请核对最新草稿。${stored}`;
  }

  /** Reads the draft below what is typed, and names a stored text that differs from it. */
  async function renew(): Promise<string> {
    // Stays empty when the read fails or is overtaken, so callers can append it in any case.
    let named = '';
    await reads.start(async (isCurrent) => {
      const latest = await read();
      if (!isCurrent()) return;
      // Has to run before the draft is replaced below: its base is the text stored until now,
      // against which typed and latest text are compared.
      named = keepTyped({
        base: { content: draft.value?.content ?? '' },
        form: form as Pick<ReplyForm, 'content'>,
        intro: '已保存的是',
        labels: { content: '草稿' },
        latest: { content: latest.content },
      });
      draft.value = latest;
    });
    return named;
  }

  async function read(): Promise<ReplyDraft> {
    return checked(await getReplyDraftApi(conversationId));
  }

  function accept(latest: ReplyDraft) {
    draft.value = latest;
    form.content = latest.content;
  }

  // Throws on an answer that does not fit, so that neither the draft nor the composer takes over a
  // text of another conversation or a revision unfit for the next write.
  function checked(answer: ReplyDraft): ReplyDraft {
    const { content, revision, state } = answer;
    const fits =
      answer.conversationId === conversationId &&
      Number.isInteger(revision) &&
      revision >= 0 &&
      ['DISCARDED', 'EMPTY', 'SAVED'].includes(state) &&
      typeof content === 'string' &&
      content.length <= 2000;
    if (!fits) throw new Error('草稿响应与当前会话不符');
    return answer;
  }
}

/** One half of the draft still stands in the text, whatever was changed or added. */
function isMadeOf(draft: string, text: string): boolean {
  // Rounded up: for "abcdefghi" the half is 5, so a text with "abcde" or "efghi" in it counts as
  // made of the draft.
  const half = Math.ceil(draft.length / 2);
  return text.includes(draft.slice(0, half)) || text.includes(draft.slice(-half));
}
