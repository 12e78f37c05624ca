/*
 * Pins down the pure rules behind the customer pages: list queries, action dialogs, and the
 * creation form with its failures. The tests call the functions directly with small literals and
 * need neither a page nor a gateway. Several tables pair inputs that differ in one point, so a
 * changed rule shows up in the row that names it.
 */
import { describe, expect, it } from 'vitest';

import { HttpFailure } from '@/api/client/http-failure';
import type { CustomerRecordMergePreview } from '@/api/sales/customer-records';
import { mergeTargetOptions } from '@/api/sales/customer-rules';
import { parseSalesListEntry } from '@/records/sales';

import {
  actionCommand,
  availableCustomerActions,
  emptyInputs,
  isIncomplete,
} from './customer-actions';
import { createFailure, createFormErrors, createRequest, emptyCreateForm } from './customer-create';
import { CUSTOMER_STATUSES, emptyFilters, filtersOfEntry, searchQuery } from './customer-filters';

describe('the query of the list', () => {
  it('narrows by data scope, but not in the pool', () => {
    const filters = { ...emptyFilters(), dataScope: 'SELF' as const, keyword: '云杉' };
    const texts = { keyword: '云杉', ownerUserId: '', status: '' };
    expect(searchQuery(filters, ['SELF', 'DEPT'])).toEqual({
      ...texts,
      dataScope: 'SELF',
      scope: 'ACCESSIBLE',
    });
    // The filters still hold SELF here, so the missing dataScope in the result comes from the pool
    // scope and not from an empty filter.
    expect(searchQuery({ ...filters, scope: 'POOL' }, ['SELF', 'DEPT'])).toEqual({
      ...texts,
      scope: 'POOL',
    });
  });

  it('takes over what a figure of the overview counted', () => {
    // Sends the query through the real parser first, so the two steps are tested as they work
    // together.
    const entryOf = (query: Record<string, string>) =>
      filtersOfEntry(parseSalesListEntry(query, CUSTOMER_STATUSES), 'me');
    const own = entryOf({ owner: 'SELF', status: 'ACTIVE' });
    expect(own).toEqual({ ...emptyFilters(), ownerUserId: 'me', status: 'ACTIVE' });
    // A department becomes a data scope, whereas owner SELF above became the concrete user id.
    expect(entryOf({ scope: 'DEPARTMENT' })).toEqual({ ...emptyFilters(), dataScope: 'DEPT' });
    // PIPELINE is no customer status and an entity id is no filter, so nothing remains to be asked
    // for and the result is undefined.
    expect(entryOf({ entityId: '1', status: 'PIPELINE' })).toBeUndefined();
  });
});

describe('an action', () => {
  const merge = (executable: boolean): CustomerRecordMergePreview => ({
    preview: { counts: {}, executable },
    targetUpdatedAt: 't2',
  });
  const merging = { mergeConfirmed: true, mergeTargetId: 'c2', reason: '重复建档' };

  it('to a page that is not granted is not offered', () => {
    const actions = {
      ...{ assign: false, claim: false, edit: false, manage: false, merge: false },
      ...{ recycle: false, release: false, transfer: false, view: true },
    };
    // With one page granted, FOLLOWUP survives and the other page-opening actions drop out. SOURCE
    // stays because it opens no page and is not subject to this check.
    const granted = (path: string) => path === '/sales/follow-ups';
    const offered = availableCustomerActions({ actions }, granted);
    expect(offered.map(({ key }) => key)).toEqual(['SOURCE', 'FOLLOWUP']);
  });

  // One character is a sufficient reason for ASSIGN but not for TRANSFER, which accepts two. The
  // RELEASE row has three characters with its spaces and one after trimming, so it remains
  // incomplete.
  it.each([
    ['CLAIM', {}, false],
    ['ASSIGN', { userId: 'u' }, true],
    ['ASSIGN', { reason: '新', userId: 'u' }, false],
    ['TRANSFER', { reason: '新', userId: 'u' }, true],
    ['TRANSFER', { reason: '换区', userId: 'u' }, false],
    ['SHARE', { userId: 'u' }, false],
    ['REVOKE', {}, true],
    ['RELEASE', { reason: ' 换 ' }, true],
    ['MERGE', { ...merging, mergeConfirmed: false }, true],
    ['MERGE', merging, false],
  ] as const)('%s filled in with %o is incomplete: %s', (action, inputs, incomplete) => {
    const filled = { ...emptyInputs(), ...inputs };
    // The executable preview is passed for all rows but matters to MERGE alone, whose first row
    // therefore fails on the missing confirmation.
    expect(isIncomplete(action, filled, { preview: merge(true), unnamed: false })).toBe(incomplete);
  });

  it('tells customers of one name apart, of which one is to be kept', () => {
    const [kept, twin, other] = [
      { customerNumber: 'KH-1', id: '1', name: '云杉' },
      { customerNumber: '', id: '2', name: '云杉' },
      { customerNumber: 'KH-3', id: '3', name: '澄观' },
    ];
    // The number is added where a name occurs twice, with a placeholder if there is none; the
    // third customer has a unique name and keeps it bare.
    const labels = mergeTargetOptions([kept, twin, other]).map(({ label }) => label);
    expect(labels).toEqual(['云杉 · KH-1', '云杉 · 未编号', '澄观']);
  });

  it('waits for the directory and for a merge that can run', () => {
    const sharing = { ...emptyInputs(), userId: 'u' };
    // The user is chosen, so the unnamed flag alone blocks the dialog.
    expect(isIncomplete('SHARE', sharing, { unnamed: true })).toBe(true);
    const inputs = { ...emptyInputs(), ...merging };
    expect(isIncomplete('MERGE', inputs, { preview: merge(false), unnamed: false })).toBe(true);
    // No preview at all has to block just as a preview that cannot run does.
    expect(isIncomplete('MERGE', inputs, { unnamed: false })).toBe(true);
  });

  it('sends only what belongs to it', () => {
    // Fills in the fields of both actions at once, so that a field leaking into the wrong command
    // would break the comparison.
    const inputs = { ...emptyInputs(), ...merging, access: 'EDIT' as const, userId: 'u' };
    const versions = { expectedUpdatedAt: 't1', targetUpdatedAt: 't2' };
    // The reason is blanked because actionCommand passes on any non-blank reason, even for SHARE.
    expect(actionCommand('SHARE', { ...inputs, reason: '' }, versions)).toEqual({
      access: 'EDIT',
      action: 'SHARE',
      expectedUpdatedAt: 't1',
      userId: 'u',
    });
    expect(actionCommand('MERGE', inputs, versions)).toEqual({
      action: 'MERGE',
      expectedUpdatedAt: 't1',
      reason: '重复建档',
      targetCustomerId: 'c2',
      targetUpdatedAt: 't2',
    });
  });
});

describe('a new customer', () => {
  it('needs a name, a reason and an owner of the directory', () => {
    const form = { ...emptyCreateForm(), ownerUserId: 'u' };
    // Checks the order of the keys too, which is the order of the joined message. The owner is
    // filled in but fails, as the directory is empty.
    expect(Object.keys(createFormErrors(form, []))).toEqual(['name', 'reason', 'ownerUserId']);
    const filled = { ...form, name: '云杉', reason: '展会名片' };
    expect(createFormErrors(filled, [{ userId: 'u' }])).toEqual({});
    expect(createRequest(filled, 'n')).toEqual({
      name: '云杉',
      numberReservationId: 'n',
      ownerUserId: 'u',
      reason: '展会名片',
    });
  });

  // Builds a failure that carries a response, in contrast to ERR_NETWORK below, which has none.
  const refusal = (status: number, data: unknown) =>
    new HttpFailure('ERR_BAD_RESPONSE', { data, headers: new Headers(), status });
  const check = '可使用“核对建档结果”检查原请求，系统不会自动重发。';
  const used = '客户编号已使用，请更换。';
  const forbidden = '当前账号不能执行此操作，请核对客户范围与菜单授权。';

  // The same 403 ends a first save but leaves the outcome open when it answers a check. A used
  // number and a 400 end it even during a check, and a time-out counts as unknown like a lost
  // answer.
  it.each([
    ['a lost answer', new HttpFailure('ERR_NETWORK'), false, true, check],
    ['a refused save', refusal(403, { code: 'FORBIDDEN' }), false, false, forbidden],
    ['a refused check', refusal(403, { code: 'FORBIDDEN' }), true, true, forbidden + check],
    ['a used number', refusal(409, { code: 'CONFLICT', message: used }), true, false, used],
    ['a 400 of anyone', refusal(400, ''), true, false, '建档资料校验未通过'],
    ['a time-out', refusal(408, { code: 'TIMEOUT' }), false, true, check],
  ])('%s leaves the outcome open or ends it', (_case, error, verifying, open, text) => {
    const failure = createFailure(error, verifying);
    expect(failure.open).toBe(open);
    expect(failure.message).toContain(text);
  });
});
