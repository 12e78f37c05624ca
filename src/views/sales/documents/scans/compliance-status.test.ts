/*
 * Checks which seals count for the buyer, and the limits of boxes and labels.
 */
import { expect, test } from 'vitest';

import { complianceStatusLabel, isValidBuyerSeal, scanBoxStyle } from './compliance-status';

test('only a seal that binds the buyer counts', () => {
  const valid = (sealType: string, partyRole = 'BUYER') =>
    isValidBuyerSeal({ partyRole, sealType });
  expect(valid('合同专用章')).toBe(true);
  expect(valid('企业公章（财务）')).toBe(false);
  expect(valid('企业公章', 'SELLER')).toBe(false);
});

test('a finding at the edge, or without a size, can still be seen', () => {
  // The left edge of 99.5 is held at 99, which leaves a width of 1, raised to 2; the height of 0
  // also becomes 2.
  expect(scanBoxStyle({ x1: 0.995, x2: 1.2, y1: 0.5, y2: 0.5 })).toEqual({
    height: '2.00%',
    left: '99.00%',
    top: '50.00%',
    width: '2.00%',
  });
  expect([complianceStatusLabel('NEW'), complianceStatusLabel('')]).toEqual(['NEW', '未知状态']);
});
