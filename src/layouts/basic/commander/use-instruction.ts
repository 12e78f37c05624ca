/*
 * Sends what stands in the instruction box as a turn, beginning a session first if none is on
 * show, and sends corrections to a running one. Each write goes through work.attempt(), and after
 * a failure the log decides whether the message arrived. If it didn't, sendTurn() rejects and
 * sendInstruction() puts the words back into the box.
 */
import { computed, ref, watch } from 'vue';
import type { Ref } from 'vue';

import { sendCommanderTurnApi, steerCommanderSessionApi } from '@/api/agent/commander';
import type { CommanderTurnRequest } from '@/api/agent/commander';
import { useIdentityKey } from '@/framework/auth/identity-key';
import { createTurns } from '@/shared/late-answers';
import { createUuid } from '@/shared/random';

import { hasMessage, lastSequence } from './event-log';
import { BACKGROUND_NOTICE } from './use-commander-session';
import type { CommanderWork } from './use-commander-session';

export type Instruction = ReturnType<typeof useInstruction>;

const LONGEST_TITLE = 28;

/** What the user tells the agent: a new instruction, or a correction while it runs. */
export function useInstruction(work: CommanderWork, text: Ref<string>) {
  const { events, failure, notice, running, selecting, sending, session } = work;
  const identity = useIdentityKey();

  /** The instruction under way, shown until the log has it, and the log's end before it */
  const pending = ref('');
  const baseline = ref(0);
  const echo = computed(() =>
    hasMessage(events.value, 'USER_TURN', pending.value, baseline.value) ? '' : pending.value,
  );
  const correction = ref('');
  const steering = ref(false);
  const sends = createTurns();
  /** Sent without an answer; the same words go out as the same request. */
  let unanswered: undefined | { sessionId: string; turn: CommanderTurnRequest };

  watch(work.visit, () => {
    pending.value = '';
    baseline.value = 0;
    steering.value = false;
  });

  return {
    baseline,
    correction,
    echo,
    ready: computed(() => text.value.trim() !== '' && !running.value && !selecting.value),
    sendInstruction,
    steerRun,
    steering,
    text,
  };

  async function sendInstruction(): Promise<void> {
    const message = text.value.trim();
    if (!message || running.value || selecting.value) return;
    const sender = identity.value;
    // An older send that ends late must not lower the flag of a newer one.
    const isLast = sends.begin();
    work.stopFollowing();
    text.value = '';
    failure.value = '';
    notice.value = '';
    sending.value = true;
    try {
      // start() gives false when another selection has overtaken it or the workspace is gone; the
      // words then go back without a failure text.
      const begun = session.value || (await work.start(message.slice(0, LONGEST_TITLE)));
      if (begun) await sendTurn(message);
      else giveBack();
    } catch (error) {
      giveBack();
      work.fail(error, '指令执行未完成，请核对当前会话状态后重试。');
    } finally {
      if (isLast()) sending.value = false;
    }

    /** The next instruction may stand there by now, or another user. */
    function giveBack() {
      if (identity.value === sender && !text.value.trim()) text.value = message;
    }
  }

  /** Rejects when the turn has not arrived. */
  async function sendTurn(message: string): Promise<void> {
    const { sessionId = '' } = session.value ?? {};
    // Raised again because showing a newly begun session has lowered it.
    sending.value = true;
    // If the mode can't be settled, this rejects before the turn is sent, so no instruction runs
    // under a mode other than the one on show.
    await work.settleMode();
    // The end of the log before sending lets the search for the message pass over the same words
    // from an earlier turn.
    const after = lastSequence(events.value);
    pending.value = message;
    baseline.value = after;
    const turn = turnFor(sessionId, message);
    work.scheduleCommanderPoll();
    const { failed, here } = await work.attempt(() => sendCommanderTurnApi(sessionId, turn));
    // The log on show now belongs to another visit and can't tell whether the turn arrived.
    if (failed && !here) throw failed;
    if (failed && !arrived(message)) {
      pending.value = '';
      throw failed;
    }
    unanswered = undefined;
    work.noteOrder(sessionId, { after, turns: 1 });
    // The answer was lost but the run goes on; the polling removes this notice once the run is
    // over.
    if (failed && session.value?.status === 'RUNNING') notice.value = BACKGROUND_NOTICE;
  }

  /** Only the answer may have been lost: the log knows. */
  function arrived(message: string): boolean {
    if (!hasMessage(events.value, 'USER_TURN', message, baseline.value)) return false;
    // The turn is in the log, so its request is used up even if the run FAILED. The words then
    // return to the box, and sending them again makes a new request id.
    unanswered = undefined;
    return session.value?.status !== 'FAILED';
  }

  function turnFor(sessionId: string, message: string): CommanderTurnRequest {
    // Repeating the same words in the same session reuses the whole turn, with its request id and
    // its earlier page context. Another text or session replaces it.
    const again = unanswered?.sessionId === sessionId && unanswered.turn.message === message;
    if (!again || !unanswered) {
      const turn = { message, requestId: createUuid(), uiContext: work.pageContext() };
      unanswered = { sessionId, turn };
    }
    return unanswered.turn;
  }

  async function steerRun(): Promise<void> {
    const message = correction.value.trim();
    const { sessionId } = session.value ?? {};
    if (!message || !sessionId || steering.value) return;
    const since = lastSequence(events.value);
    steering.value = true;
    failure.value = '';
    const { failed, here } = await work.attempt(async () => {
      const steered = { message, requestId: createUuid() };
      return (await steerCommanderSessionApi(sessionId, steered)).session;
    });
    if (!here) return;
    steering.value = false;
    if (failed && !hasMessage(events.value, 'STEER_INJECTED', message, since)) {
      return work.fail(failed, '纠偏消息未能送达，请稍后重试。');
    }
    // A correction that was changed while this one was on its way stays in the field.
    if (correction.value.trim() === message) correction.value = '';
    notice.value = '已向当前运行轮次注入纠偏要求。';
  }
}
