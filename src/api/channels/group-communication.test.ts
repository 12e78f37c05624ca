/*
 * Tests the parser of group communication files against the template offered for them: the
 * template itself must parse, and a table of altered copies must each throw. Most rows replace one
 * key of the template, so the rest of the file stays valid.
 */
import { expect, test } from 'vitest';

import { groupCommunicationTemplate, parseGroupCommunicationFile } from './group-communication';

const template = JSON.parse(groupCommunicationTemplate()) as Record<string, unknown>;
const said = { id: 'message-1', role: 'CUSTOMER', speaker: '王工', text: '下周到厂' };
/**
 * `JSON.stringify` drops keys set to undefined, which is how the missing key row loses `segments`.
 */
const file = (changes: object) => JSON.stringify({ ...template, ...changes });

test('the template can be read as it is, and claims neither times nor confidence', () => {
  const { segments } = parseGroupCommunicationFile(groupCommunicationTemplate());
  expect(segments).toMatchObject([{ beginMillis: null, confidence: null, id: 'message-1' }]);
});

// Trailing spaces keep the JSON valid, so that row fails on length alone. The last row has
// distinct ids and 11 × 10,000 = 110,000 characters, aimed at the total.
test.each([
  ['a list', '[]'],
  ['nothing', ''],
  ['too long a text', `${file({})}${' '.repeat(400_000)}`],
  ['a further key', file({ owner: 'x' })],
  ['a missing key', file({ segments: undefined })],
  ['another format', file({ format: 'v2' })],
  ['a blank name', file({ groupKey: '  ' })],
  ['too long a name', file({ groupLabel: 'x'.repeat(121) })],
  ['no moment', file({ occurredAt: '昨天' })],
  ['no segments', file({ segments: [] })],
  ['a claimed time', file({ segments: [{ ...said, beginMillis: 0 }] })],
  ['an id with a dot', file({ segments: [{ ...said, id: 'a.b' }] })],
  ['an id twice', file({ segments: [said, said] })],
  [
    'too much in all',
    file({
      segments: Array.from({ length: 11 }, (_, nth) => ({
        ...said,
        id: `m${nth}`,
        text: 'x'.repeat(10_000),
      })),
    }),
  ],
])('%s is refused', (_, text) => {
  expect(() => parseGroupCommunicationFile(text)).toThrow();
});
