/*
 * Checks the data scope rules without a browser. The first group covers the pure functions: how a
 * chosen tier becomes a query, how a filter is fitted to the tiers held, how the tiers are worded
 * and how a snapshot is written into the user record. The second drives the throttled refresher
 * with a hand-set clock and with answers that the test releases itself.
 */
import { describe, expect, it, vi } from 'vitest';

import type { CrmUserInfo, DataScope } from '@/framework/types';

import {
  applyDataScopeSnapshot,
  currentScopeText,
  dataScopeChips,
  dataScopeOptions,
  dataScopeQuery,
  deptScopeHint,
  reconcileDataScopeFilter,
} from './index';
import { createThrottledRefresher, type RefreshOwner } from './throttled-refresher';

const all: DataScope[] = ['SELF', 'DEPT', 'TENANT'];

describe('tiers', () => {
  it.each<[string, DataScope[], string | undefined, object, object | null]>([
    ['a tier no longer held', ['SELF', 'TENANT'], 'DEPT', {}, { status: 'NEW' }],
    ['the widest tier', ['SELF', 'DEPT'], 'DEPT', {}, { status: 'NEW' }],
    ['a narrower tier', ['SELF', 'DEPT'], 'SELF', { dataScope: 'SELF' }, null],
    ['another spelling', all, 'dept', { dataScope: 'DEPT' }, { dataScope: 'DEPT', status: 'NEW' }],
    ['no choice', all, undefined, {}, null],
  ])('queries and keeps %s as the user may', (_case, tiers, dataScope, query, reconciled) => {
    // The widest tier held sends nothing: with SELF and DEPT, a choice of DEPT gives an empty
    // query.
    expect(dataScopeQuery(dataScope, tiers)).toEqual(query);
    // Null says that the filter already fits; an object replaces it and keeps the other keys, here
    // status.
    expect(reconcileDataScopeFilter({ dataScope, status: 'NEW' }, tiers)).toEqual(reconciled);
  });

  it('words them shortly only where three must fit', () => {
    expect(dataScopeOptions(['SELF', 'DEPT'], { compact: true })[1]?.label).toBe(
      '本部门（含下级）',
    );
    // Three tiers drop the addition about lower departments, while two keep it even when compact.
    expect(dataScopeOptions(all, { compact: true })[1]?.label).toBe('本部门');
    const [chip] = dataScopeChips({ dataScope: 'DEPT' }, all);
    expect(chip).toMatchObject({ fullLabel: '数据范围 本部门', label: '范围：本部门' });
    expect(chip?.remove({ dataScope: 'DEPT' }).dataScope).toBeUndefined();
    expect(deptScopeHint(all, ['甲', '乙', '丙', '丁'])).toBe(
      '本部门：甲等 4 个部门（含下级部门）',
    );
    expect(currentScopeText('DEPT', all, ['甲', '乙'])).toBe(
      '当前范围：本部门（甲、乙，含下级部门）',
    );
  });

  it('writes only what changed into the user record', () => {
    const record = { dataScopes: ['SELF', 'DEPT'], scopeDepartments: ['华东'] } as CrmUserInfo;
    const held = record.dataScopes;
    expect(
      applyDataScopeSnapshot(record, { dataScopes: ['SELF', 'DEPT'], scopeDepartments: ['华南'] }),
    ).toBe(true);
    // Compares by identity: equal tiers must leave the old array in place, although the
    // departments changed in the same call.
    expect(record.dataScopes).toBe(held);
    expect(record.scopeDepartments).toEqual(['华南']);
    expect(
      applyDataScopeSnapshot(record, { dataScopes: ['SELF', 'DEPT'], scopeDepartments: ['华南'] }),
    ).toBe(false);
  });
});

describe('refresher', () => {
  function open() {
    // Holds the resolver of each load, so its length also counts the reads that were started.
    const answers: ((answer: RefreshOwner) => void)[] = [];
    const state = { identity: '1|7', now: 0, userId: '7' };
    const apply = vi.fn();
    const refresher = createThrottledRefresher<RefreshOwner>({
      apply,
      canRead: () => true,
      identity: () => state.identity,
      load: () => new Promise((resolve) => answers.push(resolve)),
      now: () => state.now,
      owner: () => ({ tenantId: '1', userId: state.userId }),
    });
    return { answers, apply, refresher, state };
  }

  it('reads at most once in 30 s, joins a running read, and obeys an explicit wish', async () => {
    const { answers, apply, refresher, state } = open();
    // Creation at 0 already opened the window, so the first trigger reads nothing.
    await refresher.trigger();
    expect(answers).toHaveLength(0);
    // Exactly 30,000 ms is enough, as the limit itself counts as elapsed.
    state.now = 30_000;
    // The first trigger starts the read before it yields, so the other two find it running.
    const reads = [refresher.trigger(), refresher.trigger(), refresher.refreshNow()];
    expect(answers).toHaveLength(1);
    answers[0]?.({ userId: '7' });
    await Promise.all(reads);
    expect(apply).toHaveBeenCalledOnce();
    state.now = 35_000;
    await refresher.trigger();
    // Only 5,000 ms have passed since the read began at 30,000.
    expect(answers).toHaveLength(1);
    void refresher.refreshNow();
    expect(answers).toHaveLength(2);
  });

  it('drops an answer that comes for another user, tenant or sign-in', async () => {
    const { answers, apply, refresher, state } = open();
    // One answer differs in the user alone, the other in the tenant alone.
    const foreign = [
      { tenantId: '1', userId: '8' },
      { tenantId: '2', userId: '7' },
    ];
    for (const answer of foreign) {
      const read = refresher.refreshNow();
      answers.at(-1)?.(answer);
      await read;
    }
    const read = refresher.refreshNow();
    Object.assign(state, { identity: '1|8', userId: '8' });
    refresher.reset();
    // This answer does fit the new owner, so it can only be dropped because its read began under
    // the earlier sign-in.
    answers.at(-1)?.({ userId: '8' });
    await read;
    expect(apply).not.toHaveBeenCalled();
  });
});
