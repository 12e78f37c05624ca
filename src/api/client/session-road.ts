import { preferences } from '@/framework/preferences';
import { askToSignInAgain } from '@/framework/session/ask-to-sign-in-again';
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

import { markFailure } from './failure-marks';
import type { HttpFailure } from './http-failure';
import { notSent } from './not-sent';
import { sessionHooks } from './session-hooks';

const BEARER = 'Bearer ';

export function currentAuthorization(): string | undefined {
  const { accessToken } = useAccessStore();
  return accessToken ? BEARER + accessToken : undefined;
}

/**
 * Settles the failure of a call whose sign-in was refused: by a resend with the token that
 * replaced its own, by one refresh and a resend, or by ending the sign-in once for all. What was
 * resent already comes without `resend`.
 */
export async function settleLostSignIn(
  failure: HttpFailure,
  used: string | undefined,
  resend?: () => Promise<unknown>,
): Promise<unknown> {
  if (used) {
    const mayResend = resend && preferences.app.enableRefreshToken;
    if (mayResend && (await hasNewToken(failure, used))) return resend();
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
}

/** Another token than the one refused: a refresh overtook the call, or takes place now. */
async function hasNewToken(failure: HttpFailure, used: string): Promise<boolean> {
  if (used !== currentAuthorization()) {
    return isCurrentSessionRotatedToken(used.slice(BEARER.length));
  }
  try {
    await refreshPaliskToken();
    return true;
  } catch (error) {
    const over = error instanceof SessionRefused || isLogoutInProgress();
    if (over || used !== currentAuthorization()) return false;
    // The session may well stand.
    throw notSent('SESSION_UNCONFIRMED', failure.response?.headers);
  }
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

function sessionLossInHand(): boolean {
  return useAccessStore().loginExpired || isLogoutInProgress() || loginTimedOut.value;
}
