/*
 * Plays a browser and the application against a gateway with all services, without a network. Each
 * test opens its own gateway, signs in through the form and reads code and cookie from the
 * redirect. From there the tests cover the exchange of the code, wrong passwords and return
 * addresses, and how long the browser stays remembered.
 */
import { createHash } from 'node:crypto';

import { expect, test } from 'vitest';

import { allServices } from '../all-services';
import { createGateway } from '../core/gateway';
import { samplePassword } from '../platform/accounts';

const origin = 'http://crm.test';
const redirectUri = `${origin}/oauth/callback`;
/**
 * The authorize address carries the SHA-256 of this text and the exchange sends the text itself,
 * so both must come from the same constant.
 */
const codeVerifier = 'v'.repeat(64);

function open() {
  const gateway = createGateway({ services: allServices });
  const send = (method: string, path: string, body?: BodyInit, headers: HeadersInit = {}) =>
    gateway.fetch(new Request(`${origin}${path}`, { body, headers, method }));
  const json = async <T = Record<string, string>>(method: string, path: string, body: unknown) => {
    const answer = await send(method, path, JSON.stringify(body));
    return { body: (await answer.json()) as T, status: answer.status };
  };
  return { gateway, json, send };
}

/**
 * Serves for reading the form and for posting it, since the parameters stay in the query.
 */
const authorize = (redirect = redirectUri) =>
  `/auth/oauth2/authorize?${new URLSearchParams({
    client_id: 'CORVANE_CRM',
    code_challenge: createHash('sha256').update(codeVerifier).digest('base64url'),
    code_challenge_method: 'S256',
    redirect_uri: redirect,
    response_type: 'code',
    state: 's',
  })}`;

const credentials = (password: string) =>
  new URLSearchParams({ account: '1001/linruoxi', password });

async function signIn(send: ReturnType<typeof open>['send']) {
  const entered = await send('POST', authorize(), credentials(samplePassword()));
  const target = new URL(entered.headers.get('Location') ?? '');
  expect(target.searchParams.get('state')).toBe('s');
  // Only the part before the first semicolon is the name and value that a browser sends back; the
  // rest are attributes.
  return {
    code: target.searchParams.get('code'),
    cookie: entered.headers.get('Set-Cookie')?.split(';')[0] ?? '',
  };
}

test('a code opens one session, for the page that asked', async () => {
  const { json, send } = open();
  const token = '/crm-session/oauth/token';
  const { code, cookie } = await signIn(send);
  const session = await json('POST', token, { code, codeVerifier, redirectUri });
  expect(session.status).toBe(200);
  // The same call a second time: a code is used up by its first exchange.
  expect((await json('POST', token, { code, codeVerifier, redirectUri })).status).toBe(400);

  // A new code is needed, so that the refusal comes from the wrong verifier and not from a used
  // code.
  const stolen = await signIn(send);
  const guess = { code: stolen.code, codeVerifier: 'x', redirectUri };
  expect(await json('POST', token, guess)).toMatchObject({
    body: { detail: '授权码无效或已过期，请重新登录' },
    status: 400,
  });

  const headers = { Authorization: `Bearer ${session.body.access_token}` };
  const user = await send('GET', '/admin/user/info', undefined, headers);
  expect(await user.json()).toMatchObject({ code: 0, data: { username: 'linruoxi' } });

  const revoke = await send('DELETE', '/palisk-auth/token/logout', undefined, headers);
  expect(await revoke.json()).toEqual({ code: 0 });
  const refreshToken = session.body.refresh_token;
  // Revoking with the access token must end the refresh token too.
  expect((await json('POST', '/crm-session/oauth/refresh', { refreshToken })).status).toBe(400);
  const next = await send('GET', authorize(), undefined, { Cookie: cookie });
  // No redirect means that the form was shown: the logout also made the platform forget the
  // browser, although its cookie is sent.
  expect(next.headers.get('Location')).toBeNull();
});

test('a wrong password or a foreign return address gives no code', async () => {
  const { send } = open();
  const refused = await send('POST', authorize(), credentials('guess'));
  expect([refused.status, refused.headers.get('Location')]).toEqual([401, null]);
  // The password is right here, so the 400 can only come from the return address.
  const foreign = authorize('https://elsewhere.test/oauth/callback');
  expect((await send('POST', foreign, credentials(samplePassword()))).status).toBe(400);
});

test('the platform remembers the browser until it signs out, and returns only to own pages', async () => {
  const { send } = open();
  const { cookie } = await signIn(send);
  const again = () => send('GET', authorize(), undefined, { Cookie: cookie });
  expect((await again()).headers.get('Location')).toContain('code=');

  const leave = (target: string) =>
    send('GET', `/auth/oauth2/logout?redirect_url=${target}`, undefined, { Cookie: cookie });
  // The sign-out itself works, but the foreign address is not followed.
  expect((await leave('https://elsewhere.test/auth/login')).headers.get('Location')).toBeNull();
  expect((await leave(`${origin}/auth/login`)).headers.get('Location')).toBe(
    `${origin}/auth/login`,
  );
  // The old cookie is sent once more and no longer brings a code.
  expect((await again()).headers.get('Location')).toBeNull();
});
