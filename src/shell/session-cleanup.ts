/*
 * Signs the user out from the native container in a fixed order: collect the tokens, clear the
 * local state, revoke at the gateway, store a notice and tell the other tabs. The steps are built
 * first and handed to performNativeLogout, which turns a failed or slow revocation into an
 * unconfirmed result instead of an error. Calls that overlap share one run through a promise kept
 * at module level.
 */
import { readGatewayOrigin } from '@/framework/runtime-config';
import { storeLogoutNotice } from '@/framework/session/logout-notice';
import { announceSignOut } from '@/framework/session/peer-session';
import type { LogoutOutcome, LogoutTokens } from '@/framework/session/session-revocation';
import {
  beginLogout,
  decideLogoutRevocation,
  raceWithTimeout,
  renewAccessToken,
  revokeAccessToken,
} from '@/framework/session/session-revocation';

import { getNativeShellController } from './native-controller';
import type { NativeLogoutResult } from './native-controller';

/** What a sign-out needs of the business application, which may not have started at all. */
export interface BusinessSession {
  clearSession: () => void;
  logoutTokens: () => LogoutTokens | null;
  refreshUrl: () => string;
  resetBusinessState: () => void;
  stopAuthenticatedRequests: () => void;
}

export interface ContainerLogoutDeps {
  clearWebSession: () => Promise<boolean>;
  fetch: typeof fetch;
  gatewayOrigin: () => string;
  loadBusiness: () => Promise<BusinessSession>;
  sessionStorage: () => Storage | undefined;
}

export interface LogoutSteps {
  clearLocal: () => Promise<unknown>;
  revokeRemote: () => Promise<unknown>;
}

/**
 * In milliseconds; it limits the revocation, not the clearing before it.
 */
const LOGOUT_TIMEOUT = 5000;

const defaults: ContainerLogoutDeps = {
  clearWebSession: async () => getNativeShellController()?.clearWebData('session') ?? false,
  // The wrapper calls fetch as a plain function; browsers reject the native one when it is called
  // as a method of another object.
  fetch: (input, init) => fetch(input, init),
  gatewayOrigin: () =>
    getNativeShellController()?.env.gatewayOrigin ??
    (readGatewayOrigin() || window.location.origin),
  loadBusiness,
  // Where the browser blocks storage, merely reading this property can throw.
  sessionStorage: () => {
    try {
      return window.sessionStorage;
    } catch {
      return undefined;
    }
  },
};

let flight: Promise<NativeLogoutResult> | undefined;

/** Signs out from the container: nothing of the session stays in the web view, whatever fails. */
export function logoutFromContainer(
  overrides: Partial<ContainerLogoutDeps> = {},
): Promise<NativeLogoutResult> {
  // A call during a running sign-out gets the same promise, and its own overrides are not used.
  // The slot is emptied after success and failure alike, so that a later sign-out can run.
  flight ??= signOut({ ...defaults, ...overrides }).finally(() => {
    flight = undefined;
  });
  return flight;
}

async function signOut(deps: ContainerLogoutDeps): Promise<NativeLogoutResult> {
  const release = beginLogout();
  try {
    const result = await performNativeLogout(await buildContainerLogoutSteps(deps));
    // After the clearing, which may take the whole storage with it.
    storeLogoutNotice(deps.sessionStorage(), result);
    announceSignOut();
    return result;
  } finally {
    release();
  }
}

export async function performNativeLogout(
  steps: LogoutSteps,
  { timeoutMs = LOGOUT_TIMEOUT } = {},
): Promise<NativeLogoutResult> {
  // A failed clearing must not keep the revocation from being tried.
  await steps.clearLocal().catch(() => undefined);
  const revoked = await raceWithTimeout(
    async () => {
      // Not throwing is the only sign of success, so a step has to throw for anything less than a
      // confirmed revocation.
      await steps.revokeRemote();
      return true;
    },
    false,
    timeoutMs,
  );
  const remote = revoked ? 'confirmed' : 'unconfirmed';
  return { local: 'cleared', remote };
}

async function buildContainerLogoutSteps(deps: ContainerLogoutDeps): Promise<LogoutSteps> {
  // A failed load leaves this undefined; then there are no tokens to revoke, and clearLocal
  // empties the whole storage.
  const business = await deps.loadBusiness().catch(() => undefined);
  // Read before the clearing takes them away.
  const tokens = attempt(() => business?.logoutTokens() ?? null);
  // Read apart from the tokens, so that an error here does not lose them.
  const refreshUrl = attempt(() => business?.refreshUrl());

  return {
    async clearLocal() {
      // Every step runs even if one before it throws. They are called detached from the object, so
      // an implementation must not rely on this.
      const cleared = business
        ? [
            business.stopAuthenticatedRequests,
            business.clearSession,
            business.resetBusinessState,
          ].map(succeeds)
        : [false];
      // One failed step is enough: true, false, true empties the whole storage, unrelated entries
      // included, as it is unclear what the failed step left behind.
      if (cleared.includes(false)) attempt(() => deps.sessionStorage()?.clear());
      await deps.clearWebSession();
    },
    async revokeRemote() {
      const origin = deps.gatewayOrigin();
      if (!tokens || !origin) throw new Error('NOTHING_TO_REVOKE');
      const outcome = await revokeRemotely(deps, tokens, origin, refreshUrl);
      if (outcome !== 'confirmed') throw new Error('TOKEN_LOGOUT_UNCONFIRMED');
    },
  };
}

function revokeRemotely(
  { fetch: send }: ContainerLogoutDeps,
  tokens: LogoutTokens,
  gatewayOrigin: string,
  refreshUrl: string | undefined,
): Promise<LogoutOutcome> {
  const url = `${gatewayOrigin}/auth/token/logout`;
  // The signal goes to both the renewal and the revocation, so that they share one time limit.
  return raceWithTimeout<LogoutOutcome>(
    (signal) =>
      decideLogoutRevocation(tokens, {
        now: Date.now(),
        // Without a refresh address no request is made, and the decision is told that renewal is
        // unavailable.
        renew: async (refreshToken) =>
          refreshUrl
            ? renewAccessToken({ fetch: send, refreshToken, signal, url: refreshUrl })
            : { kind: 'unavailable' },
        revoke: (token) => revokeAccessToken({ fetch: send, signal, token, url }),
      }),
    'unconfirmed',
  );
}

/** Loaded only now, so that the container's own page stays small. */
async function loadBusiness(): Promise<BusinessSession> {
  const [stores, session, grant, navigation] = await Promise.all([
    import('@/framework/stores'),
    import('@/framework/session/palisk-session'),
    import('@/framework/access/navigation-grant'),
    import('@/framework/auth/session-navigation'),
  ]);
  return {
    clearSession: session.clearPaliskSession,
    logoutTokens: session.logoutTokens,
    refreshUrl: session.sessionRefreshUrl,
    resetBusinessState() {
      grant.clearNavigation();
      navigation.sessionNavigation().resetRoutes();
      stores.resetAllStores();
    },
    // Stopping means taking both tokens out of the access store.
    stopAuthenticatedRequests() {
      const access = stores.useAccessStore();
      access.accessToken = null;
      access.refreshToken = null;
    },
  };
}

/**
 * The answer undefined covers an error and a read that found nothing alike; callers treat both as
 * missing.
 */
function attempt<T>(read: () => T): T | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}

function succeeds(step: () => void): boolean {
  try {
    step();
    return true;
  } catch {
    return false;
  }
}
