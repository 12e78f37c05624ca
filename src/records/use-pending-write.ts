import { computed, ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { definiteFailureStatus } from '@/api/write-outcome';
import { createUuid } from '@/shared/random';
import { sameContent } from '@/shared/same-content';

import type { KeptRequest } from './kept-request';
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
  /** Words a failed write. */
  describe: (error: unknown) => string;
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
  /** Told while the service still works on the write. */
  runningText?: string;
  send: (write: Identified<C>) => Promise<Answer>;
  /** Other steps of the same page wait for it too. */
  step: Step;
}) {
  const { describe, info = ref(''), kept, lookUp, step } = options;
  const { missingText = '', runningText = '上次提交仍在处理，请稍后再核对。' } = options;
  const { progressOfAnswer = () => 'done', progressOfReceipt = foundOrAbsent } = options;
  const pending = shallowRef(kept?.read());
  const receiptMissing = ref(false);

  return {
    busy: step.busy,
    check,
    discard,
    info,
    pending,
    receiptMissing,
    retry,
    submit,
    /** Nobody knows yet whether the write took effect. */
    unconfirmed: computed(() => pending.value !== undefined && !receiptMissing.value),
  };

  /** True when the write took effect. What is still open goes first, under its own id. */
  async function submit(content: Omit<C, 'requestId'>): Promise<boolean> {
    if (step.busy.value) return false;
    const open = pending.value;
    const repeated = open && sameContent({ ...open, requestId: '' }, { ...content, requestId: '' });
    if (open && repeated) return deliver(open);
    if (open && !receiptMissing.value) {
      step.failure.value = OPEN_TEXT;
      return false;
    }
    return deliver({ ...content, requestId: createUuid() } as Identified<C>);
  }

  async function deliver(write: Identified<C>): Promise<boolean> {
    keep(write);
    info.value = '';
    let settled = false;
    const answered = await step.run(
      async (isCurrent) => {
        const answer = await options.send(write);
        settled = progressOfAnswer(answer) === 'done';
        // Also when the panel is gone by now: nobody has to ask for it again.
        if (settled) kept?.forget(write.requestId);
        if (!isCurrent()) return;
        if (!settled) {
          info.value = runningText;
          return;
        }
        discard();
        await options.onSaved(answer, write);
      },
      async (error) => {
        const refused = definiteFailureStatus(error) !== undefined;
        if (refused) discard();
        step.failure.value = describe(error);
        if (refused) await options.onRefused?.(error);
      },
    );
    return answered && settled;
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
      receiptMissing.value = progress === 'absent';
      if (progress === 'done') {
        discard();
        await options.onFound?.(receipt, isCurrent);
      } else {
        info.value = progress === 'absent' ? missingText : runningText;
      }
    });
  }

  async function retry(): Promise<void> {
    if (pending.value && receiptMissing.value && !step.busy.value) await deliver(pending.value);
  }

  function keep(write: Identified<C>): void {
    pending.value = write;
    receiptMissing.value = false;
    kept?.write(write);
  }

  /** The request is over, or given up. */
  function discard(): void {
    if (pending.value) kept?.forget(pending.value.requestId);
    pending.value = undefined;
    receiptMissing.value = false;
    info.value = '';
  }
}

function foundOrAbsent(receipt: unknown): WriteProgress {
  return (receipt as { found?: boolean } | null)?.found === true ? 'done' : 'absent';
}
