/*
 * Runs public reads and writes against a stubbed global fetch. Most tests queue their answers
 * beforehand and then look at the result, the error's shape or the number of calls; the timeout
 * test uses a fetch that never answers, with fake timers.
 */
import { afterEach, expect, it, vi } from 'vitest';

import {
  fetchPublicRead,
  fetchPublicWrite,
  PublicRequestError,
  retryAfterSeconds,
} from './public-request';

const answer = (status: number, body: unknown = {}, type = 'application/json') =>
  new Response(JSON.stringify(body), { headers: { 'Content-Type': type }, status });

function answerWith(...answers: (Error | Response)[]) {
  const fetch = vi.fn<(address: string, request: RequestInit) => Promise<Response>>(() => {
    // Answers are used up in order; a call beyond the last one rejects with undefined.
    const next = answers.shift();
    return next instanceof Response ? Promise.resolve(next) : Promise.reject(next);
  });
  vi.stubGlobal('fetch', fetch);
  return fetch;
}
const read = () => fetchPublicRead('/form', {}, '未能打开');

// Without this, the stubbed fetch and the fake clock would carry over into the next test.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

it('reads once more when the service is not there, and tells nothing of the visitor', async () => {
  const fetch = answerWith(answer(503), answer(200, { title: '需求登记' }));
  await expect(read()).resolves.toEqual({ title: '需求登记' });
  expect(fetch).toHaveBeenCalledTimes(2);
  expect(fetch.mock.calls[0]?.[1]).toMatchObject({
    cache: 'no-store',
    credentials: 'omit',
    redirect: 'error',
    referrerPolicy: 'no-referrer',
  });
});

// In the first case the reason comes from the second 503, after the repeat. A body that is not
// JSON leaves the data undefined.
it.each([
  [
    [answer(503), answer(503, { reason: 'X' })],
    { response: { data: { reason: 'X' }, status: 503 } },
  ],
  [[answer(404, 'gone', 'text/plain')], { response: { data: undefined, status: 404 } }],
  [[new TypeError('Failed to fetch')], { code: 'ERR_NETWORK' }],
])('throws what the words for failures can read', async (answers, failure) => {
  answerWith(...answers);
  await expect(read()).rejects.toMatchObject({ name: 'PublicRequestError', ...failure });
});

it('takes only JSON for an answer', async () => {
  answerWith(
    answer(200, {}, 'application/problem+json; charset=utf-8'),
    answer(200, {}, 'text/html'),
  );
  await expect(read()).resolves.toEqual({});
  // HTML fails despite its status 200, and with an error of another class.
  await expect(read()).rejects.not.toBeInstanceOf(PublicRequestError);
});

it('gives a write fifteen seconds and never sends it twice', async () => {
  vi.useFakeTimers();
  const fetch = vi.fn(
    (_address: string, { signal }: RequestInit) =>
      new Promise((_resolve, reject) => {
        // Only the abort signal settles this promise, so the outcome depends on the timeout alone.
        signal?.addEventListener('abort', () => reject(new DOMException('', 'AbortError')));
      }),
  );
  vi.stubGlobal('fetch', fetch);
  // The expectation is attached before the clock moves; otherwise the rejection would come while
  // nobody handles it.
  const outcome = expect(fetchPublicWrite('/form', {}, {}, '未完成')).rejects.toMatchObject({
    code: 'ECONNABORTED',
  });
  await vi.advanceTimersByTimeAsync(15_000);
  await outcome;
  expect(fetch).toHaveBeenCalledOnce();
});

// Five digits are capped at 3600 seconds, while six digits, zero and a date give no waiting time.
it.each([
  ['120', 120],
  ['0', undefined],
  ['99999', 3600],
  ['100000', undefined],
  ['Fri, 18 Dec 2026 02:00:00 GMT', undefined],
])('Retry-After %s gives %s', (text, seconds) => {
  const headers = new Headers({ 'Retry-After': text });
  expect(retryAfterSeconds(new PublicRequestError('', { headers, status: 429 }))).toBe(seconds);
});
