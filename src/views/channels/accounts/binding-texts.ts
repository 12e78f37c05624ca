/*
 * Puts the state of a channel binding into words: its place in the filtered list, its status, the
 * next step, and what a verification or other command has led to. The functions change nothing and
 * judge only the binding and, where message receiving matters, the accounts handed in. Working
 * credentials, an enabled account and received messages are kept apart throughout, as one does not
 * imply the next.
 */
import {
  BINDING_VERIFICATION_LABELS,
  CHANNEL_BINDING_KIND_LABELS,
  isBindingVerified,
  isVerifiedElsewhere,
} from '@/api/channels/binding-rules';
import type {
  ChannelAccount,
  ChannelBinding,
  ChannelBindingAction,
  ChannelBindingKind,
} from '@/api/channels/channel-management';
import { toneEntry } from '@/shared/crm-enum';
import type { CrmEnumEntry } from '@/shared/crm-enum';
import { matchesKeyword } from '@/shared/search-text';

export interface BindingFilters {
  /** The text of the switch, or none. */
  enabled: string;
  keyword: string;
  kind: '' | ChannelBindingKind;
}

export const emptyBindingFilters = (): BindingFilters => ({ enabled: '', keyword: '', kind: '' });

/**
 * An empty filter lets everything pass. The switch is compared as text, so 'false' finds disabled
 * bindings, whereas a boolean false would count as no filter.
 */
export function filterChannelBindings(binding: ChannelBinding, query: BindingFilters): boolean {
  const { applicationKey, displayName, externalIdentity } = binding;
  return (
    (!query.kind || query.kind === binding.kind) &&
    (!query.enabled || query.enabled === String(binding.enabled)) &&
    matchesKeyword([displayName, applicationKey, externalIdentity], query.keyword)
  );
}

/**
 * A kind without a label is shown by its own code.
 */
export const kindLabel = ({ kind }: Pick<ChannelBinding, 'kind'>): string =>
  CHANNEL_BINDING_KIND_LABELS[kind] ?? kind;

export const verificationLabel = ({ verificationState }: ChannelBinding): string =>
  BINDING_VERIFICATION_LABELS[verificationState] ?? verificationState;

const ENABLED = toneEntry('success', '已启用', '账号已为本企业启用。');
const VERIFIED = toneEntry('info', '已核验，待启用', '应用凭据可用，账号尚未启用。');
const STOPPED = toneEntry('neutral', '停用/待核验', '账号未启用，应用凭据尚待核验。');
const SILENT = toneEntry('warning', '已启用，未收发消息', '账号已启用，但消息接收没有启用。');

/** Enabled, and yet no customer can be heard or answered: `accounts` tell what works by now. */
const isSilent = (
  { accountId, enabled, kind }: ChannelBinding,
  accounts: readonly ChannelAccount[],
): boolean =>
  enabled &&
  kind === 'WECOM_SELF_APP' &&
  accounts.some(
    ({ capabilities, id }) => id === accountId && !capabilities.includes('MESSAGE_RECEIVE'),
  );

/** What the user does next with an application that does not work yet, or the empty text. */
export function nextStepText(binding: ChannelBinding, accounts: readonly ChannelAccount[]): string {
  // Comes first, so a binding still to be verified elsewhere is not told to verify here.
  if (isVerifiedElsewhere(binding) && !isBindingVerified(binding)) {
    return '由官方平台核验';
  }
  if (!isSilent(binding, accounts)) return '';
  // Verified credentials leave only receiving to be switched on; otherwise verification has to
  // come before it.
  return isBindingVerified(binding) ? '请到“查看”启用接收' : '请核验并重新启用接收';
}

export function bindingStatus(
  binding: ChannelBinding,
  accounts: readonly ChannelAccount[] = [],
): CrmEnumEntry {
  // Asked before `enabled`, because a silent binding is enabled too and would show as working.
  // With no accounts given, or its own not among them, a binding is never silent.
  if (isSilent(binding, accounts)) return SILENT;
  if (binding.enabled) return ENABLED;
  return isBindingVerified(binding) ? VERIFIED : STOPPED;
}

/** What a verification has found, and what is still to be done. */
export function verificationOutcomeText(binding: ChannelBinding): string {
  const { enabled, lastFailure, refreshState } = binding;
  // An unsettled refresh outranks the rest, since the verification state may still be that of an
  // earlier run.
  if (['REFRESHING', 'UNKNOWN'].includes(refreshState)) {
    return '核验结果尚未确认，请核对原请求及最新状态；不会自动启用账号。';
  }
  // A recorded failure counts even where the state still says verified.
  if (!isBindingVerified(binding) || lastFailure) {
    const why = lastFailure ? `（${lastFailure}）` : '';
    return `应用凭据核验未通过${why}，请核对凭据与平台配置；账号未自动启用。`;
  }
  return enabled
    ? '应用凭据核验成功，账号已启用；消息接收状态请在“查看”中的平台接收配置里核对。'
    : '应用凭据核验成功，账号尚未启用。请点击该行“启用账号”；企业微信还需在“查看”中的接收配置里启用接收。';
}

export function commandOutcomeText(
  action: 'create' | ChannelBindingAction,
  binding: ChannelBinding,
): string {
  // Verification has texts of its own; the other actions share one, with the last failure if there
  // is any.
  if (action === 'verify') return verificationOutcomeText(binding);
  return binding.lastFailure
    ? `操作已记录：${binding.lastFailure}。应用核验不等于消息权限。`
    : '操作已记录；应用核验不等于企业号授权或消息收发权限。';
}

/**
 * Shared by `disable` and `revoke`.
 */
const STOP_NOTE = '停止此账号接待并失效缓存，历史仍保留；官方平台授权需另在官方后台解除。';

/**
 * Partial, so an action without notes reads as undefined.
 */
export const COMMAND_NOTES: Readonly<Partial<Record<ChannelBindingAction, readonly string[]>>> = {
  access: ['账号管理员可接待并回复客户，另须有渠道沟通台的管理权限；可查看账号人员只能查看会话。'],
  disable: [STOP_NOTE],
  enable: [
    '启用账号后，企业微信仍需在“查看”中的接收配置里单独启用接收。本操作不自动开启消息接收或发送客户消息。',
  ],
  replace: [
    '启用新账号并停止原账号接待，原历史不迁移。应用凭据核验不代表私信权限已获批。',
    '企业微信请先启用新账号，并在“查看”中启用接收，再来切换；否则切换后收不到客户消息。',
  ],
  revoke: [STOP_NOTE],
  secret: [
    '更换后接收配置失效，此账号不再接收和发送消息。请随后重新核验，并在“查看”中重新保存接收配置；企业微信还需“启用接收”。',
  ],
  verify: [
    '核验只检查应用凭据，成功后不会自动启用账号或消息接收，也不发送客户消息。核验通过后请单独点击“启用账号”。',
    '若上次刷新结果未知，这次是明确的手动重新核验。',
  ],
};
