/*
 * Pins the texts for reception down to their exact wording, and above all the order in which the
 * functions choose between them. The cases start from one valid or complete record and change a
 * single field, so a failing case points to the rule behind that field.
 */
import { expect, test } from 'vitest';

import {
  douyinWebhookStateText,
  wecomCallbackStateText,
  wecomControlEventText,
  wecomInboxFailureText,
  wecomMaterialFault,
} from './reception-texts';

test('a failed record is explained, also one that only lacks the customer’s name', () => {
  expect(wecomInboxFailureText('')).toBe('');
  expect(wecomInboxFailureText('INVALID_CREDENTIAL')).toBe('请重新核验应用凭据和令牌');
  expect(wecomInboxFailureText('PROFILE_INVALID_CREDENTIAL')).toBe(
    '客户昵称暂不可用，已使用临时称呼；请重新核验应用凭据和令牌',
  );
  // A bare prefix leaves an empty code, and an unknown code behind the prefix finds no entry
  // either; both must end in the general text, not in the one about the customer's name.
  for (const code of ['PROFILE_', 'PROFILE_OTHER', 'OTHER']) {
    expect(wecomInboxFailureText(code)).toBe('平台读取未完成，请核对账号与最新状态');
  }
});

test('the state of a callback address; a changed authorisation comes first', () => {
  const configuration = {
    configured: true,
    receivingState: 'RECEPTION_DISABLED',
    receptionReady: true,
    revision: 1,
    verifiedAt: '2026-12-18T02:00:00Z',
  };
  // The base is configured, verified and not yet receiving, so the empty change yields the text
  // for waiting to be enabled. The stale case keeps verifiedAt set, which proves that the state is
  // looked at first.
  const cases = [
    [{ configured: false }, '尚未配置'],
    [{ receivingState: 'STALE_AUTHORIZATION' }, '应用授权已变化，请重新保存材料并校验 URL'],
    [{ receivingState: 'RECEPTION_ENABLED' }, '消息接收已启用'],
    [{}, 'URL 已校验，消息接收待启用'],
    [{ verifiedAt: null }, '待官方后台保存并校验 URL'],
  ] as const;
  for (const [change, text] of cases) {
    expect(wecomCallbackStateText({ ...configuration, ...change })).toBe(text);
  }
  const { verifiedAt } = configuration;
  expect(douyinWebhookStateText({ state: 'STALE_AUTHORIZATION', verifiedAt })).toBe(
    '应用授权已变化，请重新配置',
  );
});

test('platform events by their kind of change', () => {
  const text = (eventType: string, changeType: null | number | string = null) =>
    wecomControlEventText({ changeType, eventType });
  expect(text('session_status_change', 3)).toBe('平台客服结束会话');
  // The kind of change may come as a number or as text; 3 and '3' must read the same.
  expect(text('session_status_change', '3')).toBe('平台客服结束会话');
  expect(text('session_status_change', 9)).toBe('平台接待状态变化');
  expect(text('enter_session')).toBe('客户进入平台会话');
  expect(text('other')).toBe('其他平台事件');
});

test('callback material as the platform takes it', () => {
  // 41 letters and the two signs make exactly 43 characters, with both permitted signs in use.
  const material = { encodingAesKey: `${'a'.repeat(41)}+/`, reason: '上线', token: 'abc' };
  const fits = (change: object) => wecomMaterialFault({ ...material, ...change }) === '';
  expect(fits({})).toBe(true);
  expect(fits({ token: 't'.repeat(128) })).toBe(true);
  // One broken rule each: a key of 42 characters, a key of 43 with a sign outside the alphabet, a
  // blank reason, and tokens one character below and above the limits.
  for (const change of [
    { encodingAesKey: 'a'.repeat(42) },
    { encodingAesKey: `${'a'.repeat(42)}-` },
    { reason: ' ' },
    { token: 'ab' },
    { token: 't'.repeat(129) },
  ]) {
    expect(fits(change)).toBe(false);
  }
});
