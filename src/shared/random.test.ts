/*
 * Checks ids and digests against fixed results, replacing the global `crypto` where a platform
 * without `randomUUID` or without any source is needed.
 */
import { afterEach, expect, it, vi } from 'vitest';

import { asUuid, createUuid, sha256Bytes, uuidFor } from './random';

const version4 = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/;

afterEach(() => {
  // Without this, the stubbed `crypto` would remain for the digest tests, which need the real one.
  vi.unstubAllGlobals();
});

it('makes version 4 ids with and without the platform maker', () => {
  expect(createUuid()).toMatch(version4);
  vi.stubGlobal('crypto', { getRandomValues: (bytes: Uint8Array) => bytes.fill(0xff) });
  // All bits are set, so only the forced ones differ: byte 6 becomes 4f for the version and byte 8
  // becomes bf for the variant.
  expect(createUuid()).toBe('ffffffff-ffff-4fff-bfff-ffffffffffff');
  vi.stubGlobal('crypto', undefined);
  expect(createUuid).toThrow();
});

it('makes the same id of the same text', async () => {
  const [first, again, other] = await Promise.all(['客户', '客户', '线索'].map(uuidFor));
  expect(first).toMatch(version4);
  expect([again === first, other === first]).toEqual([true, false]);
});

it('digests the UTF-8 bytes of a text', async () => {
  const hex = Buffer.from(await sha256Bytes('客户')).toString('hex');
  expect(hex).toBe('ad4af312dbc2f59366cedb1dc7880615a7606efefec9a865335a5080af99ece7');
});

it('takes only a whole id', () => {
  const id = '0AF5E3B2-91c4-4d6a-8b5e-3f2a1c9d7e60';
  // Case is kept as given, while a trailing line break or a number is refused.
  expect([asUuid(id), asUuid(`${id}\n`), asUuid(7)]).toEqual([id, null, null]);
});
