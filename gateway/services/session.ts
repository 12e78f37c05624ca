/*
 * Offers two anonymous routes that exchange a sign-in code or a refresh token for what the
 * gateway's token store issues, or answer 400 with a message.
 */
import type { Gateway } from '../core/types';
import { codeBook } from '../platform/codes';

const refused = (detail: string) => Response.json({ detail, title: '请求无效' }, { status: 400 });

/** The session back end: codes and refresh tokens against access tokens. */
export function registerSession(gateway: Gateway) {
  const codes = gateway.part(codeBook);

  gateway.post<{ code?: string; codeVerifier?: string; redirectUri?: string }, unknown>(
    '/crm-session/oauth/token',
    ({ body }) => {
      // The whole body goes to the code book, which needs verifier and return address beside the
      // code to name the user.
      const userId = codes.redeem(body);
      return userId ? gateway.tokens.issue(userId) : refused('授权码无效或已过期，请重新登录');
    },
    { anonymous: true },
  );

  gateway.post<{ refreshToken?: string }, unknown>(
    '/crm-session/oauth/refresh',
    ({ body }) =>
      gateway.tokens.refresh(String(body.refreshToken)) ?? refused('登录已失效，请重新登录'),
    { anonymous: true },
  );
}
