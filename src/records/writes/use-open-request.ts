import { ref, shallowRef } from 'vue';

import { definiteFailureStatus, isReplayRejected } from '@/api/failures/write-outcome';
import { createUuid } from '@/shared/random';
import { sameContent } from '@/shared/same-content';

import type { RequestKeeper } from './request-keeper';

/** What was sent, with the id by which the service knows it. */
export type Identified<C> = C & { requestId: string };

/**
 * How far a write has come: it took effect, the service still works on it, it never arrived, or
 * what was found belongs to another command.
 */
export type WriteProgress = 'absent' | 'done' | 'foreign' | 'running';

export const OPEN_REQUEST_TEXT = '上一次提交的结果还没有确认，请先核对，再提交新的内容。';

/**
 * The request of a write, kept under its id until its outcome is known. Panels use it by
 * `usePendingWrite`, pages of records by `usePageWrite`.
 */
export function useOpenRequest<C extends object, Answer, Receipt = { found?: boolean }>(options: {
  kept?: RequestKeeper<Identified<C>>;
  lookUp?: (write: Identified<C>) => Promise<Receipt>;
  progressOfAnswer?: (answer: Answer) => WriteProgress;
  progressOfReceipt?: (receipt: Receipt, write: Identified<C>) => WriteProgress;
  send: (write: Identified<C>) => Promise<Answer>;
}) {
  const { kept, lookUp, progressOfAnswer = () => 'done' } = options;
  const { progressOfReceipt = foundOrAbsent } = options;
  const pending = shallowRef(kept?.read());
  /** Nobody knows yet whether it took effect. */
  const unconfirmed = ref(pending.value !== undefined);

  return {
    discard,
    identify,
    judge: progressOfReceipt,
    pending,
    release,
    send,
    sendAgain,
    tookEffect,
    unconfirmed,
  };

  /** The open request when it says the same, else a new one; nothing while another one is open. */
  function identify(content: Omit<C, 'requestId'>): Identified<C> | undefined {
    const open = pending.value;
    if (open && sameContent({ ...open, requestId: '' }, { ...content, requestId: '' })) return open;
    return unconfirmed.value
      ? undefined
      : ({ ...content, requestId: createUuid() } as Identified<C>);
  }

  /** `done` is false while the service still works on it. */
  async function send(write: Identified<C>): Promise<{ answer: Answer; done: boolean }> {
    const isFirst = pending.value !== write;
    // What cannot be kept does not go out.
    kept?.write(write);
    pending.value = write;
    try {
      const answer = await options.send(write);
      const done = progressOfAnswer(answer) === 'done';
      if (done) settle(write);
      else leaveOpen(write);
      return { answer, done };
    } catch (error) {
      const refused = definiteFailureStatus(error) !== undefined;
      // Turned away for a while, or from what is no longer the user's, the first try is still open.
      if (refused && (isFirst || isReplayRejected(error))) settle(write);
      else if (!refused) leaveOpen(write);
      throw error;
    }
  }

  /** For a screen that shows what came of the last try: the same goes out under its id. */
  async function sendAgain(content: Omit<C, 'requestId'>): Promise<Answer> {
    release();
    return (await send(identify(content) as Identified<C>)).answer;
  }

  /** Unless it was given up meanwhile. */
  function leaveOpen(write: Identified<C>): void {
    if (pending.value === write) unconfirmed.value = true;
  }

  /** Whether the open write took effect. Without a `lookUp` the same request sent again tells. */
  async function tookEffect(): Promise<boolean> {
    const write = pending.value;
    if (!write) return false;
    try {
      if (!lookUp) return (await send(write)).done;
      const done = progressOfReceipt(await lookUp(write), write) === 'done';
      if (done) settle(write);
      return done;
    } catch (error) {
      if (pending.value === write) throw error;
      return false;
    }
  }

  /** Other content may follow; the same still goes out under the same id. */
  function release(): void {
    unconfirmed.value = false;
  }

  /** Also when its panel is gone by now: nobody has to ask for it again. */
  function settle(write: Identified<C>): void {
    if (pending.value === write) discard();
    else kept?.forget(write.requestId);
  }

  /** The request is over, or given up. */
  function discard(): void {
    if (pending.value) kept?.forget(pending.value.requestId);
    pending.value = undefined;
    unconfirmed.value = false;
  }
}

function foundOrAbsent(receipt: unknown): WriteProgress {
  return (receipt as { found?: boolean } | null)?.found === true ? 'done' : 'absent';
}
