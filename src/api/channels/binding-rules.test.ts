/*
 * Pins down which bindings can be verified, which can replace another, and which authorisation
 * launches are accepted. The binding tests start from one valid binding and the launch test from
 * one valid launch. Each case then changes a detail, so a failure points to the rule that was
 * broken.
 */
import { expect, test } from 'vitest';

import { canVerifyBinding, isBindingVerified, replacementCandidates } from './binding-rules';
import type { ChannelBinding } from './channel-management';
import { isTrustedLaunch } from './oauth-launch';

/**
 * Passes both isBindingVerified and canVerifyBinding as it stands, so a test names just the fields
 * it is about. The cast allows the other fields of a binding to be left out.
 */
const binding = (change: Partial<ChannelBinding> = {}) =>
  ({
    accountId: 'own',
    credentialConfigured: true,
    id: 'binding',
    kind: 'DOUYIN_WEBSITE',
    refreshState: 'IDLE',
    verificationState: 'APPLICATION_TOKEN_VERIFIED',
    ...change,
  }) as ChannelBinding;

test('what can be verified, and what counts as verified', () => {
  expect(isBindingVerified(binding())).toBe(true);
  expect(isBindingVerified(binding({ credentialConfigured: false }))).toBe(false);
  expect(isBindingVerified(binding({ verificationState: 'LOCALLY_REVOKED' }))).toBe(false);

  // An UNKNOWN refresh still allows a verification; only REFRESHING, in the list below, holds it
  // back.
  expect(canVerifyBinding(binding({ refreshState: 'UNKNOWN' }))).toBe(true);
  for (const change of [
    { credentialConfigured: false },
    { refreshState: 'REFRESHING' },
    { kind: 'DOUYIN_MINI_APP' },
    { kind: 'WECHAT_OFFICIAL_APP' },
  ] as const) {
    expect(canVerifyBinding(binding(change))).toBe(false);
  }
});

test('any verified application of the platform takes over, but none of the same account', () => {
  // Each entry but `mobile` breaks exactly one condition: the account, the verification or the
  // platform. `mobile` is of another kind than the website binding it replaces, which shows that
  // platforms are compared and not kinds.
  const others = [
    binding({ id: 'same account' }),
    binding({ accountId: 'other', id: 'mobile', kind: 'DOUYIN_MOBILE' }),
    binding({ accountId: 'other', id: 'unverified', verificationState: 'UNVERIFIED' }),
    binding({ accountId: 'other', id: 'other platform', kind: 'WECOM_SELF_APP' }),
  ];
  expect(replacementCandidates(others, binding()).map(({ id }) => id)).toEqual(['mobile']);
});

test('an authorisation starts only at the service itself', () => {
  const origin = 'https://connect.example';
  const launch = {
    authorizationUrl: `${origin}/crm-channel-public/v1/channel-oauth/launch`,
    launchProof: 'p'.repeat(43),
    launchTicket: `${'t'.repeat(41)}-_`,
  };
  // Without arguments this is the accepted launch; the callback's origin is what the authorisation
  // address has to match.
  const trusted = (change: Partial<typeof launch> = {}, callback = `${origin}/callback`) =>
    isTrustedLaunch({ ...launch, ...change }, callback);
  const at = (authorizationUrl: string) => trusted({ authorizationUrl });

  expect(trusted()).toBe(true);
  expect(trusted({}, 'https://elsewhere.example/callback')).toBe(false);
  // An empty callback is no address at all, and has to give false instead of throwing.
  expect(trusted({}, '')).toBe(false);
  // Ticket and proof are 43 characters long in the accepted launch, so 42 is one too few here and
  // 44 one too many below.
  expect(trusted({ launchTicket: 't'.repeat(42) })).toBe(false);
  expect(trusted({ launchProof: 'p'.repeat(44) })).toBe(false);
  // Each address departs from the accepted one in a single way: no origin, another scheme, a user
  // name, a trailing slash, a query or a fragment.
  for (const address of [
    '/crm-channel-public/v1/channel-oauth/launch',
    launch.authorizationUrl.replace('https', 'http'),
    launch.authorizationUrl.replace('https://', 'https://user@'),
    `${launch.authorizationUrl}/`,
    `${launch.authorizationUrl}?next=1`,
    `${launch.authorizationUrl}#next`,
  ]) {
    // The address is also the assertion's message, so a failure in the loop tells which one got
    // through.
    expect(at(address), address).toBe(false);
  }
});
