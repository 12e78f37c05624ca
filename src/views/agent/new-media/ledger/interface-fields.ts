/*
 * Lists the fields of the platform interface form in groups: application, authorisation, tokens,
 * advertiser and single credentials. All groups are typed against the same form, so their keys
 * address one shared set of values. Secrets have the type secret.
 */
import type { FormField } from '@/records/desktop/form-fields';
import { labelOptions } from '@/shared/label-options';

import type { InterfaceConfigForm } from './use-interface-config';

type Fields = readonly FormField<InterfaceConfigForm>[];

/** What an interface credential is for */
export const PURPOSES = {
  OAUTH_TOKEN: '开放平台访问令牌',
  CONVERSION_API: '广告转化回传密钥',
  MESSAGE_CALLBACK: '消息回调密钥',
};

/**
 * The AppSecret is not marked as required, because its hint asks for it only where the platform
 * does.
 */
export const APPLICATION: Fields = [
  { key: 'openAppKey', label: '开放平台 AppKey', max: 500, required: true },
  { hint: '平台要求时填写', key: 'appSecret', label: 'AppSecret', type: 'secret' },
  {
    hint: '须与平台后台登记的一致',
    key: 'redirectUri',
    label: '回调地址',
    max: 2000,
    required: true,
    wide: true,
  },
  { key: 'enableDirectApiPublish', label: '允许通过平台接口直接发布', type: 'tick' },
];

export const AUTHORISATION: Fields = [
  { key: 'authorizationCode', label: '回调 code', max: 2000 },
  { key: 'lastState', label: '防伪 state', max: 2000 },
];

export const TOKENS: Fields = [
  { key: 'accessToken', label: '访问令牌', required: true, type: 'secret' },
  { hint: '留空时与访问令牌相同', key: 'refreshToken', label: '续期令牌', type: 'secret' },
  { key: 'openUserId', label: '平台用户 ID' },
  { key: 'autoRefreshEnabled', label: '到期前自动续期', type: 'tick' },
];

/**
 * The token may stay blank, as its hint promises that the old one is kept, so the ids can be
 * changed without typing it again.
 */
export const ADVERTISER: Fields = [
  { key: 'advertiserAccountId', label: '官方广告主账户 ID', required: true },
  { key: 'conversionTrackerId', label: '转化跟踪 ID' },
  {
    hint: '留空保留原令牌',
    key: 'adAccessToken',
    label: '广告平台访问令牌',
    type: 'secret',
    wide: true,
  },
];

/**
 * The purpose is one of the keys of PURPOSES.
 */
export const CREDENTIAL: Fields = [
  { key: 'secretPurpose', label: '凭据用途', options: labelOptions(PURPOSES) },
  { key: 'plainSecret', label: '令牌或密钥', required: true, type: 'secret' },
  { key: 'secretReason', label: '更新原因（记入审计日志）', wide: true },
];
