import { randomHex } from './hex';
import type { GatewayTokens } from './types';

interface Session {
  access: string;
  expiresAt: number;
  refresh: string;
  userId: string;
}

const lifetimeSeconds = 3600;
const newToken = () => randomHex(24);

/** Sign-in sessions: a refresh replaces both tokens, and a replaced token is worth nothing. */
export function createTokens(clock: { now(): number }): GatewayTokens {
  const sessions = new Set<Session>();
  const find = (key: 'access' | 'refresh', token: string) =>
    [...sessions].find((session) => session[key] === token);

  const answer = (session: Session) => ({
    access_token: session.access,
    expires_in: lifetimeSeconds,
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
      const session = find('refresh', refreshToken);
      return session && answer(Object.assign(session, renewed(session.userId)));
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
