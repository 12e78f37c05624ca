import { CHANNEL_BINDING_PLATFORMS } from './binding-rules';
import type {
  ChannelAccount,
  ChannelAccountStatus,
  ChannelBinding,
  ChannelCapability,
  ChannelPlatform,
} from './channel-management';
import type { ReplyDecision } from './conversations';

interface PlatformEntry {
  label: string;
  /** The platform's own web console, where customers are answered when that can't be done here. */
  portal: string;
  value: ChannelPlatform;
}

/** In the order in which they are offered. */
export const CHANNEL_PLATFORMS: readonly PlatformEntry[] = Object.freeze([
  {
    label: '微信公众号',
    portal: 'https://mp.weixin.qq.com/',
    value: 'WECHAT_OFFICIAL_ACCOUNT',
  },
  { label: '企业微信', portal: 'https://work.weixin.qq.com/', value: 'WECOM' },
  { label: '抖音企业号', portal: 'https://e.douyin.com/', value: 'DOUYIN_ENTERPRISE' },
]);

export const CHANNEL_ACCOUNT_STATUS_LABELS: Readonly<Record<ChannelAccountStatus, string>> =
  Object.freeze({
    INTEGRATION_READY: '接入就绪',
    LIVE_VERIFIED: '真实链路已验收',
    PENDING_ACCOUNT: '待账号接入',
    UNAVAILABLE: '渠道暂不可用',
  });

export const CHANNEL_CAPABILITY_LABELS: Readonly<Record<ChannelCapability, string>> = Object.freeze(
  {
    CUSTOMER_EVENT_RECEIVE: '接收客户事件',
    CUSTOMER_PROFILE_READ: '客户资料',
    MESSAGE_RECEIVE: '接收消息',
    MESSAGE_SEND: '支持回复（按会话核验）',
    OFFICIAL_REDIRECT: '官方平台入口',
  },
);

export const channelPlatformLabel = (platform: ChannelPlatform): string =>
  CHANNEL_PLATFORMS.find(({ value }) => value === platform)?.label ?? platform;

export const channelPlatformPortal = (platform: ChannelPlatform | undefined): string | undefined =>
  CHANNEL_PLATFORMS.find(({ value }) => value === platform)?.portal;

/** The accounts whose conversations are shown: whatever their status, an application serves them. */
export function accountsWithEnabledBinding(
  accounts: readonly ChannelAccount[],
  bindings: readonly ChannelBinding[],
  platform: ChannelPlatform,
): ChannelAccount[] {
  const served = new Set(
    bindings
      .filter(({ enabled, kind }) => enabled && CHANNEL_BINDING_PLATFORMS[kind] === platform)
      .map(({ accountId }) => accountId),
  );
  return accounts.filter((account) => account.platform === platform && served.has(account.id));
}

/** Whether and why a conversation can be answered here, when the service gives no reason itself. */
export function replyDecisionHint(
  account: Pick<ChannelAccount, 'status'> | undefined,
  decision: Pick<ReplyDecision, 'mode'> | undefined,
): string {
  if (!account) return '请登记或选择渠道账号。';
  if (account.status === 'UNAVAILABLE') return '渠道暂不可用，请前往官方平台处理。';
  return decision?.mode === 'DIRECT_AVAILABLE'
    ? '该会话支持站内回复；发送前仍会核验账号、接待状态、权限及回复时限。'
    : '该会话暂不支持站内回复，请查看具体原因或前往官方平台处理。';
}
