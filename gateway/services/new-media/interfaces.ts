/*
 * Lets writers connect an account to its platform and store the credentials and advertising
 * settings that go with it. One way in has two steps: a URL is issued with a fresh `state`, and
 * the exchange later compares code and redirect address with what was kept under that state. The
 * other way enters a grant directly; both end in `grant`, which writes to the account. The
 * handlers find the account on the desk of the caller's tenant and change the stored object in
 * place, so later reads see the result without a separate save.
 */
import type {
  AccountAdConfig,
  OauthAuthorization,
  OauthCodeExchange,
  OauthGrantWrite,
} from '../../../src/api/agent/new-media/accounts';
import { conflict, invalid } from '../../core/error';
import { randomToken } from '../../core/random-token';
import type { Gateway } from '../../core/types';
import { mediaRoot, mediaWriters } from './media-access';
import { entryOf, mediaBook } from './media-book';
import type { StoredAccount } from './media-book';

const account = `${mediaRoot}/accounts/:id`;

/** The stand-in for the platforms' own page, on which people let the service act for an account */
export const authorizePath = '/crm-agent/open-platform/authorize';

/** What the service needs to act on the platforms; none of it is ever answered. */
export function registerMediaInterfaces(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<{ openAppKey: string; redirectUri: string }, OauthAuthorization>(
    `${account}/oauth-authorize-url`,
    ({ body, params, request, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const { id: accountId, platformCode } = entryOf(desk.accounts, params.id);
      // An unknown platform code ends here too: no entry is found, the optional chain gives
      // undefined, and the request is refused like one for a platform without authorisation.
      if (!desk.platforms.find(({ code }) => code === platformCode)?.authorises) {
        throw conflict('该平台没有官方开放授权，请由人工发表。');
      }
      if (!/^https?:\/\//.test(body.redirectUri)) {
        throw invalid({ redirectUri: '请填写回调地址。' }, '回调地址应为 http 或 https 地址。');
      }
      const state = randomToken();
      const { redirectUri } = body;
      // Account, code and redirect address are kept together under the state, because the exchange
      // must match all three. Asking again adds another entry and leaves earlier ones usable.
      desk.authorisations.set(state, { accountId, code: randomToken(), redirectUri });
      // `authorizePath` starts with a slash, so resolving it against the request URL keeps just
      // the scheme and host of the request and replaces its path and query.
      return { authorizeUrl: new URL(`${authorizePath}?state=${state}`, request.url).href, state };
    },
    mediaWriters,
  );

  gateway.post<OauthCodeExchange, { granted: boolean }>(
    `${account}/oauth-exchange-code`,
    ({ body, params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const stored = entryOf(desk.accounts, params.id);
      const given = desk.authorisations.get(body.state);
      // An unknown state is covered by the first comparison: `given` is undefined, its account id
      // differs from any stored id, and the later operands are not reached.
      if (
        given?.accountId !== stored.id ||
        given.code !== body.authorizationCode ||
        given.redirectUri !== body.redirectUri
      ) {
        throw conflict('授权码已失效，或与防伪 state 不符，请重新打开授权页。');
      }
      // Deleted after the checks, so a state works once, while a mismatched attempt throws earlier
      // and leaves the entry for a correct one.
      desk.authorisations.delete(body.state);
      grant(stored, { ...body, autoRefreshEnabled: true });
      return { granted: true };
    },
    mediaWriters,
  );

  gateway.post<OauthGrantWrite, { granted: boolean }>(
    `${account}/oauth-grant`,
    ({ body, params, tenantId }) => {
      // Left out, it was taken away.
      grant(entryOf(book.deskOf(tenantId).accounts, params.id), { openUserId: '', ...body });
      return { granted: true };
    },
    mediaWriters,
  );

  gateway.post<{ reason: string }, { refreshedAt: string }>(
    `${account}/oauth-refresh`,
    ({ params, tenantId }) => {
      const stored = entryOf(book.deskOf(tenantId).accounts, params.id);
      if (!stored.oauthGrant) throw conflict('该账号还没有开放平台授权，无法续期。');
      // With the notices gone, `accountAnswer` shows an ACTIVE account as ACTIVE again, unless a
      // shared registration still gives it a warning.
      stored.notices = [];
      return { refreshedAt: gateway.clock.iso() };
    },
    mediaWriters,
  );

  gateway.post<{ plainSecret: string; secretPurpose: string }, { saved: boolean }>(
    `${account}/secrets`,
    ({ body, params, tenantId }) => {
      const { secrets } = entryOf(book.deskOf(tenantId).accounts, params.id);
      // A second write for the same purpose replaces the first. `accountAnswer` lists the purposes
      // by these keys and leaves out the values.
      secrets.interfaces[body.secretPurpose] = body.plainSecret;
      return { saved: true };
    },
    mediaWriters,
  );

  gateway.post<AccountAdConfig, { saved: boolean }>(
    `${account}/ad-config`,
    ({ body, params, tenantId }) => {
      const stored = entryOf(book.deskOf(tenantId).accounts, params.id);
      stored.advertiserAccountId = body.advertiserAccountId;
      // The two optional fields differ: a tracker left out is cleared to null, whereas a missing
      // or empty token keeps the one already stored.
      stored.conversionTrackerId = body.conversionTrackerId ?? null;
      if (body.accessToken) stored.secrets.interfaces.AD_ACCESS_TOKEN = body.accessToken;
      return { saved: true };
    },
    mediaWriters,
  );
}

/**
 * Both callers must decide on refreshing and direct publishing; the other fields may be missing
 * and then fall back to what the account has.
 */
type Granted = Partial<OauthGrantWrite> &
  Pick<OauthGrantWrite, 'autoRefreshEnabled' | 'enableDirectApiPublish'>;

function grant(stored: StoredAccount, given: Granted): void {
  // `||` lets an empty key fall back to the stored one, but `??` below accepts an empty user id.
  // That is how the direct grant clears it: its default of '' survives, while an exchange without
  // the field keeps the old id.
  const openAppKey = given.openAppKey || stored.openAppClientKey;
  const openUserId = given.openUserId ?? stored.openUserId;
  stored.openAppClientKey = openAppKey;
  stored.openUserId = openUserId;
  stored.oauthGrant = { autoRefreshEnabled: given.autoRefreshEnabled, openAppKey, openUserId };
  stored.notices = [];
  // Without the flag the publish mode stays as it was; a grant never switches it back. Plans still
  // in PENDING_PUBLISH show the new mode at their next read, since `planAnswer` takes it from the
  // account.
  if (given.enableDirectApiPublish) {
    stored.apiPublishMode = stored.platformCode === 'WECHAT_MP' ? 'WECHAT_DRAFT_API' : 'OAUTH_API';
  }
}
