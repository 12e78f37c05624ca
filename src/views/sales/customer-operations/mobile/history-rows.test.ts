/*
 * Passes small handmade entries through the row builders and compares the finished Chinese texts,
 * tones and keys. Two named users and a resolver with three kinds of answer are shared by all
 * tests, so the fallbacks for unknown and missing people show up in the rows. The times are given
 * in UTC and expected eight hours later, as in 02:00 becoming 10:00.
 */
import { expect, test } from 'vitest';

import type { OwnerHistoryEntry } from '@/api/sales/customer-operations';

import { ownerHistoryButtonText } from './collaboration-rules';
import {
  mergeHistoryRows,
  ownerHistoryRows,
  poolHistoryRows,
  shareHistoryRows,
  type NameResolver,
} from './history-rows';

const names: Record<string, string> = { u1: '林若溪', u2: '陈思远' };
/**
 * A known id gives its name, an unknown id an empty string, and a missing id the text passed in.
 * The empty string makes the builders use their own fallback.
 */
const nameOf: NameResolver = (id, unnamed) => (id ? (names[id] ?? '') : unnamed);

/**
 * Has no previous owner and comes from SYSTEM, which leads to the dash in the description and to
 * the system tone.
 */
const created: OwnerHistoryEntry = {
  action: 'INITIAL_ASSIGNMENT',
  changedAt: '2026-03-01T02:00:00Z',
  changedByUserId: 'SYSTEM',
  newOwnerUserId: 'u1',
  reason: 'initial owner',
  requestId: '',
};
/**
 * The blanks around the reason must be gone in the expected foot.
 */
const moved: OwnerHistoryEntry = {
  action: 'TRANSFERRED',
  changedAt: '2026-03-02T02:00:00Z',
  changedByUserId: 'u1',
  newOwnerUserId: 'u2',
  previousOwnerUserId: 'u1',
  reason: ' 区域调整 ',
  requestId: 'r1',
};

test('owner changes, the newest first', () => {
  // The entries go in oldest first, so the order of the rows proves the sorting.
  const [newest, oldest] = ownerHistoryRows([created, moved], nameOf);
  expect(newest).toMatchObject({
    desc: '负责人：林若溪 → 陈思远',
    foot: '执行人：林若溪 · 原因：区域调整',
    time: '2026-03-02 10:00',
    title: '转交',
    tone: 'person',
  });
  // The empty requestId is replaced by owner in the key, and the closing 1 is the position after
  // sorting.
  expect(oldest).toMatchObject({
    desc: '负责人：— → 林若溪',
    foot: '执行人：系统 · 原因：初始分配负责人',
    key: 'owner-2026-03-01T02:00:00Z-1',
    tone: 'system',
  });
  expect(ownerHistoryRows([{ ...moved, action: 'CLAIMED' }], nameOf)[0]?.tone).toBe('pool');
  expect(ownerHistoryButtonText([created, moved])).toBe(
    '归属历史 · 最近：转交（2026-03-02 10:00）',
  );
  expect(ownerHistoryButtonText([])).toBe('归属历史');
});

test('pool stays name who claimed, if anybody did', () => {
  const stay = {
    customerId: 'c1',
    customerName: '',
    enteredAt: '2026-03-02T02:00:00Z',
    enteredByUserId: 'u1',
    id: 's1',
    previousOwnerUserId: 'u1',
    reason: '',
    source: 'RELEASED',
    status: 'AVAILABLE',
  } as const;
  const later = { claimedAt: '2026-03-03T02:00:00Z', claimedByUserId: 'u2', id: 's2' };
  // Both stays have the same enteredAt, so they are expected in the order given. Only the second
  // names a claimant and gets an extra line.
  const rows = poolHistoryRows([stay, { ...stay, ...later }], nameOf);
  expect(rows.map(({ extra }) => extra)).toEqual([undefined, '领取人：陈思远 · 2026-03-03 10:00']);
  expect(rows[0]).toMatchObject({ foot: '执行人：林若溪 · 原因：—', title: '释放到公海' });
});

test('shares and merges say what changed', () => {
  const share = {
    action: 'REVOKED',
    changedAt: '2026-03-02T02:00:00Z',
    changedByUserId: 'u1',
    fromAccess: 'EDIT',
    id: 'h1',
    toAccess: null,
    userId: 'u9',
  } as const;
  // u9 is not among the names, so the member reads 暂不可用; the access null reads 已撤销.
  expect(shareHistoryRows([share], nameOf)[0]).toMatchObject({
    desc: '成员：暂不可用；编辑基础资料 → 已撤销',
    title: '撤销共享',
  });
  // The zero shares must not appear in the extra line, and the blank sourceName must give way to
  // the fallback.
  const merge = {
    counts: { contacts: 2, invoices: 1, shares: 0 },
    mergedAt: '2026-03-02T02:00:00Z',
    mergedByUserId: 'u1',
    reason: '重复建档',
    requestId: 'r2',
    sourceName: ' ',
    targetName: '杭州云杉',
  };
  expect(mergeHistoryRows([merge], nameOf)[0]).toMatchObject({
    desc: '名称暂不可用 → 杭州云杉',
    extra: '迁移：联系人 2、关联记录 1',
  });
});
