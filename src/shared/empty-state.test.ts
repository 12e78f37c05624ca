/*
 * Checks the words for an empty list in their long and one-line forms, and which page messages
 * also stand above the page.
 */
import { expect, test } from 'vitest';

import { describeEmptyState, emptyStateText, isTopFeedback } from './empty-state';

// A blank description counts as none. Only then does `no-permission` bring its own advice; a text
// from the caller replaces it, while `no-match` simply stays without one.
test.each([
  ['no-match', '线索', '  ', '没有符合条件的线索，请调整查询条件', '', true],
  ['no-permission', '线索', '', '您没有查看该内容的权限', '如需开通请联系租户管理员。', false],
  ['no-permission', '线索', '请找林若溪。', '您没有查看该内容的权限', '请找林若溪。', false],
  ['no-data', '线索', '', '还没有线索', '', false],
])('%s of %s', (kind, subject, description, title, expected, showsTotal) => {
  expect(describeEmptyState(kind, subject, { description })).toEqual({
    description: expected,
    kind,
    showsTotal,
    title,
  });
});

test('an unknown kind reads as no data', () => {
  expect(describeEmptyState('expired')).toMatchObject({ kind: 'no-data', title: '还没有记录' });
  expect(emptyStateText()).toBe('暂无记录');
});

test('errors and marked messages stand above the page', () => {
  expect(isTopFeedback({ type: 'error' })).toBe(true);
  expect(isTopFeedback({ type: 'warning', top: true })).toBe(true);
  expect(isTopFeedback({ type: 'warning' })).toBe(false);
});
