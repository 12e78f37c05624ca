/*
 * Pins the wording of ownership history and the totals of a merge, with the fallbacks for codes,
 * reasons and kinds that have no words.
 */
import { expect, it } from 'vitest';

import {
  mergeCounts,
  ownerHistoryActionLabel,
  ownerHistoryActorName,
  ownerHistoryReasonLabel,
} from './ownership-labels';

it('puts the words of the service into those of the users', () => {
  expect(['TRANSFERRED', 'CLAIMED', 'NEW', null].map(ownerHistoryActionLabel)).toEqual([
    '移交',
    '公海领取',
    '归属变更',
    '归属变更',
  ]);
  // The first reason differs from the table in case and outer blanks and is still found; the
  // second is free text and keeps its wording.
  const reasons = [' Claimed from Customer POOL ', ' 客户换了区域 ', ' ', undefined];
  expect(reasons.map(ownerHistoryReasonLabel)).toEqual([
    '从客户公海领取',
    '客户换了区域',
    '—',
    '—',
  ]);
  expect(['SYSTEM', '1'].map((id) => ownerHistoryActorName(id, () => '林若溪'))).toEqual([
    '系统',
    '林若溪',
  ]);
});

it('names what a merge moves, zeros too; kinds without words are one line', () => {
  // Tickets and surveys have no words of their own: 2 + 3 = 5 in the last line.
  const counts = { tickets: 2, contracts: 1, contacts: 0, surveys: 3 };
  const read = (rows: { count: number; label: string }[]) =>
    rows.map(({ count, label }) => `${label}：${count}`);
  expect(read(mergeCounts(counts))).toEqual(['联系人：0', '合同：1', '关联记录：5']);
});
