/*
 * Creates, changes, merges and removes media accounts, and hands over their sign-in data, platform
 * authorisations and advertising settings. The functions build a path below `accounts` and leave
 * the sending to the two helpers of `media-request`. An authorisation by code takes two calls in
 * order: `createOauthAuthorizeUrlApi` gives the address and a `state`, and `exchangeOauthCodeApi`
 * returns that `state` with the code. `saveOauthGrantApi` takes tokens that are already at hand
 * instead. Most changes carry a request id, a reason or both.
 */
import { encodePathSegment } from '../../path-segment';
import { postForAnswer, postToMedia } from './media-request';

export type AccountTier = 'AD_ADVERTISER' | 'ENTERTAINMENT_IP' | 'KNOWLEDGE_IP' | 'OFFICIAL_BLUE_V';
export type AccountLifecycle = 'ACTIVE' | 'SUSPENDED' | 'WARNING';
export type SupportedFormats = 'ARTICLE_AND_VIDEO' | 'ARTICLE_ONLY' | 'VIDEO_ONLY';
export type PublishMode = 'ASSISTED_PACKAGE' | 'OAUTH_API' | 'WECHAT_DRAFT_API';
export type MobileCarrier = 'CHINA_MOBILE' | 'CHINA_TELECOM' | 'CHINA_UNICOM';

/** An authorisation of the platform's open interface; its tokens are never shown. */
interface OauthGrant {
  autoRefreshEnabled: boolean;
  openAppKey?: null | string;
  openUserId?: null | string;
}

/** An account of the tenant on a content or advertising platform */
export interface MediaAccount {
  accountName: string;
  accountTier: AccountTier;
  advertiserAccountId?: null | string;
  /**
   * May be missing here although a create or update requires it, so a form must settle on a mode
   * before saving. The same holds for `supportedFormats`.
   */
  apiPublishMode?: null | PublishMode;
  boundEmailId?: null | string;
  /**
   * Only the masked form travels with an account; the plain one takes a call of
   * `revealMediaAccountBundleApi`.
   */
  boundEmailMasked?: null | string;
  boundMobileId?: null | string;
  boundMobileMasked?: null | string;
  /** Purposes for which an interface credential is stored */
  configuredSecretPurposes: string[];
  consultationEntry?: null | string;
  conversionTrackerId?: null | string;
  dailyPostLimit: number;
  entitySubject?: null | string;
  healthWarnings: string[];
  homepageUrl?: null | string;
  id: string;
  lifecycleStatus: AccountLifecycle;
  oauthGrant?: null | OauthGrant;
  /** The platform offers an authorisation of its own. */
  officialOAuthSupported: boolean;
  openAppClientKey?: null | string;
  openUserId?: null | string;
  ownerName?: null | string;
  ownerUserId?: null | string;
  platformCode: string;
  platformName: string;
  platformUid?: null | string;
  postsTodayCount: number;
  productLineCode: string;
  productLineName: string;
  remark?: null | string;
  supportedFormats?: null | SupportedFormats;
}

/**
 * What create and update share. A contact is given either by the id of a bound one or as a new
 * value in the clear.
 */
interface AccountFields {
  accountName: string;
  accountTier: AccountTier;
  apiPublishMode: PublishMode;
  boundEmailId?: string;
  boundMobileId?: string;
  /** Only with a new mobile number */
  mobileCarrier?: MobileCarrier;
  plainEmail?: string;
  plainLoginCredential?: string;
  plainMobile?: string;
  productLineCode: string;
  requestId: string;
  supportedFormats: SupportedFormats;
}

/**
 * `platformCode` exists only here, so an update cannot move an account to another platform.
 */
export interface MediaAccountCreate extends AccountFields {
  consultationEntry?: string;
  entitySubject?: string;
  homepageUrl?: string;
  ownerName?: string;
  platformCode: string;
  platformUid?: string;
  remark?: string;
}

/** The texts are sent even when empty, which clears them. */
export interface MediaAccountUpdate extends AccountFields {
  /**
   * Removing a contact needs its own flag, because the id and the plain value are optional and
   * leaving them out does not say that the contact should go.
   */
  clearBoundEmail: boolean;
  clearBoundMobile: boolean;
  consultationEntry: string;
  entitySubject: string;
  homepageUrl: string;
  /**
   * Required, so an edit that does not concern the lifecycle still has to send the current one.
   */
  lifecycleStatus: AccountLifecycle;
  ownerName: string;
  platformUid: string;
  remark: string;
}

export interface AccountDeleteResult {
  deletedAccountId: string;
}

export interface AccountMergeResult {
  deletedSourceAccountId: string;
  migratedLeadsCount: number;
  migratedPlansCount: number;
  /** The account that was kept, as it is now */
  targetAccount?: MediaAccount | null;
}

/** What an account signs in with, in the clear */
export interface CredentialBundle {
  /**
   * Any of these may be missing, for instance when no mobile number is bound, so check each before
   * showing or copying it.
   */
  maskedEmail?: null | string;
  maskedMobile?: null | string;
  plainEmail?: null | string;
  plainLoginCredential?: null | string;
  plainMobile?: null | string;
}

export interface OauthAuthorization {
  authorizeUrl: string;
  /** Comes back with the code, so that nobody slips in another one. */
  state: string;
}

export interface OauthCodeExchange {
  appSecret?: string;
  authorizationCode: string;
  enableDirectApiPublish: boolean;
  openAppKey?: string;
  /**
   * OAuth expects the same address here as in the request for the authorisation, so keep the one
   * given to `createOauthAuthorizeUrlApi`.
   */
  redirectUri: string;
  requestId: string;
  state: string;
}

/**
 * Unlike the exchange of a code, this needs both tokens and the app key, and a reason.
 */
export interface OauthGrantWrite {
  accessToken: string;
  appSecret?: string;
  autoRefreshEnabled: boolean;
  enableDirectApiPublish: boolean;
  openAppKey: string;
  openUserId?: string;
  reason: string;
  refreshToken: string;
  requestId: string;
}

export interface AccountAdConfig {
  /**
   * May be left out, so that the advertiser or tracker id can be sent without entering a token
   * again.
   */
  accessToken?: string;
  advertiserAccountId: string;
  conversionTrackerId?: string;
  reason: string;
  requestId: string;
}

/**
 * Actions are appended as further segments, hence the encoding of the id: `a1` gives
 * `accounts/a1`, and a merge goes to `accounts/a1/merge`.
 */
const accountPath = (id: string) => `accounts/${encodePathSegment(id)}`;

export function createMediaAccountApi(account: MediaAccountCreate): Promise<MediaAccount> {
  return postToMedia('accounts', account);
}

/**
 * Posts to the account's own path without an action; a create posts to the bare `accounts`.
 */
export function updateMediaAccountApi(
  accountId: string,
  account: MediaAccountUpdate,
): Promise<MediaAccount> {
  return postToMedia(accountPath(accountId), account);
}

/** For accounts that no plan, lead or advertisement belongs to. */
export function deleteMediaAccountApi(
  accountId: string,
  request: { reason?: string; requestId: string },
): Promise<AccountDeleteResult> {
  return postToMedia(`${accountPath(accountId)}/delete`, request);
}

/** Moves everything of an account to another one of its platform, and removes it. */
export function mergeMediaAccountApi(
  accountId: string,
  request: { reason?: string; requestId: string; targetAccountId: string },
): Promise<AccountMergeResult> {
  return postForAnswer(`${accountPath(accountId)}/merge`, request);
}

/** Noted with its reason each time. */
export function revealMediaAccountBundleApi(
  accountId: string,
  reason: string,
): Promise<CredentialBundle> {
  return postForAnswer(`${accountPath(accountId)}/reveal-bundle`, { reason });
}

/**
 * First step of the authorisation. Keep the `state` of the answer and the `redirectUri` until the
 * code comes back, as the exchange needs both.
 */
export function createOauthAuthorizeUrlApi(
  accountId: string,
  request: { openAppKey: string; redirectUri: string; requestId: string },
): Promise<OauthAuthorization> {
  return postForAnswer(`${accountPath(accountId)}/oauth-authorize-url`, request);
}

export function exchangeOauthCodeApi(
  accountId: string,
  exchange: OauthCodeExchange,
): Promise<unknown> {
  return postToMedia(`${accountPath(accountId)}/oauth-exchange-code`, exchange);
}

export function saveOauthGrantApi(accountId: string, grant: OauthGrantWrite): Promise<unknown> {
  return postToMedia(`${accountPath(accountId)}/oauth-grant`, grant);
}

/**
 * The default reason stands in only when the argument is left out or undefined; an empty text is
 * sent as it is.
 */
export function refreshOauthTokenApi(
  accountId: string,
  reason = '手动触发开放平台 OAuth 令牌续期轮换',
): Promise<unknown> {
  return postToMedia(`${accountPath(accountId)}/oauth-refresh`, { reason });
}

/**
 * Stores one secret for one purpose. An account read later lists such purposes in
 * `configuredSecretPurposes`, without the values.
 */
export function saveAccountSecretApi(
  accountId: string,
  secret: { plainSecret: string; reason: string; secretPurpose: string },
): Promise<unknown> {
  return postToMedia(`${accountPath(accountId)}/secrets`, secret);
}

export function saveAccountAdConfigApi(
  accountId: string,
  config: AccountAdConfig,
): Promise<unknown> {
  return postToMedia(`${accountPath(accountId)}/ad-config`, config);
}
