import { computed, ref, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import { definiteFailureStatus, isReplayRejected } from '@/api/write-outcome';
import { createUuid } from '@/shared/random';
import { sameContent } from '@/shared/same-content';

import type { KeptRequest } from './kept-request';
import { LOOK_TEXT } from './open-outcome';
import type { Step } from './use-step';

/** What was sent, with the id by which the service knows it. */
export type Identified<C> = C & { requestId: string };

/**
 * How far a write has come: it took effect, the service still works on it, it never arrived, or
 * what was found belongs to another command.
 */
export type WriteProgress = 'absent' | 'done' | 'foreign' | 'running';

const OPEN_TEXT = '上一次提交的结果还没有确认，请先核对，再提交新的内容。';

/**
 * A write that the service knows by its request id. While its outcome is open it is kept, and goes
 * out again only as it was: lock the fields while `unconfirmed`. Without a `lookUp` the same
 * request sent again finds out. A refusal ends it and leaves the typed input alone.
 */
export function usePendingWrite<C extends object, Answer, Receipt = { found?: boolean }>(options: {
  /** Words a failed write; unless given, the step does. */
  describe?: (error: unknown) => string;
  /** Tells what came of it, until the next step. */
  info?: Ref<string>;
  /** Where the open request outlives this panel, or the page (`kept-request.ts`) */
  kept?: KeptRequest<Identified<C>>;
  lookUp?: (write: Identified<C>) => Promise<Receipt>;
  /** Told when the service has no receipt of the write. */
  missingText?: string;
  /** An earlier attempt has taken effect; the same as `onSaved` without a `lookUp`. */
  onFound?: (receipt: Receipt, isCurrent: () => boolean) => unknown;
  /** The reason is told by now. */
  onRefused?: (error: unknown) => unknown;
  onSaved: (answer: Answer, write: Identified<C>) => unknown;
  /** For answers that can also say "not yet": those settle nothing. */
  progressOfAnswer?: (answer: Answer) => WriteProgress;
  /** What a receipt says; unless given, `found` means done. */
  progressOfReceipt?: (receipt: Receipt, write: Identified<C>) => WriteProgress;
  /** Shows after an open outcome what may have come of it, false when it cannot: other content may follow. */
  reread?: () => Promise<unknown>;
  /** Told while the service still works on the write. */
  runningText?: string;
  send: (write: Identified<C>) => Promise<Answer>;
  /**
   * Other steps of the same panel wait for it too. The work of a page (`usePageWork`) is one as
   * well: it locks the page by itself, and what somebody has looked at since gives way.
   */
  step: Pick<Step, 'busy' | 'failure' | 'run'> & { blocked?: Readonly<Ref<boolean>> };
}) {
  const { describe, info = ref(''), kept, lookUp, step } = options;
  const { missingText = '', runningText = '上次提交仍在处理，请稍后再核对。' } = options;
  const { progressOfAnswer = () => 'done', progressOfReceipt = foundOrAbsent } = options;
  const pending = shallowRef(kept?.read());
  /** Nobody knows yet whether the write took effect. */
  const unconfirmed = ref(pending.value !== undefined);

  // Somebody has looked, or closed what was open.
  watch(
    () => step.blocked?.value === true,
    (blocked) => !blocked && release(),
    { flush: 'sync' },
  );

  return {
    busy: step.busy,
    check,
    discard,
    info,
    pending,
    /** It never arrived, so other content may go out in its place. */
    receiptMissing: computed(
      () => pending.value !== undefined && !unconfirmed.value && !step.busy.value,
    ),
    release,
    retry,
    submit,
    tookEffect,
    unconfirmed,
  };

  /** True when the write took effect. What is still open goes first, under its own id. */
  async function submit(content: Omit<C, 'requestId'>): Promise<boolean> {
    if (step.busy.value || step.blocked?.value) return false;
    const open = pending.value;
    const repeated = open && sameContent({ ...open, requestId: '' }, { ...content, requestId: '' });
    if (open && repeated) return deliver(open);
    if (unconfirmed.value) {
      step.failure.value = OPEN_TEXT;
      return false;
    }
    return deliver({ ...content, requestId: createUuid() } as Identified<C>);
  }

  async function deliver(write: Identified<C>): Promise<boolean> {
    info.value = '';
    let done = false;
    await step.run(
      async (isCurrent) => {
        const answer = await send(write);
        done = progressOfAnswer(answer) === 'done';
        // Also when the panel is gone by now: nobody has to ask for it again.
        if (done) settle(write);
        else unconfirmed.value = true;
        if (!isCurrent()) return;
        if (done) await options.onSaved(answer, write);
        else info.value = runningText;
      },
      describe &&
        (async (error) => {
          step.failure.value = describe(error);
          if (pending.value !== write) await options.onRefused?.(error);
          else if (options.reread) await lookAround(write, options.reread);
        }),
    );
    return done;
  }

  async function lookAround(write: Identified<C>, reread: () => Promise<unknown>): Promise<void> {
    const text = step.failure.value;
    const stands = await reread().catch(() => false);
    if (pending.value !== write) return;
    if (stands !== false) release();
    step.failure.value = `${text}${LOOK_TEXT}`;
  }

  async function send(write: Identified<C>): Promise<Answer> {
    const isFirst = pending.value !== write;
    pending.value = write;
    kept?.write(write);
    try {
      return await options.send(write);
    } catch (error) {
      const refused = definiteFailureStatus(error) !== undefined;
      // Turned away for a while, or from what is no longer the user's, the first try is still open.
      if (refused && (isFirst || isReplayRejected(error))) settle(write);
      else if (!refused) unconfirmed.value = true;
      throw error;
    }
  }

  /** Asks what became of the write; only without a `lookUp` it is sent again. */
  async function check(): Promise<void> {
    const write = pending.value;
    if (!write || step.busy.value) return;
    if (!lookUp) {
      await deliver(write);
      return;
    }
    info.value = '';
    await step.run(async (isCurrent) => {
      const receipt = await lookUp(write);
      const progress = progressOfReceipt(receipt, write);
      if (!isCurrent()) return;
      unconfirmed.value = progress !== 'absent';
      if (progress === 'done') {
        discard();
        await options.onFound?.(receipt, isCurrent);
      } else {
        info.value = progress === 'absent' ? missingText : runningText;
      }
    });
  }

  /**
   * For a page that has read its record again and finds another version: whether that is this
   * write's doing. By now it can only be answered, no longer take effect.
   */
  async function tookEffect(): Promise<boolean> {
    const write = pending.value;
    if (!write) return false;
    try {
      const progress = lookUp
        ? progressOfReceipt(await lookUp(write), write)
        : progressOfAnswer(await send(write));
      if (progress === 'done') settle(write);
      return progress === 'done';
    } catch (error) {
      if (pending.value === write) throw error;
      return false;
    }
  }

  async function retry(): Promise<void> {
    if (pending.value && !unconfirmed.value && !step.busy.value) await deliver(pending.value);
  }

  /** Other content may follow; the same still goes out under the same id. */
  function release(): void {
    unconfirmed.value = false;
  }

  function settle(write: Identified<C>): void {
    if (pending.value === write) discard();
    else kept?.forget(write.requestId);
  }

  /** The request is over, or given up. */
  function discard(): void {
    if (pending.value) kept?.forget(pending.value.requestId);
    pending.value = undefined;
    unconfirmed.value = false;
    info.value = '';
  }
}

function foundOrAbsent(receipt: unknown): WriteProgress {
  return (receipt as { found?: boolean } | null)?.found === true ? 'done' : 'absent';
}
