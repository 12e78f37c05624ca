/*
 * Runs the XMLHttpRequest transport against a real server, calling `sendFromPage` directly so that
 * no early answer can step in. It covers the content and headers of an answer, the progress of an
 * upload, and the code given when no answer comes.
 */
import { expect, test } from 'vitest';

import type { HttpFailure } from './http-failure';
import type { SentRequest } from './transport';
import { sendFromPage } from './transport';

const ask = (address: string, options: Partial<SentRequest> = {}) =>
  sendFromPage({ address, method: 'GET', timeout: 10_000, ...options });

test('an answer comes with its headers, in text or as a file', async () => {
  const { data, headers, status } = await ask('/package.json');
  expect([status, headers.get('content-TYPE')]).toEqual([200, expect.stringContaining('json')]);
  const file = await ask('/package.json', { responseType: 'blob' });
  expect(await (file.data as Blob).text()).toBe(data);
});

test('an upload tells how far it has come, up to its end', async () => {
  const body = new FormData();
  body.set('file', new Blob(['x'.repeat(100_000)]));
  const shares: number[] = [];
  const onUploadProgress = ({ loaded, total }: ProgressEvent) => shares.push(loaded / total);
  await ask('/package.json', { body, method: 'POST', onUploadProgress });
  expect(shares.at(-1)).toBe(1);
});

test('a call without an answer says why', async () => {
  const leaving = new AbortController();
  const calledOff = ask('/package.json', { signal: leaving.signal });
  // The first call is already under way here and is cancelled by its listener, which rejects
  // before it aborts, as `onabort` would otherwise report `ECONNABORTED`. The second call starts
  // with an aborted signal and is rejected before any request is opened.
  leaving.abort();
  const codes = [
    calledOff,
    ask('/package.json', { signal: leaving.signal }),
    ask('http://localhost:1/'),
    // Takes the server longer than that to put together.
    ask('/src/router/create-router.ts?anew', { timeout: 1 }),
  ].map((call) => call.catch(({ code }: HttpFailure) => code));
  expect(await Promise.all(codes)).toEqual([
    'ERR_CANCELED',
    'ERR_CANCELED',
    'ERR_NETWORK',
    'ECONNABORTED',
  ]);
});
