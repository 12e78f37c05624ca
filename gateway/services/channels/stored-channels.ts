import type {
  ChannelAccount,
  ChannelBinding,
  ChannelBindingAuditEntry,
} from '../../../src/api/channels/channel-management';
import type {
  WecomCallbackPurpose,
  WecomControlEvent,
  WecomInboxRecord,
} from '../../../src/api/channels/channel-reception';

/** What can be done with an account follows from the applications that serve it. */
export interface StoredAccount extends Pick<ChannelAccount, 'displayName' | 'id' | 'platform'> {
  registeredBy: string;
  tenantId: string;
}

/** How an application hears from its platform. */
export interface Reception {
  /** Of the binding, when this was configured: an authorisation since then makes it stale. */
  generation: number;
  receiving: boolean;
  /** 0 until it is configured. */
  revision: number;
  savedAt: number;
  /** When the platform checked the address. */
  verifiedAt: null | string;
}

export interface StoredBinding {
  /** Newest first, as the next lists. */
  audit: ChannelBindingAuditEntry[];
  binding: ChannelBinding;
  callbacks: Record<WecomCallbackPurpose, Reception>;
  controls: WecomControlEvent[];
  inbox: WecomInboxRecord[];
  tenantId: string;
  webhook: Reception;
}

export const isStale = (reception: Reception, { generation }: ChannelBinding): boolean =>
  reception.revision > 0 && reception.generation !== generation;

export const isReceiving = (reception: Reception, binding: ChannelBinding): boolean =>
  reception.receiving && binding.enabled && !isStale(reception, binding);

const unconfigured = (): Reception => ({
  generation: 0,
  receiving: false,
  revision: 0,
  savedAt: 0,
  verifiedAt: null,
});

/** An application as it is once registered: nothing of it was tried yet. */
export function newBinding(
  tenantId: string,
  binding: Pick<
    ChannelBinding,
    | 'accountId'
    | 'agentId'
    | 'applicationKey'
    | 'displayName'
    | 'externalIdentity'
    | 'id'
    | 'kind'
    | 'managerIds'
  >,
): StoredBinding {
  return {
    audit: [],
    binding: {
      ...binding,
      credentialConfigured: true,
      enabled: false,
      expiresAt: null,
      generation: 1,
      grantedScopes: [],
      lastFailure: null,
      refreshState: 'IDLE',
      revision: 1,
      verificationState: 'UNVERIFIED',
      viewerIds: [],
    },
    callbacks: { SELF_APP: unconfigured(), WECHAT_KF: unconfigured() },
    controls: [],
    inbox: [],
    tenantId,
    webhook: unconfigured(),
  };
}
