import { ref, shallowRef } from 'vue';

import {
  describeMobileReadFailure,
  describeMobileSubmitFailure,
} from '@/api/failures/mobile-failure';
import type { MobileSubmitFailure } from '@/api/failures/mobile-failure';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { isOffline } from '@/components/mobile/command';
import { createTurns } from '@/shared/late-answers';
import { MOBILE_COPY } from '@/shared/mobile-copy';

interface TodoNotice {
  /** Why the service refused it */
  detail?: string;
  message: string;
  traceId?: string;
  type: 'error' | 'warning';
}

type Refusal = Exclude<MobileSubmitFailure, { kind: 'session-expired' | 'unknown' }>;

/**
 * The write of a to-do sheet. Once its outcome is open it is kept with its to-do, and nothing else is
 * sent: it can be looked up and, when the service knows nothing of it, sent again as it was.
 */
export function useTodoWrite<Request extends { requestId: string }>(options: {
  keep: (request: null | Request) => void;
  kept: () => null | Request;
  /** What the service knows of the request; nothing when it does not know it. */
  lookUp: (request: Request) => Promise<unknown>;
  missingText: string;
  onDone: (request: Request, found?: unknown) => void;
  onRefused?: () => void;
  refusalText: (refusal: Refusal) => string;
  send: (request: Request) => Promise<null | undefined | { requestId?: string }>;
  /** Too many requests are no answer to whether this one took effect. */
  throttledIsOpen?: boolean;
  unconfirmedText: string;
  /** It is made on the version of the record that the user saw. */
  versioned?: boolean;
}) {
  const { unconfirmedText } = options;
  const turns = createTurns();
  const busy = ref(false);
  const notice = shallowRef<TodoNotice>();
  const pending = shallowRef<null | Request>(null);
  /** The service knows nothing of the pending request. */
  const missing = ref(false);

  return { begin, busy, missing, notice, pending, repeat, submit, verify };

  /** For the to-do that the sheet now shows; answers for the one before no longer count. */
  function begin(): void {
    turns.end();
    busy.value = false;
    missing.value = false;
    pending.value = options.kept();
    notice.value = pending.value ? { message: unconfirmedText, type: 'warning' } : undefined;
  }

  async function submit(request: Request): Promise<void> {
    if (!busy.value && !pending.value) await send(request);
  }

  /** The service does a request at most once, however often it comes. */
  async function repeat(): Promise<void> {
    if (!busy.value && pending.value && missing.value) await send(pending.value);
  }

  async function send(request: Request): Promise<void> {
    if (isOffline()) {
      notice.value = { message: MOBILE_COPY.networkUnreachable, type: 'error' };
      return;
    }
    notice.value = undefined;
    const refused = await work(async (isCurrent) => {
      try {
        const receipt = await options.send(request);
        if (!isCurrent()) return false;
        if (receipt?.requestId === request.requestId) finish(request);
        else leaveOpen(request);
      } catch (error) {
        if (isCurrent()) return judge(error, request);
      }
      return false;
    });
    // The sheet reads anew after a refusal, and must be free by then.
    if (refused) options.onRefused?.();
  }

  async function verify(): Promise<void> {
    const request = pending.value;
    if (!request || busy.value) return;
    await work(async (isCurrent) => {
      try {
        const found = await options.lookUp(request);
        if (!isCurrent()) return;
        missing.value = !found;
        if (found) finish(request, found);
        else notice.value = { message: options.missingText, type: 'warning' };
      } catch (error) {
        const { kind, message, traceId } = describeMobileReadFailure(error);
        if (!isCurrent() || kind === 'session-expired') return;
        notice.value = { message: `${unconfirmedText}${message}`, traceId, type: 'warning' };
      }
    });
  }

  async function work<T>(job: (isCurrent: () => boolean) => Promise<T>): Promise<T> {
    const isCurrent = turns.begin();
    busy.value = true;
    try {
      return await job(isCurrent);
    } finally {
      if (isCurrent()) busy.value = false;
    }
  }

  /** True when the service surely refused it. */
  function judge(error: unknown, request: Request): boolean {
    const failure = describeMobileSubmitFailure(error, { versioned: options.versioned });
    if (failure.kind === 'session-expired') return false;
    const traceId = 'traceId' in failure ? failure.traceId : undefined;
    const status = definiteFailureStatus(error);
    const open = status === undefined || (options.throttledIsOpen === true && status === 429);
    if (open || failure.kind === 'unknown') {
      leaveOpen(request, traceId);
      return false;
    }
    settle();
    const detail = failure.kind === 'rejected' ? failure.detail : undefined;
    notice.value = { detail, message: options.refusalText(failure), traceId, type: 'error' };
    return true;
  }

  function leaveOpen(request: Request, traceId?: string) {
    options.keep(request);
    pending.value = request;
    missing.value = false;
    notice.value = { message: unconfirmedText, traceId, type: 'warning' };
  }

  function finish(request: Request, found?: unknown) {
    settle();
    options.onDone(request, found);
  }

  /** What became of the request is known. */
  function settle() {
    options.keep(null);
    pending.value = null;
    missing.value = false;
    notice.value = undefined;
  }
}
