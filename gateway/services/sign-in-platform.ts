/*
 * Serves the pages where a browser signs in, signs out and changes a password, and the calls that
 * revoke a token. An authorize request is checked first; a remembered browser or a correct
 * password then yields a code, sent to the application's callback. The code book keeps the code
 * for the later token exchange, and the platform accounts hold passwords and remembered browsers.
 * Return addresses taken from a query pass through allowedReturn before they are used.
 */
import { html } from 'hono/html';

import type { Gateway, GatewayCall, GatewayUser } from '../core/types';
import { platformAccounts } from '../platform/accounts';
import { codeBook } from '../platform/codes';
import { platformPage, redirectTo } from '../platform/layout';
import { allowedReturn } from '../platform/return-address';

const open = { anonymous: true };

/** The maker's sign-in platform: authorize and logout pages, account pages, revocation. */
export function registerSignInPlatform(gateway: Gateway) {
  registerAuthorize(gateway);
  registerLogout(gateway);
  registerAccountPages(gateway);
  registerManagementSite(gateway);
}

function registerAuthorize(gateway: Gateway) {
  const accounts = gateway.part(platformAccounts);
  const codes = gateway.part(codeBook);

  // Gives nothing unless each parameter fits and a challenge is present, so callers need a single
  // test. A missing state becomes an empty text.
  function requestOf({ query, request }: GatewayCall) {
    const redirectUri = allowedReturn(query.get('redirect_uri'), request, ['/oauth/callback']);
    const valid =
      redirectUri &&
      query.get('client_id') === 'CORVANE_CRM' &&
      query.get('response_type') === 'code' &&
      query.get('code_challenge_method') === 'S256';
    const challenge = query.get('code_challenge');
    return valid && challenge
      ? { challenge, redirectUri, state: query.get('state') ?? '' }
      : undefined;
  }

  type Asked = NonNullable<ReturnType<typeof requestOf>>;

  function callback({ redirectUri, state }: Asked, answer: Record<string, string>) {
    const address = new URL(redirectUri);
    // Replaces the whole query of the return address. The state is spread last, so no answer can
    // override it.
    address.search = new URLSearchParams({ ...answer, state }).toString();
    return address.href;
  }

  const enter = (asked: Asked, user: GatewayUser, cookie?: string) => {
    // The code is tied to the challenge and return address of this request as well as to the user,
    // so the exchange can compare them.
    const code = codes.issue({ ...asked, userId: user.id });
    return redirectTo(callback(asked, { code }), cookie);
  };

  // The form has no action and so posts to the address it was shown under, which keeps the
  // authorize parameters in the query. A failure text also turns the status into 401 and keeps the
  // typed account.
  const form = (asked: Asked, account: string, failure = '') =>
    platformPage(
      '登录',
      html`<p>使用企业账号登录 Corvane CRM</p>
        <form method="post">
          ${failure && html`<div role="alert">${failure}</div>`}
          <label for="account">账号</label>
          <input id="account" name="account" value="${account}" autocomplete="username" required />
          <label for="password">密码</label>
          <input
            id="password"
            name="password"
            type="password"
            autocomplete="current-password"
            required
          />
          <button>登录</button>
        </form>
        <a href="${callback(asked, { error: 'access_denied' })}">取消登录</a>`,
      { status: failure ? 401 : 200 },
    );

  const invalid = () =>
    platformPage('无法登录', html`<p>登录请求不完整，请从应用重新发起登录。</p>`, { status: 400 });

  gateway.get(
    '/auth/oauth2/authorize',
    (call) => {
      const asked = requestOf(call);
      // An incomplete request gets a page of its own and no redirect, since its return address may
      // be the very part that was refused.
      if (!asked) return invalid();
      // A browser that is still remembered gets its code at once, without seeing the form.
      const user = accounts.signedIn(call.request);
      return user ? enter(asked, user) : form(asked, call.query.get('login_hint') ?? '');
    },
    open,
  );

  gateway.post(
    '/auth/oauth2/authorize',
    (call) => {
      // The parameters are checked again, because the post is a request of its own and nothing was
      // stored when the form was shown.
      const asked = requestOf(call);
      if (!asked) return invalid();
      const account = String(call.body.account ?? '');
      const user = accounts.check(account, String(call.body.password ?? ''));
      // Only this way in sets the cookie; a remembered browser passes through enter without a new
      // one.
      return user
        ? enter(asked, user, accounts.remember(user))
        : form(asked, account, '账号或密码不正确，请重新输入。');
    },
    open,
  );
}

function registerLogout(gateway: Gateway) {
  const accounts = gateway.part(platformAccounts);

  gateway.get(
    '/auth/oauth2/logout',
    ({ query, request }) => {
      const target = allowedReturn(query.get('redirect_url'), request, ['/', '/auth/login']);
      // Signing out happens before the target is looked at, so a refused return address still ends
      // the sign-in and shows the closing page.
      const cookie = accounts.leave(request);
      return target
        ? redirectTo(target, cookie)
        : platformPage('已退出登录', html`<p>可以关闭此页面。</p>`, { cookie });
    },
    open,
  );

  for (const path of ['/palisk-auth/token/logout', '/auth/token/logout']) {
    gateway.delete(
      path,
      ({ request }) => {
        // Without the header the token is an empty text, and an unknown token is answered with
        // code 1 in the body.
        const token = request.headers.get('Authorization')?.replace('Bearer ', '') ?? '';
        const userId = gateway.tokens.revoke(token);
        if (!userId) return { code: 1, msg: '令牌无效' };
        // Revoking tokens alone would leave the browser remembered, and the next authorize request
        // would sign the user in again without a password.
        accounts.forget(userId);
        return { code: 0 };
      },
      open,
    );
  }
}

function registerAccountPages(gateway: Gateway) {
  const accounts = gateway.part(platformAccounts);

  // The link back appears only for an allowed page; otherwise the empty text leaves no trace in
  // the page.
  const back = ({ query, request }: GatewayCall) => {
    const target = query.get('redirect');
    const known = target && allowedReturn(target, request, ['/', '/profile', '/mobile/mine']);
    return known ? html`<a href="${known}">返回CorvaneCRM</a>` : '';
  };

  // One page serves the first view, failures and success. Only status 200 marks the message as a
  // plain status; others are shown as an alert.
  const passwordPage = (call: GatewayCall, message = '', status = 200) =>
    platformPage(
      '修改密码',
      html`${message && html`<div role="${status === 200 ? 'status' : 'alert'}">${message}</div>`}
        <form method="post">
          <label for="account">账号</label>
          <input id="account" name="account" autocomplete="username" required />
          <label for="old">当前密码</label>
          <input id="old" name="old" type="password" autocomplete="current-password" required />
          <label for="new">新密码</label>
          <input
            id="new"
            name="new"
            type="password"
            autocomplete="new-password"
            minlength="8"
            required
          />
          <button>修改密码</button>
        </form>
        ${back(call)}`,
      { status },
    );

  gateway.get('/auth/token/account/password', (call) => passwordPage(call), open);

  gateway.post(
    '/auth/token/account/password',
    (call) => {
      const { account, old, new: next } = call.body;
      const user = accounts.check(String(account), String(old));
      // The current password is checked first, so the length of the new one is discussed only with
      // somebody who knows the old one.
      if (!user) return passwordPage(call, '账号或当前密码不正确。', 401);
      // Repeats the form's minlength, which a request sent without the form would not meet.
      if (String(next).length < 8) return passwordPage(call, '新密码至少 8 位。', 400);
      accounts.changePassword(user, String(next));
      return passwordPage(call, '密码已修改，下次登录使用新密码。');
    },
    open,
  );

  gateway.get(
    '/auth/token/account/deletion',
    (call) =>
      platformPage(
        '注销账号',
        html`<p>企业账号由企业管理员注销，请联系管理员。</p>
          ${back(call)}`,
      ),
    open,
  );
}

/** Platform administrators are sent there; it has no stand-in. */
function registerManagementSite(gateway: Gateway) {
  gateway.get(
    '/foundation/*',
    () =>
      platformPage(
        '基础管理',
        html`<p>本地网关不包含基础管理站点。</p>
          <a href="/">返回CorvaneCRM</a>`,
      ),
    open,
  );
}
