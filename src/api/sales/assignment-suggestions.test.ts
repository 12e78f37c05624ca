/*
 * Pins when a set of assignment suggestions may be shown. Each case overrides part of an otherwise
 * valid answer for the customer 'c1', so the case's name tells which rule decides.
 */
import { expect, test } from 'vitest';

import { isValidAssignmentSuggestions } from './assignment-suggestions';
import type { AssignmentSuggestions } from './assignment-suggestions';

/**
 * The defaults agree with each other, as 2 leads and 3 customers make a workload of 5. A case that
 * changes one count has to adjust the sum too.
 */
const candidate = (userId: string, activeLeads = 2, activeCustomers = 3, workload = 5) => ({
  activeCustomers,
  activeLeads,
  displayName: '林若溪',
  userId,
  workload,
});

// Each bad case breaks one rule only. The negative count has a matching sum, -1 + 3 = 2, and the
// 1001 candidates have distinct ids, so neither the sum nor a duplicate can be what fails.
test.each<[string, Partial<AssignmentSuggestions>, boolean]>([
  ['candidates', { candidates: [candidate('1'), candidate('2')] }, true],
  ['nobody', {}, true],
  ['another record', { entityId: 'c2' }, false],
  ['another rule', { ruleVersion: 'assignment-workload-v2' }, false],
  ['no version', { expectedUpdatedAt: '昨天' }, false],
  ['a person twice', { candidates: [candidate('1'), candidate('1')] }, false],
  ['a person without a name', { candidates: [{ ...candidate('1'), displayName: '' }] }, false],
  ['a negative count', { candidates: [candidate('1', -1, 3, 2)] }, false],
  ['a wrong sum', { candidates: [candidate('1', 2, 3, 6)] }, false],
  [
    'too many',
    { candidates: Array.from({ length: 1001 }, (_, index) => candidate(String(index))) },
    false,
  ],
])('suggestions with %s', (_, change, valid) => {
  // An empty candidate list is the starting point, and it counts as valid.
  const suggestions: AssignmentSuggestions = {
    candidates: [],
    entityId: 'c1',
    entityType: 'CUSTOMER',
    expectedUpdatedAt: '2026-12-18T01:30:00Z',
    ruleVersion: 'assignment-workload-v1',
    ...change,
  };
  expect(isValidAssignmentSuggestions(suggestions, 'CUSTOMER', 'c1')).toBe(valid);
});
