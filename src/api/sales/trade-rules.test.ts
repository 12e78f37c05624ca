/*
 * Checks that status labels stay within their kind and that the notice on creating waits for
 * settled options.
 */
import { expect, it } from 'vitest';

import type { BusinessRecord } from './trade-records';
import { tradeCreateUnavailableNotice, tradeStatusLabel } from './trade-rules';

it('names a status only among those of its kind', () => {
  // The cast allows a bare record, as the label lookup reads nothing but the status.
  const record = { actions: [], data: { status: 'ACTIVE' }, id: '1' } as unknown as BusinessRecord;
  expect(tradeStatusLabel('products', record)).toBe('有效');
  expect(tradeStatusLabel('contracts', record)).toBe('未知状态');
});

it('explains an absent create button only once everything was read', () => {
  const state = {
    canCreate: false,
    canMaintain: true,
    error: false,
    loading: false,
    optionsLoaded: true,
  };
  expect(tradeCreateUnavailableNotice('visits', state)).toMatch(/^当前没有可安排回访的客户/);
  // Products have no notice of their own, so even a settled state gives the empty text.
  expect(tradeCreateUnavailableNotice('products', state)).toBe('');
  expect(tradeCreateUnavailableNotice('visits', { ...state, optionsLoaded: false })).toBe('');
});
