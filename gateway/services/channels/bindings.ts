/*
 * Registers the applications, called bindings, that connect channel accounts to their platforms,
 * and answers what the management pages ask about them. Registration validates everything first,
 * then creates the account if its id is new, and finally stores the binding with a first history
 * entry. Reads go through the channel book, which hides bindings the user may not view. The
 * receipt route tells a caller what became of an earlier command by taking apart the path it was
 * sent to.
 */
import {
  CHANNEL_BINDING_KIND_LABELS,
  CHANNEL_BINDING_PLATFORMS,
  isSameApplication,
  KNOWN_APPLICATION_TEXT,
} from '../../../src/api/channels/binding-rules';
import type {
  ChannelBinding,
  ChannelBindingAuditEntry,
  ChannelBindingRegistration,
  ChannelDirectoryEntry,
  ChannelOAuthConfiguration,
  ChannelOAuthLaunch,
  ChannelSecurityReceipt,
} from '../../../src/api/channels/channel-management';
import { checkedReason } from '../../core/checked-reason';
import { directory } from '../../core/directory';
import { conflict, invalid } from '../../core/error';
import { randomToken } from '../../core/random-token';
import type { Gateway, GatewayReceipt, GatewayUser } from '../../core/types';
import { checkedName } from './accounts';
import { channelBook } from './channel-book';
import { checkManages, checkSetUp } from './channel-rights';
import { newBinding } from './stored-channels';

export const security = '/crm-channel/v1/channel-security';
export const accountPages = { pages: ['/channels/accounts'] };
/**
 * Used for the lists of bindings and people, which the conversations page may read as well; the
 * other routes here accept the accounts page alone.
 */
const channelPages = { pages: ['/channels/accounts', '/channels/conversations'] };

/** Where platforms reach the service from outside. */
export const publicChannels = 'https://connect.corvane.example/crm-channel-public/v1';
const launchUrl = `${publicChannels}/channel-oauth/launch`;

export function registerChannelBindings(gateway: Gateway): void {
  const book = gateway.part(channelBook);
  const people = gateway.part(directory);

  // Answers the binding itself and leaves out what is stored around it, such as its history and
  // inbox.
  gateway.get<never, ChannelBinding[]>(
    `${security}/bindings`,
    ({ user }) => book.bindingsFor(user).map(({ binding }) => binding),
    channelPages,
  );

  gateway.post<ChannelBindingRegistration, ChannelBinding>(
    `${security}/bindings`,
    ({ body, user }) => {
      checkSetUp(user);
      // Checked before registered runs, because that may already add an account to the book.
      const reason = checkedReason(body.reason);
      const stored = registered(body, user);
      book.bindings.set(stored.binding.id, stored);
      book.note(stored, user.id, 'CREATE', reason);
      return stored.binding;
    },
    accountPages,
  );

  gateway.get<never, ChannelBindingAuditEntry[]>(
    `${security}/bindings/:id/audit`,
    ({ params, user }) => book.binding(params.id, user).audit,
    accountPages,
  );

  // Inactive people stay in the list and carry left: true; for active ones the key is absent.
  gateway.get<never, ChannelDirectoryEntry[]>(
    `${security}/directory`,
    ({ tenantId }) =>
      people.accountsOf(tenantId).map(({ active, displayName, userId }) => ({
        id: userId,
        name: displayName,
        ...(!active && { left: true }),
      })),
    channelPages,
  );

  // Looked up under the caller's own user id, so a request id of somebody else is answered as not
  // found.
  gateway.get<never, ChannelSecurityReceipt>(
    `${security}/receipts/:requestId`,
    ({ params, user }) => receiptAnswer(gateway.receipts.find(user.id, params.requestId ?? '')),
    accountPages,
  );

  gateway.get<never, ChannelOAuthConfiguration>(
    `${security}/oauth-configuration`,
    () => ({
      callbackUrl: `${publicChannels}/channel-oauth/callback`,
      configured: true,
      guide: '请先在抖音开放平台为网站应用登记下方回调地址，再由企业号管理员完成授权。',
    }),
    accountPages,
  );

  gateway.post<{ trialWhitelist: boolean }, ChannelOAuthLaunch>(
    `${security}/bindings/:id/authorize`,
    ({ params, user }) => {
      const stored = book.binding(params.id, user);
      checkManages(stored, user);
      if (stored.binding.kind !== 'DOUYIN_WEBSITE') throw conflict('该应用不使用网页授权。');
      return {
        authorizationUrl: launchUrl,
        launchProof: randomToken(),
        launchTicket: randomToken(),
      };
    },
    accountPages,
  );

  /** A new application, with the account that comes with it unless it joins one. */
  function registered(body: ChannelBindingRegistration, user: GatewayUser) {
    const { accountId, bindingId, kind } = body;
    // The kind is used below as a key to find the platform, so it must be one of the labelled
    // kinds. Object.hasOwn keeps inherited names such as toString from passing.
    if (!Object.hasOwn(CHANNEL_BINDING_KIND_LABELS, kind)) {
      throw invalid({ kind: '请选择应用类型。' });
    }
    const displayName = checkedName(body.displayName);
    // Blank and missing both become null. For WECOM_SELF_APP that then fails the digit test; other
    // kinds may go without an agent id.
    const agentId = body.agentId?.trim() || null;
    if (kind === 'WECOM_SELF_APP' && !/^\d{1,12}$/.test(agentId ?? '')) {
      throw invalid({ agentId: '应用编号须为 1 至 12 位数字。' });
    }
    // A missing text stays undefined and a blank one becomes empty, so the three checks below
    // refuse both alike.
    const [applicationKey, externalIdentity, secret] = [
      body.applicationKey,
      body.externalIdentity,
      body.secret,
    ].map((text) => text?.trim());
    if (!applicationKey) throw invalid({ applicationKey: '请填写应用标识。' });
    if (!externalIdentity) throw invalid({ externalIdentity: '请填写外部账号标识。' });
    if (!secret) throw invalid({ secret: '请填写应用密钥。' });
    // Ids are chosen by the caller and share one map across tenants, so an id taken in another
    // tenant is refused too.
    if (book.bindings.has(bindingId)) throw conflict('该应用编号已存在，请重新填写。');

    const platform = CHANNEL_BINDING_PLATFORMS[kind];
    const tenantId = user.tenantId ?? '';
    const application = { agentId, applicationKey, externalIdentity, kind };
    // The same application is looked for within the user's tenant alone.
    const isKnown = [...book.bindings.values()].some(
      ({ binding, tenantId: owner }) =>
        owner === tenantId && isSameApplication(binding, application),
    );
    if (isKnown) throw conflict(KNOWN_APPLICATION_TEXT);
    // Stands after the other checks so that a refused registration leaves no new account behind.
    // An existing account must be visible to the user, or the book answers not found, and must be
    // on the platform of the chosen kind.
    if (!book.accounts.has(accountId)) {
      const registeredBy = user.id;
      book.accounts.set(accountId, {
        displayName,
        id: accountId,
        platform,
        registeredBy,
        tenantId,
      });
    } else if (book.account(accountId, user).platform !== platform) {
      throw invalid({ kind: '应用类型与所选账号的平台不一致。' });
    }
    // Whoever registers the application becomes its first manager, which also lets them view it
    // without being an administrator.
    return newBinding(tenantId, {
      accountId,
      agentId,
      applicationKey,
      displayName,
      externalIdentity,
      id: bindingId,
      kind,
      managerIds: [user.id],
    });
  }
}

/** What became of a command; one that the platform did not answer has no sure result. */
function receiptAnswer(receipt: GatewayReceipt | undefined): ChannelSecurityReceipt {
  // A receipt for a command outside these paths is treated like a missing one.
  if (!receipt?.path.startsWith(security)) return { found: false };
  // The third segment is the command: bindings/b1/verify gives verify, while plain bindings has
  // none and counts as create. A fifth segment, as in bindings/b1/wecom-callbacks/x/y, fills
  // change and turns WECOM_CALLBACK_CONFIG into WECOM_RECEPTION.
  const [, , command = 'create', , change] = receipt.path.slice(security.length + 1).split('/');
  const { refreshState } = receipt.answer as Partial<ChannelBinding>;
  const receives: Record<string, string> = {
    'douyin-webhook': 'DOUYIN_WEBHOOK_CONFIG',
    'wecom-callbacks': change ? 'WECOM_RECEPTION' : 'WECOM_CALLBACK_CONFIG',
  };
  // Commands without an entry above are named by their capitals, so disable becomes DISABLE.
  // UNKNOWN is kept for a verify whose answer had that refresh state; the rest are DONE.
  return {
    action: receives[command] ?? command.toUpperCase(),
    found: true,
    state: command === 'verify' && refreshState === 'UNKNOWN' ? 'UNKNOWN' : 'DONE',
  };
}
