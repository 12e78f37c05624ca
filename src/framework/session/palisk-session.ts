import { readonly, ref } from 'vue';

import { signInConfig } from '@/framework/runtime-config';
import { useAccessStore, useScreenLockStore } from '@/framework/stores';
import { randomBytes, sha256Bytes } from '@/shared/random';

import { askToSignInAgain } from './ask-to-sign-in-again';
import { avatarUrlHolder } from './avatar';
import { safeRedirectPath, withBasePath } from './oauth-navigation';
import { announceRenewal, announceSignOut, forgetPeerSignOut, listenToPeers } from './peer-session';
import { forgetRotatedTokens, rememberRotatedToken, wasRotatedAway } from './rotated-tokens';
import type { LogoutTokens } from './session-revocation';
import {
  isLogoutInProgress,
  isUsableToken,
  raceWithTimeout,
  revokeAccessToken,
  sessionGeneration,
} from './session-revocation';
import { askSessionService, SessionRefused } from './session-service';
import type { SessionRecord, TokenAnswer } from './session-storage';
import {
  forgetPendingLogin,
  forgetSession,
  readPendingLogin,
  readSession,
  signedOutSince,
  writePendingLogin,
  writeSession,
} from './session-storage';

export { avatarUrlHolder } from './avatar';
export { consumePeerSignedOut } from './peer-session';
export type { LogoutTokens } from './session-revocation';
export { SessionRefused };

export const LOGIN_TIMED_OUT_TEXT = '登录已超时，请重新登录';
/** Thrown when a callback does not belong to a sign-in of this page. */
export const STATE_MISMATCH_TEXT = '登录状态校验失败，请重新登录';
export const REVOKE_PATH = '/palisk-auth/token/logout';

const CALLBACK_PATH = '/oauth/callback';
const LOGGING_OUT = '正在退出登录';
/** All calls with an expired token wait for its refresh, so it takes no longer than one of them. */
const PATIENCE = 10_000;
const LOGIN_HINT = /^[\w@-]{1,64}\/[a-z]\w{3,31}$/i;

const timedOut = ref(false);
/** Raised when the session ended by itself, until somebody signs in again. */
export const loginTimedOut = readonly(timedOut);

export function raiseLoginTimedOut(): void {
  timedOut.value = true;
}

/** Leaves for the sign-in platform, unless another window does; back leads `completePaliskLogin`. */
export async function startPaliskLogin(
  redirect = '/',
  loginHint = '',
  leaveFor = (address: string) => window.location.assign(address),
): Promise<void> {
  const state = base64Url(randomBytes(32));
  const codeVerifier = base64Url(randomBytes(48));
  const redirectUri = buildRedirectUri();
  const codeChallenge = base64Url(await sha256Bytes(codeVerifier));
  writePendingLogin({
    codeVerifier,
    redirectPath: safeRedirectPath(redirect),
    redirectUri,
    state,
  });
  const query = new URLSearchParams({
    client_id: signInConfig.clientId,
    code_challenge: codeChallenge,
    code_challenge_method: 'S256',
    redirect_uri: redirectUri,
    response_type: 'code',
    scope: signInConfig.scope,
    state,
  });
  if (LOGIN_HINT.test(loginHint)) query.set('login_hint', loginHint);
  leaveFor(`${signInConfig.authorizeUrl}?${query}`);
}

/** Exchanges the platform's code for a session and tells which page was wanted. */
export async function completePaliskLogin(code: string, state: string): Promise<string> {
  const { redirectPath, tokens } = await exchangeCode(code, state);
  takeUpSignIn(tokens);
  return redirectPath;
}

/** What the platform's code is worth. Nothing is put into use yet. */
export async function exchangeCode(
  code: string,
  state: string,
  patience?: number,
): Promise<{ redirectPath: string; tokens: TokenAnswer }> {
  const pending = readPendingLogin();
  forgetPendingLogin();
  if (!pending || !state || pending.state !== state) throw new Error(STATE_MISMATCH_TEXT);
  const redirectUri = pending.redirectUri ?? olderRedirectUri(pending.redirectPath);
  const request = { code, codeVerifier: pending.codeVerifier, redirectUri };
  const tokens = await askSessionService('/oauth/token', request, patience);
  return { redirectPath: safeRedirectPath(pending.redirectPath), tokens };
}

export function takeUpSignIn(tokens: TokenAnswer, tenantId?: string): void {
  forgetRotatedTokens();
  avatarUrlHolder.clear();
  storeSessionRecord(tokens, tenantId);
  timedOut.value = false;
}

let refreshFlight: undefined | { generation: number; promise: Promise<string> };

/** A new access token. All who ask while one is on its way share it. */
export function refreshPaliskToken(): Promise<string> {
  if (isLogoutInProgress()) return Promise.reject(new Error(LOGGING_OUT));
  const generation = sessionGeneration();
  if (refreshFlight?.generation === generation) return refreshFlight.promise;
  const promise = refreshSession(generation).finally(() => {
    if (refreshFlight?.promise === promise) refreshFlight = undefined;
  });
  refreshFlight = { generation, promise };
  return promise;
}

async function refreshSession(generation: number): Promise<string> {
  const before = readSession();
  if (!before?.refresh_token) throw new SessionRefused('刷新令牌不存在');
  const refreshToken = before.refresh_token;
  const renewedElsewhere = () => isCurrentSessionRotatedToken(before.access_token);
  const answer = await askSessionService('/oauth/refresh', { refreshToken }, PATIENCE).catch(
    (error: unknown) => {
      if (!renewedElsewhere()) throw error;
    },
  );
  if (!answer || renewedElsewhere()) return useAccessStore().accessToken ?? '';
  if (generation !== sessionGeneration()) {
    void revokeObsoleteToken(answer.access_token);
    throw new Error(LOGGING_OUT);
  }
  const stored = readSession();
  const same =
    stored?.refresh_token === before.refresh_token && stored.access_token === before.access_token;
  if (!same) {
    void revokeObsoleteToken(answer.access_token);
    throw new Error('登录状态已变更');
  }
  const next = storeSessionRecord(
    { ...answer, refresh_token: answer.refresh_token || before.refresh_token },
    stored.tenantId ?? before.tenantId,
  );
  rememberRotatedToken(before.access_token ?? '', next, generation);
  announceRenewal(refreshToken);
  return next;
}

/** A duplicated tab, which has the same session, was first. */
function takeRenewed(session: SessionRecord): void {
  const previous = readSession()?.access_token ?? '';
  writeSession(session);
  takeUp(session.access_token, session.refresh_token);
  rememberRotatedToken(previous, session.access_token, sessionGeneration());
}

/** Puts the session that a reload left behind back into use, unless its user signed out since. */
export function restorePaliskSession(): void {
  const session = readSession();
  if (!session?.access_token) return;
  if (signedOutSince(session)) return forgetSession();
  forgetRotatedTokens(session.access_token);
  takeUp(session.access_token, session.refresh_token ?? null);
}

/** Whether this tab has a session. */
export function hydratePeerPaliskSession(): boolean {
  return Boolean(readSession()?.access_token);
}

export function clearPaliskSession(): void {
  refreshFlight = undefined;
  forgetRotatedTokens();
  avatarUrlHolder.clear();
  forgetSession();
}

/** Tells the other tabs, then ends the session of the sign-in platform itself. */
export function endPaliskSso(): void {
  announceSignOut();
  // Without a network the browser would only show its own error page.
  if (navigator.onLine !== false) window.location.assign(paliskLogoutUrl());
}

export function paliskLogoutUrl(): string {
  const { origin } = window.location;
  const url = new URL(signInConfig.authorizeUrl, origin);
  if (!url.pathname.endsWith('/oauth2/authorize')) throw new Error('认证退出地址配置无效');
  url.pathname = url.pathname.replace(/authorize$/, 'logout');
  url.hash = '';
  url.search = new URLSearchParams({
    redirect_url: origin + withBasePath('/auth/login'),
  }).toString();
  return url.href;
}

export function getSessionTenant(): string | undefined {
  return readSession()?.tenantId || undefined;
}

export function setSessionTenant(tenantId: string | undefined): void {
  const session = readSession();
  if (!session?.access_token || !session.refresh_token) return;
  writeSession({ ...session, tenantId } as SessionRecord);
}

export function logoutTokens(): LogoutTokens | null {
  const session = readSession();
  const access = useAccessStore();
  const accessToken = session?.access_token || access.accessToken || null;
  const refreshToken = session?.refresh_token || access.refreshToken || null;
  if (!accessToken && !refreshToken) return null;
  const dated = session?.access_token && typeof session.expiresAt === 'number';
  return { accessToken, expiresAt: dated ? (session.expiresAt ?? null) : null, refreshToken };
}

export function storedSessionExpired(now = Date.now()): boolean {
  try {
    const expiresAt = readSession()?.expiresAt;
    return typeof expiresAt === 'number' && Number.isFinite(expiresAt) && now >= expiresAt;
  } catch {
    return false;
  }
}

export function sessionRefreshUrl(): string {
  return `${signInConfig.bffBaseUrl}/oauth/refresh`;
}

/** Whether a refresh of this very session replaced the token. */
export function isCurrentSessionRotatedToken(token: null | string | undefined): boolean {
  return Boolean(token) && wasRotatedAway(token ?? '', useAccessStore().accessToken);
}

/** Whether both tokens are of one session, a refresh between them included. */
export function isSamePaliskSessionToken(
  token: unknown,
  current: unknown = useAccessStore().accessToken,
): boolean {
  if (typeof token !== 'string' || typeof current !== 'string' || !token || !current) return false;
  if (token === current) return true;
  return current === useAccessStore().accessToken && isCurrentSessionRotatedToken(token);
}

export function tenantLabel(tenant: null | undefined | { name?: unknown }): string {
  return (typeof tenant?.name === 'string' && tenant.name.trim()) || '未关联企业';
}

/** Keeps the session and puts its tokens into use; answers the access token. */
function storeSessionRecord(answer: TokenAnswer, tenantId?: string): string {
  const { access_token: accessToken, refresh_token: refreshToken } = answer;
  if (!accessToken || !refreshToken) throw new Error('统一认证未返回完整令牌');
  const lifetime = Math.max((Number(answer.expires_in) || 0) - 30, 1);
  writeSession({
    ...answer,
    access_token: accessToken,
    expiresAt: Date.now() + lifetime * 1000,
    refresh_token: refreshToken,
    tenantId,
  });
  takeUp(accessToken, refreshToken);
  return accessToken;
}

function takeUp(accessToken: null | string, refreshToken: null | string): void {
  const access = useAccessStore();
  if (accessToken) {
    forgetPeerSignOut();
    access.signedOutElsewhere = false;
    listenToPeers(() => {
      clearPaliskSession();
      takeUp(null, null);
      access.signedOutElsewhere = askToSignInAgain();
      // Signing in again covers the page from now on; the password may have been forgotten.
      if (access.signedOutElsewhere) useScreenLockStore().$reset();
    }, takeRenewed);
  }
  access.accessToken = accessToken;
  access.refreshToken = refreshToken;
}

/** For a token that was issued for a session that is already over, or for the wrong user. */
export async function revokeObsoleteToken(token: unknown): Promise<void> {
  if (!isUsableToken(token)) return;
  const url = withBasePath(REVOKE_PATH);
  await raceWithTimeout((signal) => revokeAccessToken({ fetch, signal, token, url }), false);
}

function buildRedirectUri(): string {
  const { origin, pathname } = window.location;
  return origin + (pathname === CALLBACK_PATH ? CALLBACK_PATH : withBasePath(CALLBACK_PATH));
}

/** A sign-in that an older page began kept no address; it used this rule. */
function olderRedirectUri(redirectPath: string | undefined): string {
  return redirectPath?.startsWith('/foundation/')
    ? window.location.origin + CALLBACK_PATH
    : buildRedirectUri();
}

function base64Url(bytes: Uint8Array): string {
  return btoa(String.fromCharCode(...bytes))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '');
}
