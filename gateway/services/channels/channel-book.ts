import { isBindingVerified } from '../../../src/api/channels/binding-rules';
import type {
  ChannelAccount,
  ChannelCapability,
} from '../../../src/api/channels/channel-management';
import { notFound } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { seedChannelAccounts, seedChannelBindings } from './channel-seed';
import { isReceiving, isStale } from './stored-channels';
import type { StoredAccount, StoredBinding } from './stored-channels';

/** Channel accounts of all tenants, and the applications that serve them. */
export function channelBook(gateway: Gateway) {
  const accounts = new Map(seedChannelAccounts().map((account) => [account.id, account]));
  const bindings = new Map(
    seedChannelBindings(gateway).map((stored) => [stored.binding.id, stored]),
  );

  return {
    account,
    accounts,
    accountsFor,
    answerOf,
    binding,
    bindings,
    bindingsFor,
    canRead,
    isEnabled,
    managersOf,
    note,
    servingOf,
  };

  /** The applications of an account. */
  function servingOf(accountId: string): StoredBinding[] {
    return [...bindings.values()].filter(({ binding }) => binding.accountId === accountId);
  }

  /** Desk and phone list the conversations of no other account. */
  function isEnabled(accountId: string): boolean {
    return servingOf(accountId).some(({ binding }) => binding.enabled);
  }

  /** User ids of those who look after an account: the managers of its applications. */
  function managersOf(accountId: string): string[] {
    return [...new Set(servingOf(accountId).flatMap(({ binding }) => binding.managerIds))];
  }

  /** Whether a user may see an account and what customers write to it. */
  function canRead({ id, registeredBy, tenantId }: StoredAccount, user: GatewayUser): boolean {
    if (tenantId !== user.tenantId) return false;
    const serving = servingOf(id);
    const own = serving.length === 0 && registeredBy === user.id;
    return own || isAdministrator(user) || serving.some((stored) => mayView(stored, user));
  }

  function accountsFor(user: GatewayUser): StoredAccount[] {
    return [...accounts.values()].filter((account) => canRead(account, user));
  }

  /** An account that the user may see; any other does not exist for the call. */
  function account(id: string | undefined, user: GatewayUser): StoredAccount {
    const found = accounts.get(id ?? '');
    if (!found || !canRead(found, user)) throw notFound();
    return found;
  }

  /** With what its applications make of it at this moment. */
  function answerOf({ displayName, id, platform }: StoredAccount): ChannelAccount {
    const serving = servingOf(id);
    const enabled = serving.filter(({ binding }) => binding.enabled);
    const ready = enabled.filter(({ binding }) => isBindingVerified(binding));
    const live = ready.some(({ binding, callbacks }) => isReceiving(callbacks.WECHAT_KF, binding));
    const can: [ChannelCapability, boolean][] = [
      ['CUSTOMER_EVENT_RECEIVE', ready.some(hearsEvents)],
      [
        'CUSTOMER_PROFILE_READ',
        live || ready.some(({ binding }) => binding.grantedScopes.includes('user_info')),
      ],
      ['MESSAGE_RECEIVE', live],
      ['MESSAGE_SEND', live],
      ['OFFICIAL_REDIRECT', true],
    ];
    const capabilities = can.filter(([, does]) => does).map(([capability]) => capability);
    const idle = enabled.length > 0 ? 'UNAVAILABLE' : 'PENDING_ACCOUNT';
    const working = live && serving.some(hasHeard) ? 'LIVE_VERIFIED' : 'INTEGRATION_READY';
    return { capabilities, displayName, id, platform, status: ready.length > 0 ? working : idle };
  }

  function bindingsFor(user: GatewayUser): StoredBinding[] {
    return [...bindings.values()].filter((stored) => mayView(stored, user));
  }

  function binding(id: string | undefined, user: GatewayUser): StoredBinding {
    const found = bindings.get(id ?? '');
    if (!found || !mayView(found, user)) throw notFound();
    return found;
  }

  /** An entry of the management history. */
  function note({ audit }: StoredBinding, actorId: string, action: string, reason: string): void {
    audit.unshift({ action, actorId, changedAt: gateway.clock.iso(), reason });
  }
}

const hearsEvents = ({ binding, webhook }: StoredBinding) =>
  webhook.verifiedAt !== null && !isStale(webhook, binding);

/** Whether a message of a customer ever arrived. */
const hasHeard = ({ inbox }: StoredBinding) =>
  inbox.some(({ processingState }) => processingState === 'PROCESSED');

function mayView({ binding, tenantId }: StoredBinding, user: GatewayUser): boolean {
  if (tenantId !== user.tenantId) return false;
  return isAdministrator(user) || [...binding.managerIds, ...binding.viewerIds].includes(user.id);
}
