import { computed, ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { definiteFailureStatus } from '@/api/write-outcome';

import type { Step } from './use-step';

interface IdentifiedWrite {
  requestId: string;
}

/**
 * A write that the service knows by its request id. While its outcome is open it is kept: it can be
 * looked up, and is sent again only as it was. A refusal ends it and leaves the typed input alone.
 */
export function usePendingWrite<
  W extends IdentifiedWrite,
  Answer,
  Receipt extends { found?: boolean },
>(options: {
  /** Words a failed write. */
  describe: (error: unknown) => string;
  /** Tells what came of it, until the next step. */
  info?: Ref<string>;
  lookUp: (write: W) => Promise<Receipt>;
  /** Told when the service has no receipt of the write. */
  missingText: string;
  /** An earlier attempt has taken effect. */
  onFound: (receipt: Receipt, isCurrent: () => boolean) => unknown;
  /** The reason is told by now. */
  onRefused?: (error: unknown) => unknown;
  onSaved: (answer: Answer, write: W) => unknown;
  send: (write: W) => Promise<Answer>;
  /** Other steps of the same page wait for it too. */
  step: Step;
}) {
  const { describe, info = ref(''), step } = options;
  const pending = shallowRef<W>();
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

  /** True when the write took effect. */
  async function submit(write: W): Promise<boolean> {
    if (step.busy.value) return false;
    pending.value = write;
    receiptMissing.value = false;
    info.value = '';
    return step.run(
      async (isCurrent) => {
        const answer = await options.send(write);
        if (!isCurrent()) return;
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
  }

  /** Asks whether the write arrived; nothing is sent again by itself. */
  async function check(): Promise<void> {
    const write = pending.value;
    if (!write || step.busy.value) return;
    info.value = '';
    await step.run(async (isCurrent) => {
      const receipt = await options.lookUp(write);
      if (!isCurrent()) return;
      if (receipt.found) {
        discard();
        await options.onFound(receipt, isCurrent);
      } else {
        receiptMissing.value = true;
        info.value = options.missingText;
      }
    });
  }

  async function retry(): Promise<void> {
    if (pending.value && receiptMissing.value) await submit(pending.value);
  }

  function discard(): void {
    pending.value = undefined;
    receiptMissing.value = false;
    info.value = '';
  }
}
