import type { AxiosError } from 'axios';

import { preferences } from '@/framework/preferences';
import {
  clearPaliskSession,
  isCurrentSessionRotatedToken,
  loginTimedOut,
  raiseLoginTimedOut,
  refreshPaliskToken,
  SessionRefused,
  storedSessionExpired,
} from '@/framework/session/palisk-session';
import { isLogoutInProgress } from '@/framework/session/session-revocation';
import { useAccessStore } from '@/framework/stores';

import { isMarked, markFailure } from './failure-marks';
import { notSent } from './not-sent';
import type { SentConfig } from './request-config';
import { sessionHooks } from './session-hooks';

type Resend = (config: SentConfig) => Promise<unknown>;

/** What a resend step answers when it does not apply and the failure stands. */
const NOT_APPLIED = Symbol('corvane.crm.refresh-not-applied');

export function currentAuthorization(): string | undefined {
  const { accessToken } = useAccessStore();
  return accessToken ? `Bearer ${accessToken}` : undefined;
}

/**
 * Settles the failure of a call whose sign-in was refused: by a resend with the token that
 * replaced its own, by one refresh and a resend, or by ending the sign-in once for all.
 */
export function createSessionRoad(resend: Resend) {
  async function sendAgain(failure: AxiosError): Promise<unknown> {
    try {
      return await resend({ ...failure.config, __isRetryRequest: true } as SentConfig);
    } catch (error) {
      markFailure(error, 'retrySettled');
      throw error;
    }
  }

  /** For a call that was under way while a refresh replaced its token. */
  async function retryWithCurrentToken(failure: AxiosError): Promise<unknown> {
    const rotated = isRotatedAuthorization(authorizationOf(failure));
    return rotated && mayResend(failure) ? sendAgain(failure) : NOT_APPLIED;
  }

  async function refreshAndRetry(failure: AxiosError): Promise<unknown> {
    if (!mayResend(failure)) return NOT_APPLIED;
    try {
      await refreshPaliskToken();
    } catch (error) {
      const over = error instanceof SessionRefused || isLogoutInProgress();
      if (over || authorizationOf(failure) !== currentAuthorization()) return NOT_APPLIED;
      // The session may well stand.
      throw notSent('SESSION_UNCONFIRMED', failure);
    }
    return sendAgain(failure);
  }

  return async function settle(failure: AxiosError): Promise<unknown> {
    const used = authorizationOf(failure);
    if (used) {
      const current = used === currentAuthorization();
      const outcome = await (current ? refreshAndRetry(failure) : retryWithCurrentToken(failure));
      if (outcome !== NOT_APPLIED) return outcome;
      if (used !== currentAuthorization()) {
        // The token is no longer in use: another call, a sign-out or a new sign-in saw to it.
        markFailure(failure, 'sessionHandled');
        throw failure;
      }
      if (failure.response?.status === 424) markFailure(failure, 'userCentreAuth');
      await endSignIn();
    } else if (!currentAuthorization() && !isLogoutInProgress()) {
      // Another tab signed out. What is typed here stays, below the way to sign in again.
      askToSignInAgain();
    }
    if (sessionLossInHand()) markFailure(failure, 'sessionHandled');
    throw failure;
  };
}

/** Answers a failure with the road's outcome where it has one of the statuses. */
export function sessionStep(road: (failure: AxiosError) => Promise<unknown>, status: number) {
  return (failure: AxiosError): Promise<unknown> => {
    const config = failure.config as SentConfig | undefined;
    const applies =
      failure.response?.status === status &&
      !config?.crmSilent &&
      !isMarked(failure, 'retrySettled');
    return applies ? road(failure) : Promise.reject(failure);
  };
}

async function endSignIn(): Promise<void> {
  if (isLogoutInProgress()) return;
  console.warn('Access token or refresh token is invalid or expired. ');
  const expired = storedSessionExpired();
  const access = useAccessStore();
  access.accessToken = null;
  clearPaliskSession();
  if (askToSignInAgain()) return;
  if (expired) raiseLoginTimedOut();
  await sessionHooks()?.logout();
}

/** Over the open page, if there is one. */
function askToSignInAgain(): boolean {
  const access = useAccessStore();
  const overPage = preferences.app.loginExpiredMode === 'modal' && access.isAccessChecked;
  if (overPage) access.loginExpired = true;
  return overPage;
}

function sessionLossInHand(): boolean {
  return useAccessStore().loginExpired || isLogoutInProgress() || loginTimedOut.value;
}

function mayResend({ config }: AxiosError): boolean {
  const resent = (config as SentConfig | undefined)?.__isRetryRequest === true;
  return preferences.app.enableRefreshToken && config !== undefined && !resent;
}

function authorizationOf(failure: AxiosError): string | undefined {
  const value = failure.config?.headers?.get('Authorization');
  return typeof value === 'string' && value ? value : undefined;
}

function isRotatedAuthorization(authorization: string | undefined): boolean {
  return (
    authorization?.startsWith('Bearer ') === true &&
    isCurrentSessionRotatedToken(authorization.slice('Bearer '.length))
  );
}
