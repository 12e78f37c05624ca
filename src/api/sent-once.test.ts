/*
 * Checks that `sentOnce` fills in a missing `requestId` and leaves a given one alone.
 */
import { expect, it } from 'vitest';

import { sentOnce } from './sent-once';

it('each request gets an id of its own; one that is sent again keeps that of its first time', () => {
  // An explicit `undefined` counts as missing too.
  const ids = [{}, {}, { requestId: undefined }].map((body) => sentOnce(body).requestId);
  expect(new Set(ids).size).toBe(3);
  expect(ids).not.toContain(undefined);
  expect(sentOnce({ requestId: 'a' })).toEqual({ requestId: 'a' });
});
