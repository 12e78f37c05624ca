/*
 * Holds the labels of channel bindings and the rules on what can be done with them. The rules are
 * pure functions over a few fields of a binding, so they can be asked without a request. Kinds are
 * tied to platforms by one table, and replacementCandidates combines that table with
 * isBindingVerified to find what can take over. Whether a binding is verified and whether it can
 * be verified are separate questions, and both may be true at once.
 */
import type {
  ChannelBinding,
  ChannelBindingAction,
  ChannelBindingKind,
  ChannelPlatform,
} from './channel-management';

/**
 * The account isn't part of the identity, so a caller to whom it matters has to compare accountId
 * itself. When two identities are compared, an empty agentId counts the same as null.
 */
type ApplicationIdentity = Pick<
  ChannelBinding,
  'agentId' | 'applicationKey' | 'externalIdentity' | 'kind'
>;

/** In the order in which they are offered. */
export const CHANNEL_BINDING_KIND_LABELS: Readonly<Record<ChannelBindingKind, string>> =
  Object.freeze({
    WECOM_SELF_APP: '企业微信自建应用',
    DOUYIN_MOBILE: '抖音移动应用',
    DOUYIN_WEBSITE: '抖音网站应用',
    DOUYIN_MINI_APP: '抖音小程序',
    WECHAT_OFFICIAL_APP: '微信公众号',
  });

/** Whose accounts an application of this kind can serve. */
export const CHANNEL_BINDING_PLATFORMS: Readonly<Record<ChannelBindingKind, ChannelPlatform>> =
  Object.freeze({
    WECOM_SELF_APP: 'WECOM',
    DOUYIN_MOBILE: 'DOUYIN_ENTERPRISE',
    DOUYIN_WEBSITE: 'DOUYIN_ENTERPRISE',
    DOUYIN_MINI_APP: 'DOUYIN_ENTERPRISE',
    WECHAT_OFFICIAL_APP: 'WECHAT_OFFICIAL_ACCOUNT',
  });

/**
 * Keyed by plain strings, so the compiler doesn't ask for an entry when a state is added, and
 * looking up an unlisted state gives undefined.
 */
export const BINDING_VERIFICATION_LABELS: Readonly<Record<string, string>> = Object.freeze({
  UNVERIFIED: '待核验',
  APPLICATION_TOKEN_VERIFIED: '应用凭据可用',
  VERIFICATION_FAILED: '核验未通过',
  LOCALLY_REVOKED: '本地已撤销',
});

/**
 * Keyed by the action type, so a new action doesn't compile until it has a label here.
 */
export const BINDING_ACTION_LABELS: Readonly<Record<ChannelBindingAction, string>> = Object.freeze({
  verify: '核验应用凭据',
  secret: '更换Secret',
  rotate: '轮换加密密钥',
  disable: '停用账号',
  enable: '启用账号',
  revoke: '本地撤销凭据',
  access: '设置账号范围',
  replace: '切换接待账号',
});

/**
 * These are the codes of audit entries, not the action names above: VERIFY here, `verify` there. A
 * Map finds nothing but its own entries, so a code such as `toString` gets the fallback label and
 * not an inherited function.
 */
const AUDIT_LABELS: ReadonlyMap<string, string> = new Map([
  ['CREATE', '登记账号'],
  ['VERIFY', '核验应用凭据'],
  ['ENABLE', '启用账号'],
  ['DISABLE', '停用账号'],
  ['REVOKE', '本地撤销凭据'],
  ['REPLACE', '切换接待账号'],
  ['ACCESS', '调整访问范围'],
  ['WECOM_CALLBACK_CONFIG', '配置回调材料'],
  ['WECOM_CALLBACK_VERIFIED', '回调地址校验通过'],
  ['WECOM_RECEPTION_START', '启用消息接收'],
  ['WECOM_RECEPTION_STOP', '暂停消息接收'],
]);

export const channelAuditActionLabel = (action: string): string =>
  AUDIT_LABELS.get(action) ?? '其他管理操作';

/** The application's own credential works; that says nothing about messages. */
export const isBindingVerified = (
  binding: Pick<ChannelBinding, 'credentialConfigured' | 'verificationState'>,
): boolean =>
  binding.verificationState === 'APPLICATION_TOKEN_VERIFIED' && binding.credentialConfigured;

/** The platform looks at these by itself. */
export const isVerifiedElsewhere = ({ kind }: Pick<ChannelBinding, 'kind'>): boolean =>
  kind === 'DOUYIN_MINI_APP' || kind === 'WECHAT_OFFICIAL_APP';

/**
 * Leaves verificationState out, so a binding that failed or has already passed can be verified
 * again. The credential has to be there, and a running refresh has to end first.
 */
export const canVerifyBinding = (
  binding: Pick<ChannelBinding, 'credentialConfigured' | 'kind' | 'refreshState'>,
): boolean =>
  binding.credentialConfigured &&
  !isVerifiedElsewhere(binding) &&
  binding.refreshState !== 'REFRESHING';

/** Registered twice, each message would arrive twice. Other accounts may use the application, too. */
export const isSameApplication = (one: ApplicationIdentity, other: ApplicationIdentity): boolean =>
  one.kind === other.kind &&
  one.applicationKey === other.applicationKey &&
  one.externalIdentity === other.externalIdentity &&
  (one.agentId || null) === (other.agentId || null);

export const KNOWN_APPLICATION_TEXT = '该应用已登记，请勿重复登记；更换密钥请到原账号办理。';

/** What can take over the reception from an application: of another account, and ready for it. */
export function replacementCandidates(
  bindings: readonly ChannelBinding[],
  { accountId, kind }: Pick<ChannelBinding, 'accountId' | 'kind'>,
): ChannelBinding[] {
  // Compares the platforms behind the kinds: for a DOUYIN_WEBSITE binding, a verified
  // DOUYIN_MOBILE binding of another account fits, as both map to DOUYIN_ENTERPRISE. `enabled`
  // isn't looked at, so a candidate may be switched off. The order of the bindings is kept, and
  // the result is empty when none fits.
  return bindings.filter(
    (other) =>
      other.accountId !== accountId &&
      CHANNEL_BINDING_PLATFORMS[other.kind] === CHANNEL_BINDING_PLATFORMS[kind] &&
      isBindingVerified(other),
  );
}
