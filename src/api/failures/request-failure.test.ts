/*
 * Checks the wording and the follow-ups that describeRequestFailure gives for known business
 * reasons, conflicts and oversized files, along with the one-line text and the blocker list.
 * Failures are plain objects, which are read as if they were the body the server sent. The same
 * failure is described for different surfaces, actions and options to show what each changes.
 */
import { describe, expect, it } from 'vitest';

import type { FailureContext } from './request-failure';
import {
  businessReasonText,
  describeRequestFailure,
  listPoolReleaseBlockers,
} from './request-failure';

const context = (
  surface: FailureContext['surface'],
  action: FailureContext['action'],
): FailureContext => ({
  action,
  surface,
});
const sheetCommand = context('mobile-sheet', 'action');
const phoneForm = context('mobile-page', 'submit');

describe('known business reasons', () => {
  it('words a refusal, closes the sheet first and refreshes the list', () => {
    const failure = { reason: 'POOL_CLAIMED_BY_OTHER', status: 409 };
    // The reason decides the words although the 409 alone would have given the general conflict
    // text.
    expect(describeRequestFailure(failure, sheetCommand)).toMatchObject({
      detail: '已为您刷新公海列表。',
      message: '未能领取：客户已被其他同事领取。已为您刷新公海列表。',
      refreshList: true,
      reason: 'POOL_CLAIMED_BY_OTHER',
    });
  });

  it('lists what blocks a release', () => {
    const blocked = (reasonItems?: unknown) =>
      describeRequestFailure({ reason: 'POOL_RELEASE_BLOCKED', reasonItems }, sheetCommand);
    // The repeated blocker is named once, and constructor is no label of the table, so it becomes
    // the general entry at the end.
    const items = ['ACTIVE_OPPORTUNITY', 'ACTIVE_OPPORTUNITY', 'constructor'];
    expect(blocked(items)).toMatchObject({
      items: ['存在活跃商机', '还有其他业务需要先处理'],
      message:
        '客户暂不能进入公海：存在活跃商机、还有其他业务需要先处理。请先处理相关业务后再操作。',
    });
    expect(blocked()).not.toHaveProperty('detail');
    expect(blocked().message).toBe('客户暂不能进入公海，请先处理相关业务后再操作。');
    // Only the first ten items are looked up; the eleventh counts as something else although its
    // label is known.
    expect(listPoolReleaseBlockers(Array(11).fill('IN_PROGRESS_INVOICE'))).toEqual([
      '存在进行中的发票业务',
      '还有其他业务需要先处理',
    ]);
  });

  it('speaks differently on public pages', () => {
    // One reason has two wordings, and only the public surface gets the longer one.
    const limit = { reason: 'INBOUND_DAILY_LIMIT_REACHED', status: 429 };
    expect(describeRequestFailure(limit, context('public', 'submit'))).toMatchObject({
      message:
        '今日提交已达上限，请明天再试，或通过其他方式联系提供方。已填写的内容不会保存，离开页面后需要重新填写。',
    });
    expect(describeRequestFailure(limit, phoneForm).message).toBe('今日提交已达上限，请明天再试。');
    const ended = { reason: 'MARKETING_CAMPAIGN_ENDED' };
    expect(describeRequestFailure(ended, context('public', 'read-main'))).toMatchObject({
      message: '活动报名已结束。感谢关注，如需了解后续活动，请联系活动主办方。',
    });
  });

  it('gives way to a lost session', () => {
    // The 401 outranks the reason, which is then missing from the result as well.
    const lost = describeRequestFailure({ reason: 'POOL_NOT_IN_POOL', status: 401 }, phoneForm);
    expect(lost).toMatchObject({ message: '登录已过期，请重新登录。' });
    expect(lost).not.toHaveProperty('reason');
  });

  it('has one line for screens that word failures themselves', () => {
    const line = (reason: string) => businessReasonText({ reason });
    // This reason stands for something not found, so the caller is left to word it.
    expect(line('INBOUND_FORM_CLOSED')).toBeUndefined();
    expect(line('HUMAN_VERIFICATION_FAILED')).toBe('验证失败，请刷新验证码重试');
    expect(line('POOL_RELEASE_BLOCKED')).toBe('客户暂不能进入公海，请先核对相关业务。');
  });
});

it('re-reads a record that somebody else changed', () => {
  const conflict = { status: 409 };
  // A re-read needs both a versioned request and a write; the two checks below each take one of
  // them away.
  expect(describeRequestFailure(conflict, phoneForm, { versioned: true })).toMatchObject({
    message: '资料已被他人修改，已为您刷新，请核对后再保存。',
    reread: true,
  });
  expect(describeRequestFailure(conflict, phoneForm).reread).toBe(false);
  const read = describeRequestFailure(conflict, context('mobile-page', 'read-main'), {
    versioned: true,
  });
  expect(read.reread).toBe(false);
});

it('says that a file was too large', () => {
  // There is no status here: the code alone stands for a 413.
  const tooLarge = { code: 'PAYLOAD_TOO_LARGE' };
  expect(describeRequestFailure(tooLarge, phoneForm).message).toBe(
    '文件超过上传上限，请压缩或拆分后重新上传。',
  );
});
