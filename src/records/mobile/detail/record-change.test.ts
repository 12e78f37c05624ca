/*
 * Runs `submit` of `recordChange` against a record held in memory and counts the reads that
 * follow, once for an answer with the record and once for an empty one.
 */
import { expect, it } from 'vitest';

import { recordChange } from './record-change';

it.each([
  ['the record', { name: '新名称', version: '2' }, 0],
  ['nothing', {}, 1],
])('a change that is answered with %s gives the record as it is now', async (_, answer, reads) => {
  const stored = { name: '旧名称', version: '1' };
  let read = 0;
  const change = recordChange({
    fields: () => ({ name: '新名称' }),
    fieldsOf: ({ name }) => ({ name }),
    fill: () => undefined,
    isEditable: () => true,
    read: async () => {
      read += 1;
      return { ...stored };
    },
    record: stored,
    resultOf: (record) => record,
    send: async ({ name }) => {
      // Saved in both cases, so after `{}` the single read finds version 2.
      Object.assign(stored, { name, version: '2' });
      return answer as typeof stored;
    },
    versionOf: ({ version }) => version,
  });
  expect(await change.submit({ requestId: '' })).toEqual({ name: '新名称', version: '2' });
  expect(read).toBe(reads);
});
