import { computed, ref } from 'vue';
import type { Ref } from 'vue';

import { NOT_SENT_STATUS, takeOver } from '@/api/client/failure-marks';
import { definiteFailureStatus } from '@/api/failures/write-outcome';

import { LOOK_TEXT, SAVED_UNREAD_TEXT } from './open-outcome';
import type { RequestKeeper } from './request-keeper';
import { toldUntilSignedIn } from './told-until-signed-in';
import { OPEN_REQUEST_TEXT, useOpenRequest } from './use-open-request';
import type { Identified, WriteProgress } from './use-open-request';
import type { Step } from '../use-step';

export type { Identified, WriteProgress } from './use-open-request';

/** As the form that it was sent from shows it. */
export type OpenWrite = Pick<
  ReturnType<typeof usePendingWrite>,
  'busy' | 'check' | 'discard' | 'pending' | 'receiptMissing' | 'retry' | 'unconfirmed'
>;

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
  /** Where the open request outlives this panel, or the page (`request-keeper.ts`) */
  kept?: RequestKeeper<Identified<C>>;
  lookUp?: (write: Identified<C>) => Promise<Receipt>;
  /** Told when the service has no receipt of the write. */
  missingText?: string;
  /** An earlier attempt has taken effect; the same as `onSaved` without a `lookUp`. */
  onFound?: (receipt: Receipt, isCurrent: () => boolean) => unknown;
  /** The reason is told by now. What was never sent, as without a network, has nothing read anew. */
  onRefused?: (error: unknown) => unknown;
  onSaved: (answer: Answer, write: Identified<C>) => unknown;
  /** For answers that can also say "not yet": those settle nothing. */
  progressOfAnswer?: (answer: Answer) => WriteProgress;
  /** What a receipt says; unless given, `found` means done. */
  progressOfReceipt?: (receipt: Receipt, write: Identified<C>) => WriteProgress;
  /** Shows after an open outcome what may have come of it, false when it cannot: other content may follow. */
  reread?: () => Promise<unknown>;
  /** Told while the service still works on the write; what it answered may say more. */
  runningText?: string | ((answer: Answer | Receipt) => string);
  send: (write: Identified<C>) => Promise<Answer>;
  /** Other steps of the same panel wait for it too. */
  step: Pick<Step, 'busy' | 'failure' | 'run'>;
}) {
  const { describe, info = ref(''), lookUp, reread, step } = options;
  const { missingText = '', runningText = '上次提交仍在处理，请稍后再核对。' } = options;
  const tellRunning = (answer: Answer | Receipt) => {
    info.value = typeof runningText === 'string' ? runningText : runningText(answer);
  };
  const request = useOpenRequest(options);
  const { pending, release, unconfirmed } = request;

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
    unconfirmed,
  };

  /** True when the write took effect. What is still open goes first, under its own id. */
  async function submit(content: Omit<C, 'requestId'>): Promise<boolean> {
    if (step.busy.value) return false;
    const write = request.identify(content);
    if (write) return deliver(write);
    if (reread && (await reread().catch(() => false)) !== false) release();
    step.failure.value = OPEN_REQUEST_TEXT;
    return false;
  }

  async function deliver(write: Identified<C>): Promise<boolean> {
    info.value = '';
    let saved = false;
    let refusal: unknown;
    await step.run(
      async (isCurrent) => {
        const { answer, done } = await request.send(write).catch((error: unknown) => {
          refusal = error;
          throw error;
        });
        saved = done;
        if (!isCurrent()) return;
        if (done) await show(() => options.onSaved(answer, write), isCurrent);
        else tellRunning(answer);
      },
      describe &&
        (async (error) => {
          step.failure.value = describe(error);
          if (definiteFailureStatus(error) === NOT_SENT_STATUS) return;
          if (pending.value !== write) await options.onRefused?.(error);
          else if (reread) await lookAround(write, reread);
        }),
    );
    toldUntilSignedIn(step.failure, refusal);
    return saved;
  }

  /** What was done stays done, also when it cannot be read afterwards. */
  async function show(job: () => unknown, isCurrent: () => boolean): Promise<void> {
    try {
      await job();
    } catch (error) {
      takeOver(error);
      if (isCurrent()) step.failure.value = SAVED_UNREAD_TEXT;
    }
  }

  async function lookAround(write: Identified<C>, look: () => Promise<unknown>): Promise<void> {
    const text = step.failure.value;
    const stands = await look().catch(() => false);
    if (pending.value !== write) return;
    if (stands !== false) release();
    step.failure.value = `${text}${LOOK_TEXT}`;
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
      const progress = request.judge(receipt, write);
      if (!isCurrent()) return;
      unconfirmed.value = progress !== 'absent';
      if (progress === 'done') {
        request.discard();
        await show(() => options.onFound?.(receipt, isCurrent), isCurrent);
      } else if (progress === 'absent') {
        info.value = missingText;
      } else {
        tellRunning(receipt);
      }
    });
  }

  async function retry(): Promise<void> {
    if (pending.value && !unconfirmed.value && !step.busy.value) await deliver(pending.value);
  }

  /** The request is given up. */
  function discard(): void {
    request.discard();
    info.value = '';
  }
}
