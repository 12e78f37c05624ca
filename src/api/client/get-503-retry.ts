import { HttpFailure } from './http-failure';
import type { HttpAnswer } from './http-failure';
import type { SentRequest } from './transport';
import { send } from './transport';

const DELAY = 1000;

/** A GET that is answered 503 goes out once more after a moment. */
export async function sendWithRetry(request: SentRequest): Promise<HttpAnswer> {
  const { crmOnRetry, crmRetry, method, signal } = request;
  const answer = await send(request);
  if (answer.status !== 503 || method !== 'GET' || crmRetry === false) return answer;
  try {
    crmOnRetry?.();
  } catch {
    // The screen's own trouble; the call goes on.
  }
  await waitUnlessAborted(signal);
  return send(request);
}

/** Ends early when the call is aborted, so that nothing is left running. */
function waitUnlessAborted(signal?: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const cancel = () => {
      clearTimeout(timer);
      reject(new HttpFailure('ERR_CANCELED'));
    };
    const timer = setTimeout(() => {
      signal?.removeEventListener('abort', cancel);
      resolve();
    }, DELAY);
    signal?.addEventListener('abort', cancel, { once: true });
  });
}
