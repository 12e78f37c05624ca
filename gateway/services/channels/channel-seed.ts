/*
 * Builds the sample accounts, and the bindings that serve two of them, as plain objects in memory.
 * Accounts and bindings meet through the ids in channelSamples, so both builders must take them
 * from there. Each binding starts as newBinding leaves it, unverified and switched off; history
 * then gives it a past, and the lines after that switch on and configure what is in use. Times are
 * counted back from the gateway's clock, so the samples keep their age whenever the gateway is
 * opened.
 */
import type { WecomInboxRecord } from '../../../src/api/channels/channel-reception';
import { staff } from '../../core/people';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { newBinding } from './stored-channels';
import type { StoredAccount, StoredBinding } from './stored-channels';

const minute = 60 * 1000;
const day = 24 * 60 * minute;
const tenantId = staff.everything.tenantId ?? '';

/** The sample accounts, for whatever hangs on them. */
export const channelSamples = {
  /** Only reads. Two applications, of which one is enabled. */
  douyin: seedId('channel-account', 1),
  /** No application serves it yet. */
  officialAccount: seedId('channel-account', 2),
  /** Receives messages and allows replies. */
  wecom: seedId('channel-account', 0),
} as const;

export function seedChannelAccounts(): StoredAccount[] {
  const registered = { registeredBy: staff.everything.id, tenantId };
  return [
    {
      ...registered,
      displayName: '澄海智能装备客户服务',
      id: channelSamples.wecom,
      platform: 'WECOM',
    },
    {
      ...registered,
      displayName: '澄海智能装备抖音号',
      id: channelSamples.douyin,
      platform: 'DOUYIN_ENTERPRISE',
    },
    {
      ...registered,
      displayName: '澄海智能装备公众号',
      id: channelSamples.officialAccount,
      platform: 'WECHAT_OFFICIAL_ACCOUNT',
    },
  ];
}

/** All have been in use for some weeks. One administrator manages none of them. */
export function seedChannelBindings({ clock }: Gateway): StoredBinding[] {
  // Takes milliseconds before now; a negative number gives a time ahead.
  const at = (ago: number) => new Date(clock.now() - ago).toISOString();
  const { colleague, everything, manager } = staff;

  const wecom = newBinding(tenantId, {
    accountId: channelSamples.wecom,
    agentId: '1000012',
    applicationKey: 'ww6f3a90c1d27b48e5',
    displayName: '澄海智能装备客户服务',
    externalIdentity: 'ww6f3a90c1d27b48e5',
    id: seedId('channel-binding', 0),
    kind: 'WECOM_SELF_APP',
    managerIds: [everything.id, manager.id],
  });
  // Set afterwards because newBinding takes no viewers and starts with an empty list.
  wecom.binding.viewerIds = [colleague.id];
  const website = newBinding(tenantId, {
    accountId: channelSamples.douyin,
    agentId: null,
    applicationKey: 'awk7p2m9x4tq81zs',
    displayName: '澄海智能装备抖音号官网',
    externalIdentity: 'chenghai_zhuangbei',
    id: seedId('channel-binding', 1),
    kind: 'DOUYIN_WEBSITE',
    managerIds: [everything.id],
  });
  website.binding.grantedScopes = ['user_info'];
  const mobile = newBinding(tenantId, {
    accountId: channelSamples.douyin,
    agentId: null,
    applicationKey: 'awm3d8v5n6rk02cj',
    displayName: '澄海智能装备抖音号',
    externalIdentity: 'chenghai_zhuangbei',
    id: seedId('channel-binding', 2),
    kind: 'DOUYIN_MOBILE',
    managerIds: [everything.id],
  });

  // Steps are given oldest first, each with its age in days. It replaces the audit and overwrites
  // the revision and verification state, so it has to follow newBinding.
  const history = (stored: StoredBinding, ...steps: [string, string, number][]) => {
    // Each step is moved 17 minutes closer to now per position, which keeps steps of the same day
    // in order: CREATE lies 64 days back, VERIFY 64 days less 17 minutes.
    const entries = steps.map(([action, reason, days], nth) => ({
      action,
      actorId: everything.id,
      changedAt: at(days * day - nth * 17 * minute),
      reason,
    }));
    // The audit is kept newest first, the reverse of how the steps are written.
    stored.audit = entries.reverse();
    // One revision per entry: 7 for wecom, 3 for website, 2 for mobile.
    stored.binding.revision = entries.length;
    // The credential runs out 90 minutes from now, since the age is negative.
    Object.assign(stored.binding, {
      expiresAt: at(-90 * minute),
      verificationState: 'APPLICATION_TOKEN_VERIFIED',
    });
  };
  history(
    wecom,
    ['CREATE', '统一客户服务入口', 64],
    ['VERIFY', '上线前核验', 64],
    ['ENABLE', '客户服务正式上线', 63],
    ['WECOM_CALLBACK_CONFIG', '配置客服消息接收', 63],
    ['WECOM_CALLBACK_VERIFIED', '平台校验回调地址', 63],
    ['WECOM_RECEPTION_START', '开始接待客户', 63],
    ['ACCESS', '华东销售一部加入接待', 21],
  );
  history(
    website,
    ['CREATE', '官网扫码登录与授权', 47],
    ['VERIFY', '上线前核验', 47],
    ['ENABLE', '官网授权上线', 46],
  );
  history(mobile, ['CREATE', '移动端留资试点', 12], ['VERIFY', '试点前核验', 12]);
  // Mobile stays switched off, so the Douyin account has one enabled application out of two.
  wecom.binding.enabled = true;
  website.binding.enabled = true;

  // The generation must equal the 1 that newBinding gives the binding, otherwise isStale would
  // report these receptions as outdated.
  const configured = { generation: 1, revision: 1 };
  // Revision 2 overrides the spread 1: configuring counted once and starting the reception once
  // more. As savedAt stays 0, a missing verifiedAt would make the platform's timer check this
  // address again and note it in the audit.
  Object.assign(wecom.callbacks.WECHAT_KF, {
    ...configured,
    receiving: true,
    revision: 2,
    verifiedAt: at(63 * day),
  });
  Object.assign(website.webhook, { ...configured, verifiedAt: at(46 * day) });
  wecom.inbox = inboxOf(at);
  // Minutes are turned into occurredAt and dropped from the record; the smallest come first, so
  // the list runs from newest to oldest.
  wecom.controls = [
    { changeType: 1, eventType: 'session_status_change', minutes: 38 },
    { changeType: null, eventType: 'enter_session', minutes: 41 },
    { changeType: 3, eventType: 'session_status_change', minutes: 300 },
    { changeType: null, eventType: 'user_recall_msg', minutes: 315 },
  ].map(({ minutes, ...event }, nth) => ({
    ...event,
    eventId: seedId('channel-control', nth),
    occurredAt: at(minutes * minute),
  }));

  return [wecom, website, mobile];
}

/**
 * Receives the caller's clock function, so that the inbox is dated from the same clock as the
 * audit.
 */
function inboxOf(at: (ago: number) => string): WecomInboxRecord[] {
  const notice = 'event:kf_msg_or_event';
  const samples: [string, string, null | string, number][] = [
    [notice, 'PENDING_SYNC', null, 1],
    [notice, 'PROCESSED', null, 37],
    ['internal:kf_recovery', 'PROCESSED', null, 60],
    [notice, 'PROCESSED', 'PROFILE_PERMISSION_DENIED', 95],
    [notice, 'CONTROL_ONLY', null, 300],
    ['internal:kf_recovery', 'FAILED', 'TRANSPORT_UNAVAILABLE', 360],
    [notice, 'PROCESSED', null, 372],
  ];
  // The id comes from the position, so a row put in the middle shifts the ids of those below it.
  return samples.map(([eventType, processingState, lastFailure, minutes], nth) => ({
    eventType,
    id: seedId('channel-inbox', nth),
    lastFailure,
    processingState,
    receivedAt: at(minutes * minute),
  }));
}
