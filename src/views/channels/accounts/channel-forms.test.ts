/*
 * Checks the rules behind the channel account forms without a page or a service: filtering
 * bindings, wording a verification, registering an application, and merging access lists that a
 * colleague has changed. The cases start from a complete valid example and change a few fields
 * each, so a failing line points to the rule that broke.
 */
import { expect, test } from 'vitest';

import type { ChannelAccount, ChannelBinding } from '@/api/channels/channel-management';

import {
  emptyBindingFilters,
  filterChannelBindings,
  verificationOutcomeText,
} from './binding-texts';
import { emptyCommand, renewedAccess } from './command-form';
import {
  accountsToJoin,
  emptyRegistration,
  registeredNote,
  registrationFault,
  toRegistration,
} from './registration-form';

/**
 * Verified, disabled and idle unless changed. The cast allows fields of the type to be missing
 * here.
 */
const binding = (change: Partial<ChannelBinding> = {}) =>
  ({
    accountId: 'service',
    applicationKey: 'ww11AA',
    credentialConfigured: true,
    displayName: '客户服务',
    enabled: false,
    externalIdentity: 'chenghai',
    kind: 'WECOM_SELF_APP',
    refreshState: 'IDLE',
    verificationState: 'APPLICATION_TOKEN_VERIFIED',
    ...change,
  }) as ChannelBinding;

test('the list is narrowed by any of three names, whatever the case, and by the switch', () => {
  const finds = (query: object) =>
    filterChannelBindings(binding(), { ...emptyBindingFilters(), ...query });
  // Blanks around the keyword and its case are ignored, so this finds the application key
  // `ww11AA`; the next keyword finds `chenghai` by its beginning.
  expect(finds({ keyword: ' WW11aa ' })).toBe(true);
  expect(finds({ keyword: 'CHENG' })).toBe(true);
  expect(finds({ keyword: '抖音' })).toBe(false);
  expect(finds({ enabled: 'false', kind: 'WECOM_SELF_APP' })).toBe(true);
  expect(finds({ enabled: 'true' })).toBe(false);
});

test('a verification without a sure result comes before what was known earlier', () => {
  const text = (change: Partial<ChannelBinding>) => verificationOutcomeText(binding(change));
  // The example is otherwise verified, so this shows that an unknown refresh wins over the stored
  // state.
  expect(text({ refreshState: 'UNKNOWN' })).toMatch(/^核验结果尚未确认/);
  expect(text({ lastFailure: '令牌过期' })).toMatch(/^应用凭据核验未通过（令牌过期），/);
  expect(text({ verificationState: 'VERIFICATION_FAILED' })).toMatch(/^应用凭据核验未通过，/);
  expect(text({ enabled: true })).toContain('账号已启用');
  expect(text({})).toContain('账号尚未启用');
});

test('a registration joins an account of its platform, and asks the AgentId of WeCom alone', () => {
  const bare = { displayName: '公众号', id: 'bare', platform: 'WECHAT_OFFICIAL_ACCOUNT' };
  const known = { displayName: '旧名', id: 'service', platform: 'WECOM' };
  const accounts = accountsToJoin([binding()], [known, bare] as ChannelAccount[]);
  // The account that has a binding goes by the binding's name instead of '旧名'; the one without
  // keeps its own.
  expect(accounts.map(({ displayName }) => displayName)).toEqual(['客户服务', '公众号']);

  const form = {
    ...emptyRegistration(),
    agentId: ' 0001 ',
    applicationKey: ' ww22 ',
    displayName: '新应用',
    externalIdentity: 'ww22',
    reason: '试点',
    secret: ' kept ',
  };
  const fault = (change: object) => registrationFault({ ...form, ...change }, accounts);
  // The blanks around the AgentId and the key are no fault.
  expect(fault({})).toBe('');
  expect(fault({ accountId: 'bare' })).toContain('平台不一致');
  expect(fault({ agentId: '12a' })).toContain('AgentId');
  // Digits alone are not enough: thirteen of them are too many.
  expect(fault({ agentId: '1234567890123' })).toContain('AgentId');
  expect(fault({ agentId: '', kind: 'DOUYIN_MOBILE' })).toBe('');
  // The key with a blank at its end still counts as the registered one, while AgentId 8 instead of
  // 7 makes it another application.
  const same = { agentId: '7', applicationKey: 'ww11AA ', externalIdentity: 'chenghai' };
  const note = (change: object) =>
    registeredNote({ ...form, ...change }, [binding({ agentId: '7' })]);
  expect(note(same)).toContain('已登记');
  expect(note({ ...same, agentId: '8' })).toBe('');

  const ids = { accountId: 'new', bindingId: 'binding' };
  const sent = toRegistration(form, ids);
  // The new account id serves because the form names none. The AgentId is trimmed but keeps its
  // zeros; the secret keeps even its blanks.
  expect(sent).toMatchObject({ accountId: 'new', agentId: '0001', secret: ' kept ' });
  const other = toRegistration({ ...form, accountId: 'service', kind: 'DOUYIN_MOBILE' }, ids);
  // A chosen account wins over the new id, and the AgentId left in the form is dropped for a kind
  // that has none.
  expect(other).toMatchObject({ accountId: 'service', agentId: null });
});

test('people listed by a colleague meanwhile are taken over, or named where the user chose others', () => {
  const base = { ...emptyCommand(), managerIds: ['a'], viewerIds: ['b'] };
  const form = { ...base, managerIds: ['a', 'c'] };
  const latest = { managerIds: ['d'], viewerIds: ['e'] };
  // Changes `form` itself and returns the text, so it has to run before both expectations. The
  // user added 'c' to the managers, so that list stays and the colleague's 'd' is only named; the
  // viewers were untouched and become 'e'.
  const told = renewedAccess(form, base, latest, (id) => id.toUpperCase());
  expect(form).toMatchObject({ managerIds: ['a', 'c'], viewerIds: ['e'] });
  expect(told).toBe('他人已改：账号管理员“D”。');
});
