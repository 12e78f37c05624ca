import { expect, test } from 'vitest';

import type { ManualReply, ReplyReadiness } from '@/api/channels/manual-communication';
import type { ReplyDecision } from '@/api/channels/conversations';

import { conversationTimeLabel, readOnlyText, replyNotice } from './thread-texts';

test('a conversation shows the time of today, yesterday, or its day', () => {
  const now = new Date('2026-12-18T09:30:00+08:00');
  expect(conversationTimeLabel('2026-12-18T00:05:00+08:00', now)).toBe('00:05');
  expect(conversationTimeLabel('2026-12-17T23:59:00+08:00', now)).toBe('昨天');
  expect(conversationTimeLabel('2025-03-02T09:00:00+08:00', now)).toBe('03-02');
  expect(conversationTimeLabel('', now)).toBe('');
});

test('what has become of a reply is told with what to do next', () => {
  const reply = (change: Partial<ManualReply>) =>
    replyNotice({ conversationId: 'c', found: true, requestId: 'r', ...change });
  expect(reply({ state: 'ACCEPTED' })).toMatchObject({ message: '已发送', type: 'success' });
  expect(reply({ failureCategory: 'PERMISSION_DENIED', state: 'FAILED' })).toMatchObject({
    message: '发送失败：应用没有官方发送权限',
    type: 'error',
  });
  expect(reply({ failureCategory: 'NEW' as never, state: 'FAILED' }).message).toBe(
    '发送失败：请求未完成，请核对发送记录',
  );
  expect(reply({ state: 'SENDING' })).toMatchObject({
    detail: '核对前不要重复发送。',
    message: '正在发送',
    type: 'warning',
  });
  expect(reply({ found: false })).toMatchObject({ message: '未发现原请求', type: 'warning' });
});

test('whoever cannot reply is told why', () => {
  const direct = { mode: 'DIRECT_AVAILABLE' } as ReplyDecision;
  const ready = { reason: '会话已关闭' } as ReplyReadiness;
  expect(readOnlyText(false, direct, ready)).toBe('当前账号没有回复权限，只能查看。');
  expect(readOnlyText(true, undefined, ready)).toBe('暂时无法确认回复条件，请稍后重试。');
  expect(readOnlyText(true, direct, undefined)).toBe('暂时无法确认回复条件，请稍后重试。');
  expect(readOnlyText(true, direct, ready)).toBe('会话已关闭');
  expect(readOnlyText(true, { ...direct, mode: 'OFFICIAL_PLATFORM' }, undefined)).toBe(
    '该账号未获官方发送权限，只能查看。请前往官方平台回复。',
  );
});
