import { encodePathSegment } from '../path-segment';
import { mergeRequestConfig, requestClient, type CrmRequestConfig } from '../request';

export type ChannelPlatform = 'DOUYIN_ENTERPRISE' | 'WECHAT_OFFICIAL_ACCOUNT' | 'WECOM';

export type ChannelAccountStatus =
  'INTEGRATION_READY' | 'LIVE_VERIFIED' | 'PENDING_ACCOUNT' | 'UNAVAILABLE';

export type ChannelCapability =
  | 'CUSTOMER_EVENT_RECEIVE'
  | 'CUSTOMER_PROFILE_READ'
  | 'MESSAGE_RECEIVE'
  | 'MESSAGE_SEND'
  | 'OFFICIAL_REDIRECT';

/** What customers write to on a platform; conversations and leads hang on it. */
export interface ChannelAccount {
  capabilities: ChannelCapability[];
  displayName: string;
  id: string;
  platform: ChannelPlatform;
  status: ChannelAccountStatus;
}

export type ChannelAccountRegistration = Pick<ChannelAccount, 'displayName' | 'platform'>;

export type ChannelBindingKind =
  'DOUYIN_MINI_APP' | 'DOUYIN_MOBILE' | 'DOUYIN_WEBSITE' | 'WECHAT_OFFICIAL_APP' | 'WECOM_SELF_APP';

type BindingVerificationState =
  'APPLICATION_TOKEN_VERIFIED' | 'LOCALLY_REVOKED' | 'UNVERIFIED' | 'VERIFICATION_FAILED';

/** One application on a platform, with the credential it was given, that serves an account. */
export interface ChannelBinding {
  accountId: string;
  /** Of WeCom applications alone. */
  agentId: null | string;
  /** What the platform calls the application. */
  applicationKey: string;
  credentialConfigured: boolean;
  displayName: string;
  enabled: boolean;
  /** Until when the application's token holds. */
  expiresAt?: null | string;
  externalIdentity: string;
  /** Counts the authorisations. */
  generation: number;
  /** What the platform really allows. */
  grantedScopes: string[];
  id: string;
  kind: ChannelBindingKind;
  /** In words. */
  lastFailure?: null | string;
  managerIds: string[];
  /** `REFRESHING` or `UNKNOWN` while a new token is awaited; anything else means nothing here. */
  refreshState: string;
  /** Every command names the one that the user saw. */
  revision: number;
  verificationState: BindingVerificationState;
  viewerIds: string[];
}

export interface ChannelBindingRegistration {
  /** Of an existing account, or a new one that comes with its first application. */
  accountId: string;
  agentId: null | string;
  applicationKey: string;
  bindingId: string;
  displayName: string;
  externalIdentity: string;
  kind: ChannelBindingKind;
  reason: string;
  requestId: string;
  /** Just as it was typed. */
  secret: string;
}

export type ChannelBindingAction =
  'access' | 'disable' | 'enable' | 'replace' | 'revoke' | 'rotate' | 'secret' | 'verify';

export interface ChannelBindingCommand {
  expectedRevision: number;
  /** Of `access`, as `viewerIds`. */
  managerIds?: string[];
  reason: string;
  /** Of `replace`: what takes over the reception. */
  replacementBindingId?: string;
  requestId: string;
  /** Of `secret`: the new one, whole. */
  secret?: string;
  viewerIds?: string[];
}

export interface ChannelSecurityReceipt {
  /** The code of the command that came under this id. */
  action?: string;
  found: boolean;
  /** `DONE`, `UNKNOWN` when it ended without a sure result, anything else while it runs. */
  state?: string;
}

export interface ChannelBindingAuditEntry {
  action: string;
  actorId: string;
  changedAt: string;
  reason: string;
}

/** Somebody who may manage or view accounts. */
export interface ChannelDirectoryEntry {
  id: string;
  /** No longer works here, and is only named. */
  left?: boolean;
  name: string;
}

export interface ChannelOAuthConfiguration {
  /** Where the platform sends people back to. */
  callbackUrl: string;
  configured: boolean;
  guide: string;
}

/** Starts an authorisation on the platform's own page; holds for one visit. */
export interface ChannelOAuthLaunch {
  authorizationUrl: string;
  launchProof: string;
  launchTicket: string;
}

const service: CrmRequestConfig = { baseURL: '/crm-channel' };
const SECURITY = '/v1/channel-security';

const bindingPath = (bindingId: string, part: string) =>
  `${SECURITY}/bindings/${encodePathSegment(bindingId)}/${encodePathSegment(part)}`;

export const listChannelAccountsApi = (config?: CrmRequestConfig) =>
  requestClient.get<ChannelAccount[]>('/v1/channel-accounts', mergeRequestConfig(service, config));

export const createChannelAccountApi = (
  account: ChannelAccountRegistration,
  config?: CrmRequestConfig,
) =>
  requestClient.post<ChannelAccount>(
    '/v1/channel-accounts',
    account,
    mergeRequestConfig(service, config),
  );

export const listChannelBindingsApi = (config?: CrmRequestConfig) =>
  requestClient.get<ChannelBinding[]>(`${SECURITY}/bindings`, mergeRequestConfig(service, config));

export const createChannelBindingApi = (
  registration: ChannelBindingRegistration,
  config?: CrmRequestConfig,
) =>
  requestClient.post<ChannelBinding>(
    `${SECURITY}/bindings`,
    registration,
    mergeRequestConfig(service, config),
  );

export const channelBindingActionApi = (
  bindingId: string,
  action: ChannelBindingAction,
  command: ChannelBindingCommand,
) => requestClient.post<ChannelBinding>(bindingPath(bindingId, action), command, service);

export const channelBindingAuditApi = (bindingId: string) =>
  requestClient.get<ChannelBindingAuditEntry[]>(bindingPath(bindingId, 'audit'), service);

export const channelDirectoryApi = () =>
  requestClient.get<ChannelDirectoryEntry[]>(`${SECURITY}/directory`, service);

export const channelSecurityReceiptApi = (requestId: string) =>
  requestClient.get<ChannelSecurityReceipt>(
    `${SECURITY}/receipts/${encodePathSegment(requestId)}`,
    service,
  );

export const channelOAuthConfigurationApi = () =>
  requestClient.get<ChannelOAuthConfiguration>(`${SECURITY}/oauth-configuration`, service);

/** With the trial list, a test application can be tied to the account for the first time. */
export const authorizeChannelBindingApi = (bindingId: string, trialWhitelist = false) =>
  requestClient.post<ChannelOAuthLaunch>(
    bindingPath(bindingId, 'authorize'),
    { trialWhitelist },
    service,
  );
