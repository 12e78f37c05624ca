/*
 * Invents a past for a sample record: DRAFT, then PENDING_APPROVAL, then the given status, one day
 * apart and ending at `last`, so REJECTED yields three entries and PENDING_APPROVAL, already on
 * the road, two.
 */
import type { BusinessRecordStatus, TradeStatusChange } from '../../../src/api/sales/trade-records';

const day = 24 * 60 * 60 * 1000;

/** How a sample came to its status, newest first. */
export function historyTo(status: BusinessRecordStatus, last: string): TradeStatusChange[] {
  const road: BusinessRecordStatus[] =
    status === 'DRAFT' ? ['DRAFT'] : ['DRAFT', 'PENDING_APPROVAL'];
  if (!road.includes(status)) road.push(status);
  return road
    .map((toStatus, nth) => ({
      changedAt: new Date(Date.parse(last) - (road.length - 1 - nth) * day).toISOString(),
      fromStatus: road[nth - 1] ?? null,
      reason: toStatus === 'REJECTED' ? '付款比例需要与财务重新确认' : null,
      toStatus,
    }))
    .reverse();
}
