import {
  CHANNEL_BINDING_PLATFORMS,
  isSameApplication,
  KNOWN_APPLICATION_TEXT,
} from '@/api/channels/binding-rules';
import type {
  ChannelAccount,
  ChannelBinding,
  ChannelBindingKind,
  ChannelBindingRegistration,
  ChannelPlatform,
} from '@/api/channels/channel-management';

export const emptyRegistration = () => ({
  accountId: '',
  agentId: '',
  applicationKey: '',
  displayName: '',
  externalIdentity: '',
  kind: 'WECOM_SELF_APP' as ChannelBindingKind,
  reason: '',
  secret: '',
});

export type RegistrationForm = ReturnType<typeof emptyRegistration>;

type KnownAccount = Pick<ChannelAccount, 'displayName' | 'id' | 'platform'>;

/** Accounts that an application can join: those that have one, then those still without. */
export function accountsToJoin(
  bindings: readonly ChannelBinding[],
  accounts: readonly ChannelAccount[],
): KnownAccount[] {
  const known = new Map<string, KnownAccount>();
  for (const { accountId: id, displayName, kind } of bindings) {
    known.set(id, { displayName, id, platform: CHANNEL_BINDING_PLATFORMS[kind] });
  }
  return [...known.values(), ...accounts.filter(({ id }) => !known.has(id))];
}

/** The kind that was chosen, or else the first one that serves the platform */
export function kindFor(platform: ChannelPlatform, chosen: ChannelBindingKind): ChannelBindingKind {
  const kinds = Object.keys(CHANNEL_BINDING_PLATFORMS) as ChannelBindingKind[];
  const serves = (kind: ChannelBindingKind) => CHANNEL_BINDING_PLATFORMS[kind] === platform;
  return serves(chosen) ? chosen : (kinds.find(serves) ?? chosen);
}

/** What keeps the registration from being saved, or the empty text. */
export function registrationFault(
  form: RegistrationForm,
  accounts: readonly KnownAccount[],
): string {
  const isWecom = form.kind === 'WECOM_SELF_APP';
  const joined = accounts.find(({ id }) => id === form.accountId);
  if (joined && joined.platform !== CHANNEL_BINDING_PLATFORMS[form.kind]) {
    return '应用类型与所选账号的平台不一致。';
  }
  if (!form.displayName.trim()) return '请填写账号显示名称。';
  if (!form.applicationKey.trim()) return isWecom ? '请填写企业ID。' : '请填写应用标识。';
  if (!form.externalIdentity.trim()) return '请填写外部账号标识。';
  if (isWecom && !/^\d{1,12}$/.test(form.agentId.trim())) return 'AgentId须为1至12位数字。';
  if (!form.secret.trim()) return '请填写应用Secret。';
  return form.reason.trim() ? '' : '请填写操作理由。';
}

/** Said beforehand of an application that is listed already; the service decides. */
export function registeredNote(
  form: RegistrationForm,
  bindings: readonly ChannelBinding[],
): string {
  const application = applicationOf(form);
  const isKnown = bindings.some((known) => isSameApplication(known, application));
  return isKnown ? KNOWN_APPLICATION_TEXT : '';
}

function applicationOf({ agentId, applicationKey, externalIdentity, kind }: RegistrationForm) {
  return {
    agentId: (kind === 'WECOM_SELF_APP' && agentId.trim()) || null,
    applicationKey: applicationKey.trim(),
    externalIdentity: externalIdentity.trim(),
    kind,
  };
}

/** The ids are those of what is new: they stay the same for as long as the form is open. */
export function toRegistration(
  form: RegistrationForm,
  ids: { accountId: string; bindingId: string },
): Omit<ChannelBindingRegistration, 'requestId'> {
  return {
    ...applicationOf(form),
    accountId: form.accountId || ids.accountId,
    bindingId: ids.bindingId,
    displayName: form.displayName.trim(),
    reason: form.reason.trim(),
    secret: form.secret,
  };
}
