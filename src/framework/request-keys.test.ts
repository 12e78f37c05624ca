/*
 * Exercises `obtainRequestKey` against a storage backed by a Map and rebuilt before each test, so
 * no key carries over. The scope stays fixed while payload and operation vary.
 */
import { beforeEach, expect, it } from 'vitest';

import { obtainRequestKey } from './request-keys';

let items: Map<string, string>;
let storage: Storage;

beforeEach(() => {
  items = new Map();
  storage = {
    getItem: (key: string) => items.get(key) ?? null,
    setItem: (key: string, value: string) => items.set(key, value),
  } as unknown as Storage;
});

const keyOf = (payload: unknown, operation = 'create') =>
  obtainRequestKey(storage, 'corvane-crm.leads:1:2', operation, payload);

it('keeps the id while the same body is sent, and only then', async () => {
  const first = await keyOf({ name: '甲' });
  expect(await keyOf({ name: '甲' })).toBe(first);
  expect(await keyOf({ name: '甲' }, 'edit:7')).not.toBe(first);
  const changed = await keyOf({ name: '乙' });
  expect(changed).not.toBe(first);
  // `create` has one entry, which now holds the fingerprint of 乙; going back to 甲 therefore gives
  // a third id instead of the first.
  expect([first, changed]).not.toContain(await keyOf({ name: '甲' }));
  expect(items.size).toBe(2);
});

it('replaces an entry that is broken or has no proper id', async () => {
  const good = await keyOf({});
  const [storageKey = ''] = items.keys();
  const entry = JSON.parse(items.get(storageKey) ?? '') as { fingerprint: string };
  // Unparsable text, a JSON null, and the right fingerprint beside a 35-character key.
  for (const stored of ['{', 'null', JSON.stringify({ ...entry, key: good.slice(1) })]) {
    items.set(storageKey, stored);
    expect(await keyOf({})).toMatch(/^[\da-f-]{36}$/);
    expect(items.get(storageKey)).not.toBe(stored);
  }
});
