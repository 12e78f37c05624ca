/*
 * Pins down where a failed request is shown and what it says, depending on the situation, the
 * surface and the action that failed. The table tests `placeFailure` by itself; the later tests go
 * through `describeRequestFailure`, which derives message, placement and reason from a raw
 * failure. Expected messages are compared word for word, so a change of wording has to be made
 * here, too. Most placements are matched in part.
 */
import { describe, expect, it } from 'vitest';

import type { FailureContext, FailurePlacement, FailureSurface } from './request-failure';
import {
  businessReasonText,
  describeRequestFailure,
  listPoolReleaseBlockers,
  placeFailure,
} from './request-failure';
import type { FailureAction, FailureSituation } from './request-error';

const context = (surface: FailureSurface, action: FailureAction): FailureContext => ({
  action,
  surface,
});
/**
 * Stands for a command given from a sheet, which has to close before a notification is shown.
 */
const sheetCommand = context('mobile-sheet', 'action');
/**
 * Stands for a form on a phone, whose input should survive the failure.
 */
const phoneForm = context('mobile-page', 'submit');

describe('placement', () => {
  // The carrier follows from all three values together. 'forbidden', for instance, is a
  // notification after a desktop submit, a page alert when the main content is read and an empty
  // state when a sheet opens a record. An unknown outcome asks for verification in both of its
  // rows, and for the phone form it also locks submitting, as the first attempt may have arrived.
  it.each<[FailureSituation, FailureSurface, FailureAction, Partial<FailurePlacement>]>([
    ['aborted', 'mobile-page', 'submit', { carrier: 'none', keepInput: true }],
    ['field-invalid', 'desktop-page', 'submit', { carrier: 'field', unmatched: 'page-alert' }],
    ['field-invalid', 'public', 'login', { carrier: 'carrier-alert', keepInput: true }],
    ['business-rejected', 'desktop-page', 'submit', { carrier: 'page-alert', keepInput: true }],
    [
      'business-rejected',
      'mobile-sheet',
      'action',
      { autoClose: true, carrier: 'notification', closeCarrierFirst: true },
    ],
    ['forbidden', 'desktop-page', 'submit', { autoClose: true, carrier: 'notification' }],
    [
      'forbidden',
      'desktop-page',
      'read-main',
      { carrier: 'page-alert', companion: 'no-permission' },
    ],
    ['forbidden', 'mobile-sheet', 'open-record', { carrier: 'empty', small: true }],
    ['forbidden', 'desktop-overlay', 'read-block', { carrier: 'empty' }],
    ['forbidden', 'public', 'callback', { carrier: 'full-page', page: 'callback-result' }],
    ['not-found', 'mobile-sheet', 'open-record', { carrier: 'full-page', page: 'unreadable' }],
    [
      'not-found',
      'mobile-sheet',
      'submit',
      { carrier: 'notification', closeCarrierFirst: true, refreshList: true },
    ],
    ['not-found', 'desktop-overlay', 'submit', { carrier: 'record-block', refreshList: true }],
    ['not-found', 'desktop-page', 'submit', { carrier: 'notification', closeCarrierFirst: false }],
    ['unavailable', 'mobile-page', 'read-more', { carrier: 'footer', keepInput: false }],
    ['unavailable', 'desktop-page', 'submit', { autoClose: false, carrier: 'notification' }],
    ['unavailable', 'mobile-page', 'submit', { carrier: 'carrier-alert', keepInput: true }],
    ['unavailable', 'desktop-overlay', 'read-main', { carrier: 'block' }],
    [
      'unknown-outcome',
      'mobile-page',
      'submit',
      { carrier: 'carrier-alert', lockSubmit: true, verify: true },
    ],
    [
      'unknown-outcome',
      'desktop-overlay',
      'action',
      { autoClose: false, closeCarrierFirst: true, verify: true },
    ],
    ['session-expired', 'mobile-page', 'submit', { carrier: 'blocking-dialog', keepInput: true }],
    ['offline', 'desktop-page', 'read-main', { carrier: 'offline-banner', recordInNotes: false }],
    ['offline', 'mobile-sheet', 'read-main', { carrier: 'block' }],
    ['offline', 'desktop-page', 'submit', { carrier: 'page-alert', keepInput: true }],
    ['partial-failure', 'mobile-sheet', 'action', { closeCarrierFirst: true, warning: true }],
    ['partial-failure', 'public', 'submit', { carrier: 'carrier-alert', recordInNotes: false }],
  ])('%s on %s, %s', (situation, surface, action, placement) => {
    // Compares only the fields a row names; a field left out of the row may have any value without
    // failing the test.
    expect(placeFailure(situation, context(surface, action))).toMatchObject(placement);
  });
});

describe('known business reasons', () => {
  it('words a refusal, closes the sheet first and refreshes the list', () => {
    const failure = { reason: 'POOL_CLAIMED_BY_OTHER', status: 409 };
    // The message already contains the detail, so a screen that shows both would say the last
    // sentence twice.
    expect(describeRequestFailure(failure, sheetCommand)).toMatchObject({
      detail: '已为您刷新公海列表。',
      message: '未能领取：客户已被其他同事领取。已为您刷新公海列表。',
      placement: { carrier: 'notification', closeCarrierFirst: true, refreshList: true },
      reason: 'POOL_CLAIMED_BY_OTHER',
      row: 2,
    });
    // The same refusal while entering a page takes the full page, and the list is no longer
    // refreshed.
    const opened = describeRequestFailure(failure, context('desktop-page', 'route'));
    expect(opened.placement).toMatchObject({ carrier: 'full-page', refreshList: false });
  });

  it('lists what blocks a release', () => {
    // Called without an argument it describes a refusal that names no blockers.
    const blocked = (reasonItems?: unknown) =>
      describeRequestFailure({ reason: 'POOL_RELEASE_BLOCKED', reasonItems }, sheetCommand);
    // The repeated reason must appear once. 'constructor' is a name that plain objects inherit, so
    // a careless lookup would find something; it has to end in the general line like any unknown
    // reason.
    const items = ['ACTIVE_OPPORTUNITY', 'ACTIVE_OPPORTUNITY', 'constructor'];
    expect(blocked(items)).toMatchObject({
      items: ['存在活跃商机', '还有其他业务需要先处理'],
      message:
        '客户暂不能进入公海：存在活跃商机、还有其他业务需要先处理。请先处理相关业务后再操作。',
    });
    // Without blockers there is no detail, and the message drops the list along with its colon.
    expect(blocked()).not.toHaveProperty('detail');
    expect(blocked().message).toBe('客户暂不能进入公海，请先处理相关业务后再操作。');
    // Eleven copies of one known reason give its line and the general one as well, so a long list
    // is not simply reduced to its distinct lines.
    expect(listPoolReleaseBlockers(Array(11).fill('IN_PROGRESS_INVOICE'))).toEqual([
      '存在进行中的发票业务',
      '还有其他业务需要先处理',
    ]);
  });

  it('speaks differently on public pages', () => {
    // The same failure is worded twice: the public form adds that the input is not saved, while
    // the phone form stops after the first sentence.
    const limit = { reason: 'INBOUND_DAILY_LIMIT_REACHED', status: 429 };
    expect(describeRequestFailure(limit, context('public', 'submit'))).toMatchObject({
      message:
        '今日提交已达上限，请明天再试，或通过其他方式联系提供方。已填写的内容不会保存，离开页面后需要重新填写。',
      placement: { carrier: 'carrier-alert', keepInput: true },
    });
    expect(describeRequestFailure(limit, phoneForm).message).toBe('今日提交已达上限，请明天再试。');
    // No status is given, so the reason alone must lead to the closed page.
    const ended = { reason: 'MARKETING_CAMPAIGN_ENDED' };
    expect(describeRequestFailure(ended, context('public', 'read-main'))).toMatchObject({
      message: '活动报名已结束。感谢关注，如需了解后续活动，请联系活动主办方。',
      placement: { carrier: 'full-page', page: 'public-closed' },
    });
  });

  it('gives way to a lost session, and an unknown reason is only reported', () => {
    // Status 401 outranks the known reason, which must not even be passed on in the result.
    const lost = describeRequestFailure({ reason: 'POOL_NOT_IN_POOL', status: 401 }, phoneForm);
    expect(lost).toMatchObject({ message: '登录已过期，请重新登录。', row: 8 });
    expect(lost).not.toHaveProperty('reason');
    // An unknown reason is cut from 80 to 64 characters before it is reported.
    const odd = describeRequestFailure({ reason: 'X'.repeat(80), status: 409 }, phoneForm);
    expect(odd.unknownReason).toBe('X'.repeat(64));
  });

  it('has one line for screens that word failures themselves', () => {
    const line = (reason: string) => businessReasonText({ reason });
    // `undefined` leaves the wording to the screen that asked.
    expect(line('INBOUND_FORM_CLOSED')).toBeUndefined();
    expect(line('HUMAN_VERIFICATION_FAILED')).toBe('验证失败，请刷新验证码重试');
    // This line is shorter than the one `describeRequestFailure` gives for the same reason, and
    // names no blockers.
    expect(line('POOL_RELEASE_BLOCKED')).toBe('客户暂不能进入公海，请先核对相关业务。');
  });
});

it('re-reads a record that somebody else changed', () => {
  // A bare 409 without a reason. It leads to a re-read only if the caller says the record is
  // versioned and the action is a submit; each of the two later checks takes one of these
  // conditions away.
  const conflict = { status: 409 };
  expect(describeRequestFailure(conflict, phoneForm, { versioned: true })).toMatchObject({
    message: '资料已被他人修改，已为您刷新，请核对后再保存。',
    placement: { reread: true },
  });
  expect(describeRequestFailure(conflict, phoneForm).placement.reread).toBe(false);
  const read = describeRequestFailure(conflict, context('mobile-page', 'read-main'), {
    versioned: true,
  });
  expect(read.placement.reread).toBe(false);
});

it('names the upload limit when it is known', () => {
  // Recognised by its code, without any status. When the limit is not given, general words take
  // the place of the size.
  const tooLarge = { code: 'PAYLOAD_TOO_LARGE' };
  expect(describeRequestFailure(tooLarge, phoneForm, { limitText: '10 MiB' }).message).toBe(
    '文件超过 10 MiB，请压缩或拆分后重新上传。',
  );
  expect(describeRequestFailure(tooLarge, phoneForm).message).toBe(
    '文件超过上传上限，请压缩或拆分后重新上传。',
  );
});
