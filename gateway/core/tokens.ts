import { randomHex } from './hex';
import type { GatewayTokens } from './types';

interface Session {
  access: string;
  expiresAt: number;
  refresh: string;
  /** The refresh token that this one replaced, and until when it still counts */
  replaced?: { refresh: string; until: number };
  userId: string;
}

const lifetimeSeconds = 3600;
/** Whoever reloads the page while the new tokens are on their way asks with the old one again. */
const repeatSeconds = 30;
const newToken = () => randomHex(24);

/**
 * Sign-in sessions: a refresh replaces both tokens. A replaced access token is worth nothing, a replaced
 * refresh token gets the same answer again for a short while.
 */
export function createTokens(clock: { now(): number }): GatewayTokens {
  const sessions = new Set<Session>();
  const find = (key: 'access' | 'refresh', token: string) =>
    [...sessions].find((session) => session[key] === token);

  const answer = (session: Session) => ({
    access_token: session.access,
    expires_in: Math.round((session.expiresAt - clock.now()) / 1000),
    refresh_token: session.refresh,
    scope: 'server',
    token_type: 'Bearer',
  });

  const renewed = (userId: string) => ({
    access: newToken(),
    expiresAt: clock.now() + lifetimeSeconds * 1000,
    refresh: newToken(),
    userId,
  });

  return {
    expire(userId) {
      for (const session of sessions) if (session.userId === userId) session.expiresAt = 0;
    },
    issue(userId) {
      const session = renewed(userId);
      sessions.add(session);
      return answer(session);
    },
    refresh(refreshToken) {
      const repeated = [...sessions].find(
        ({ replaced }) => replaced?.refresh === refreshToken && replaced.until > clock.now(),
      );
      if (repeated) return answer(repeated);
      const session = find('refresh', refreshToken);
      if (!session) return undefined;
      const replaced = { refresh: refreshToken, until: clock.now() + repeatSeconds * 1000 };
      return answer(Object.assign(session, renewed(session.userId), { replaced }));
    },
    revoke(accessToken) {
      const session = find('access', accessToken);
      if (session) sessions.delete(session);
      return session?.userId;
    },
    userOf(accessToken) {
      const session = find('access', accessToken);
      return session && session.expiresAt > clock.now() ? session.userId : undefined;
    },
  };
}
