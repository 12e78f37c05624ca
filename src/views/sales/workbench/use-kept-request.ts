import { ref, shallowRef } from 'vue';

import {
  definiteFailureStatus,
  describeReplayRejected,
  describeVerifyFailure,
  describeWriteFailure,
  isReplayRejected,
} from '@/api/write-outcome';
import type { Step } from '@/records/use-step';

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
  unreadable: string;
}

export type KeptRequest = ReturnType<typeof useKeptRequest>;

/**
 * A write that is stored before it goes out, one for each user. Until its outcome is known, also
 * after a reload, nothing else is sent: it can be looked up, then sent again as it was, then given up.
 */
export function useKeptRequest<Request, Receipt>(options: {
  identity: string;
  /** Whether the request has taken effect. */
  lookUp: (request: Request) => Promise<boolean>;
  onDone: () => void;
  onRefused?: () => void;
  /** Nothing for what is no such request. */
  parse: (stored: unknown) => Request | undefined;
  replayed: (receipt: Receipt) => string;
  /** Rejects unless the answer is for this very request. */
  send: (request: Request) => Promise<Receipt>;
  /** Other steps of the same panel wait for it too. */
  step: Step;
  storageKey: string;
  texts: KeptRequestTexts;
}) {
  const { onDone, onRefused, step, texts } = options;
  const storageKey = `${options.storageKey}:${options.identity}`;
  const kept = shallowRef<Request>();
  const notice = shallowRef<KeptRequestNotice>();
  const question = ref<'' | 'discard' | 'replay'>('');
  const replayOffered = ref(false);
  const discardOffered = ref(false);

  try {
    kept.value = options.parse(JSON.parse(sessionStorage.getItem(storageKey) ?? 'null'));
  } catch {
    tell('error', texts.unreadable);
  }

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

  async function submit(request: Request): Promise<void> {
    if (step.busy.value || kept.value) return;
    try {
      sessionStorage.setItem(storageKey, JSON.stringify(request));
    } catch {
      tell('error', texts.notStored);
      return;
    }
    kept.value = request;
    notice.value = undefined;
    await step.start(
      async (isCurrent) => {
        await options.send(request);
        if (!isCurrent()) return;
        settle();
        onDone();
      },
      (error) => {
        if (definiteFailureStatus(error) === undefined) {
          tell('error', texts.unconfirmed);
          return;
        }
        settle();
        tell('error', describeWriteFailure(error, texts.refused));
        onRefused?.();
      },
    );
  }

  async function verify(): Promise<void> {
    const request = kept.value;
    if (!request || step.busy.value) return;
    await step.start(
      async (isCurrent) => {
        const done = await options.lookUp(request);
        if (!isCurrent()) return;
        if (done) {
          settle();
          onDone();
          return;
        }
        replayOffered.value = true;
        tell('warning', texts.missing);
      },
      () => tell('error', texts.checkFailed),
    );
  }

  /** The service does a request at most once, however often it comes. */
  async function replay(): Promise<void> {
    const request = kept.value;
    if (!request || step.busy.value || !replayOffered.value) return;
    question.value = '';
    notice.value = undefined;
    await step.start(
      async (isCurrent) => {
        const receipt = await options.send(request);
        if (!isCurrent()) return;
        settle();
        tell('success', options.replayed(receipt));
        onDone();
      },
      (error) => {
        if (isReplayRejected(error)) {
          settle();
          tell('error', describeReplayRejected(error, texts.refused, texts.seeAlso));
        } else {
          discardOffered.value = true;
          tell('warning', describeVerifyFailure(error));
        }
      },
    );
  }

  function discard(): void {
    if (!kept.value || step.busy.value || !discardOffered.value) return;
    settle();
    tell('success', texts.discarded);
  }

  /** The outcome is known, or nobody asks for it any more. */
  function settle() {
    sessionStorage.removeItem(storageKey);
    kept.value = undefined;
    notice.value = undefined;
    question.value = '';
    replayOffered.value = false;
    discardOffered.value = false;
  }

  function tell(type: KeptRequestNotice['type'], text: string) {
    notice.value = { text, type };
  }
}
