import { ref, shallowRef } from 'vue';

import {
  definiteFailureStatus,
  describeReplayRejected,
  describeVerifyFailure,
  describeWriteFailure,
  isReplayRejected,
} from '@/api/failures/write-outcome';

import { keepInTab } from './request-keeper';
import { usePendingWrite } from './use-pending-write';
import type { Identified } from './use-pending-write';
import type { Step } from '../use-step';

interface KeptRequestNotice {
  text: string;
  type: 'error' | 'success' | 'warning';
}

interface KeptRequestTexts {
  checkFailed: string;
  discarded: string;
  /** Nothing was sent, as the request could not be stored. */
  notStored: string;
  /** Why a write is refused, when the service gives no reason. */
  refused: string;
  /** Told when the service knows nothing of the request. */
  missing: string;
  /** Where to see whether a request took effect that no longer can. */
  seeAlso: string;
  unconfirmed: string;
}

export type KeptRequest = ReturnType<typeof useKeptRequest>;

/**
 * A write that outlives the page, one for each user. Until its outcome is known nothing else is
 * sent: it can be looked up, then sent again as it was, then given up.
 */
export function useKeptRequest<C extends object, Receipt>(options: {
  /** Names the place where it is kept. */
  key: string;
  /** Whether the request has taken effect. */
  lookUp: (request: Identified<C>) => Promise<boolean>;
  onDone: () => void;
  onRefused?: () => void;
  replayed: (receipt: Receipt) => string;
  /** Rejects unless the answer is for this very request. */
  send: (request: Identified<C>) => Promise<Receipt>;
  /** Other steps of the same panel wait for it too. */
  step: Step;
  texts: KeptRequestTexts;
}) {
  const { onDone, step, texts } = options;
  const notice = shallowRef<KeptRequestNotice>();
  const question = ref<'' | 'discard' | 'replay'>('');
  const replayOffered = ref(false);
  const discardOffered = ref(false);
  let replaying = false;
  const request = usePendingWrite({
    describe,
    kept: keepInTab<Identified<C>>(options.key),
    lookUp: async (sent) => ({ found: await options.lookUp(sent) }),
    onFound: finish,
    onRefused: options.onRefused,
    onSaved(receipt: Receipt) {
      finish();
      if (replaying) tell('success', options.replayed(receipt));
    },
    send: options.send,
    step,
  });
  const kept = request.pending;

  return {
    busy: step.busy,
    discard,
    discardOffered,
    kept,
    notice,
    question,
    replay,
    replayOffered,
    submit,
    tell,
    verify,
  };

  async function submit(content: Omit<C, 'requestId'>): Promise<void> {
    if (kept.value) return;
    notice.value = undefined;
    await request.submit(content);
  }

  /** Tells it as a notice. */
  function describe(error: unknown): string {
    const refused = definiteFailureStatus(error) !== undefined;
    if (replaying && isReplayRejected(error)) {
      settle();
      tell('error', describeReplayRejected(error, texts.refused, texts.seeAlso));
    } else if (replaying) {
      discardOffered.value = true;
      tell('warning', describeVerifyFailure(error));
    } else if (refused) {
      tell('error', describeWriteFailure(error, texts.refused));
    } else {
      tell('error', kept.value ? texts.unconfirmed : texts.notStored);
    }
    return '';
  }

  async function verify(): Promise<void> {
    await request.check();
    if (step.failure.value) tell('error', texts.checkFailed);
    if (!request.receiptMissing.value) return;
    replayOffered.value = true;
    tell('warning', texts.missing);
  }

  /** The service does a request at most once, however often it comes. */
  async function replay(): Promise<void> {
    if (!kept.value || !replayOffered.value) return;
    question.value = '';
    notice.value = undefined;
    replaying = true;
    await request.submit(kept.value);
    replaying = false;
  }

  function discard(): void {
    if (!kept.value || step.busy.value || !discardOffered.value) return;
    request.discard();
    settle();
    tell('success', texts.discarded);
  }

  function finish() {
    settle();
    onDone();
  }

  /** The outcome is known, or nobody asks for it any more. */
  function settle() {
    notice.value = undefined;
    question.value = '';
    replayOffered.value = false;
    discardOffered.value = false;
  }

  function tell(type: KeptRequestNotice['type'], text: string) {
    notice.value = { text, type };
  }
}
