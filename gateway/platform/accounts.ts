import { randomBytes } from 'node:crypto';

import type { Gateway, GatewayUser } from '../core/types';

const cookieName = 'platform_session';

export const samplePassword = () => process.env.CRM_SAMPLE_PASSWORD || 'corvane-demo';

/** Passwords and browser sessions of the sign-in platform. */
export function platformAccounts({ users }: Gateway) {
  const passwords = new Map<string, string>();
  const sessions = new Map<string, GatewayUser>();
  const keyOf = (request: Request) =>
    new RegExp(`(?:^|; )${cookieName}=([\\w-]+)`).exec(request.headers.get('Cookie') ?? '')?.[1] ??
    '';
  const cookie = (value: string, rest = '') =>
    `${cookieName}=${value}; Path=/auth; HttpOnly; SameSite=Lax${rest}`;

  return {
    changePassword: (user: GatewayUser, password: string) => passwords.set(user.id, password),
    /** The account name alone, or after its tenant: `1001/linruoxi`. */
    check(account: string, password: string) {
      const [name = '', tenant] = account.trim().split('/').reverse();
      const user = users.find(
        ({ tenantId, username }) => username === name && (!tenant || tenant === tenantId),
      );
      return user && password === (passwords.get(user.id) ?? samplePassword()) ? user : undefined;
    },
    /** Ends the browser sessions of a user who signed out without visiting the platform. */
    forget(userId: string) {
      for (const [key, { id }] of sessions) if (id === userId) sessions.delete(key);
    },
    /** Ends the browser session; answers the cookie that forgets it. */
    leave(request: Request) {
      sessions.delete(keyOf(request));
      return cookie('', '; Max-Age=0');
    },
    /** Starts a browser session; answers its cookie. */
    remember(user: GatewayUser) {
      const key = randomBytes(18).toString('base64url');
      sessions.set(key, user);
      return cookie(key);
    },
    signedIn: (request: Request) => sessions.get(keyOf(request)),
  };
}
