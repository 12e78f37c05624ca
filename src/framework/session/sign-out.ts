/*
 * Signs this page out locally first and only then talks to the platform, so a slow or failed
 * request can't keep the tokens in the page's store. The tokens are copied before the clearing and
 * handed to the revocation.
 */
import { useAccessStore } from '@/framework/stores';

import { withBasePath } from './oauth-navigation';
import {
  clearPaliskSession,
  consumePeerSignedOut,
  logoutTokens,
  REVOKE_PATH,
  sessionRefreshUrl,
} from './palisk-session';
import type { LogoutOutcome, LogoutTokens } from './session-revocation';
import {
  decideLogoutRevocation,
  raceWithTimeout,
  renewAccessToken,
  revokeAccessToken,
} from './session-revocation';

export {
  LOGOUT_DONE_TEXT,
  logoutConfirmContent,
  logoutResultNotice,
  saveLogoutResult,
  takeLogoutResult,
} from './logout-notice';

/** Clears the tokens of this page at once, then tries for 5 s to end the session at the platform. */
export async function revokeSessionTokens(): Promise<LogoutOutcome> {
  let tokens: LogoutTokens | null = null;
  const steps = [
    () => {
      // Must stay the first step, as the following ones wipe what it reads.
      tokens = logoutTokens();
    },
    () => {
      const access = useAccessStore();
      access.accessToken = null;
      access.refreshToken = null;
    },
    clearPaliskSession,
  ];
  for (const step of steps) {
    try {
      step();
    } catch {
      // The others must run all the same.
    }
  }
  // With no tokens left to revoke, a sign-out heard from another tab counts as confirmed.
  return tokens ? revoke(tokens) : consumePeerSignedOut() ? 'confirmed' : 'unconfirmed';
}

function revoke(tokens: LogoutTokens): Promise<LogoutOutcome> {
  const url = withBasePath(REVOKE_PATH);
  // One limit spans renewal and revocation together, and both share the signal that it aborts.
  return raceWithTimeout<LogoutOutcome>(
    (signal) =>
      decideLogoutRevocation(tokens, {
        now: Date.now(),
        renew: (refreshToken) =>
          renewAccessToken({ fetch, refreshToken, signal, url: sessionRefreshUrl() }),
        revoke: (token) => revokeAccessToken({ fetch, signal, token, url }),
      }),
    'unconfirmed',
  );
}
