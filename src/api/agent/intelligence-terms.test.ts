/*
 * Checks the guard that accepts or refuses an answer as an insight, and the reading of a field's
 * revision. The insight cases change one valid answer at a time: five facts exceed the limit of
 * four, and a state in lower case is unknown.
 */
import { expect, test } from 'vitest';

import { isCommunicationInsightFor, profileFieldRevision } from './intelligence-terms';

const insight = { communicationId: 'c', customerId: 'k', id: 'i', missing: [], state: 'READY' };
const analysis = { actions: [], concerns: [], facts: [], strategies: [], summary: '' };

test.each([
  [{}, true],
  [{ analysis }, true],
  [{ analysis: { ...analysis, facts: [1, 2, 3, 4, 5] } }, false],
  [{ analysis: { ...analysis, summary: undefined } }, false],
  [{ missing: [1] }, false],
  [{ customerId: 'other' }, false],
  [{ state: 'ready' }, false],
])('an insight with %j: %s', (changes, fits) => {
  expect(isCommunicationInsightFor({ ...insight, ...changes }, 'c', 'k')).toBe(fits);
});

// A missing profile gives 0, while 2 ** 53 throws because it is the first integer past the safe
// range.
test('a field has the revision that the profile gives it, else none yet', () => {
  expect(profileFieldRevision(undefined, 'need')).toBe(0);
  expect(profileFieldRevision({ fieldRevisions: { need: 4 } }, 'need')).toBe(4);
  for (const revision of [-1, 1.5, 2 ** 53]) {
    expect(() => profileFieldRevision({ fieldRevisions: { need: revision } }, 'need')).toThrow(
      '字段版本无效',
    );
  }
});
