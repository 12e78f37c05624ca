/*
 * Checks which accounts count as served by an application, and in which order the hints on
 * replying are chosen.
 */
import { expect, test } from 'vitest';

import type { ChannelAccount, ChannelBinding } from './channel-management';
import {
  accountsWithEnabledBinding,
  channelPlatformPortal,
  replyDecisionHint,
} from './channel-labels';

test('an account is offered once, when an application of its own platform serves it', () => {
  // All are UNAVAILABLE, which shows that an account's status doesn't keep it out of the list.
  const accounts = ['served', 'switched off', 'bare'].map(
    (id) => ({ id, platform: 'WECOM', status: 'UNAVAILABLE' }) as ChannelAccount,
  );
  const binding = (accountId: string, change: Partial<ChannelBinding> = {}) =>
    ({ accountId, enabled: true, kind: 'WECOM_SELF_APP', ...change }) as ChannelBinding;
  // `served` appears twice but must come out once. `switched off` has a disabled binding of its
  // own platform and an enabled one of another, and neither is enough. `another` belongs to no
  // listed account.
  const bindings = [
    binding('served'),
    binding('served'),
    binding('switched off', { enabled: false }),
    binding('switched off', { kind: 'DOUYIN_MOBILE' }),
    binding('another'),
  ];
  expect(accountsWithEnabledBinding(accounts, bindings, 'WECOM')).toEqual([accounts[0]]);
  expect(accountsWithEnabledBinding(accounts, bindings, 'DOUYIN_ENTERPRISE')).toEqual([]);
});

test('what keeps a customer from being answered here is told in its order', () => {
  // Given even where the account is missing or unavailable, to prove that those two are judged
  // before the decision.
  const direct = { mode: 'DIRECT_AVAILABLE' };
  expect(replyDecisionHint(undefined, direct)).toContain('登记或选择');
  expect(replyDecisionHint({ status: 'UNAVAILABLE' }, direct)).toContain('渠道暂不可用');
  expect(replyDecisionHint({ status: 'LIVE_VERIFIED' }, direct)).toContain('支持站内回复；');
  expect(replyDecisionHint({ status: 'LIVE_VERIFIED' }, undefined)).toContain('暂不支持');
  expect(channelPlatformPortal('WECOM')).toMatch(/^https:/);
  expect(channelPlatformPortal(undefined)).toBeUndefined();
});
