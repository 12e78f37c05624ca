/*
 * Holds what the dialog for a command on a channel binding works with: an empty form, the check
 * before sending, the request body, and the merge after a change by somebody else. One form serves
 * all actions, so the action decides which fields are checked and sent, while a reason is required
 * for each of them. The merge writes into the form it is given.
 */
import type {
  ChannelBinding,
  ChannelBindingAction,
  ChannelBindingCommand,
} from '@/api/channels/channel-management';
import { sameContent } from '@/shared/same-content';

export const emptyCommand = () => ({
  managerIds: [] as readonly string[],
  reason: '',
  replacementBindingId: '',
  secret: '',
  viewerIds: [] as readonly string[],
});

export type CommandForm = ReturnType<typeof emptyCommand>;

/** What keeps a command from being sent, or the empty text. */
export function commandFault(action: ChannelBindingAction, form: CommandForm): string {
  if (action === 'secret' && !form.secret.trim()) return '请填写完整新Secret。';
  if (action === 'access' && form.managerIds.length === 0) return '请至少选择一位账号管理员。';
  if (action === 'replace' && !form.replacementBindingId) return '请选择新接待账号。';
  return form.reason.trim() ? '' : '请填写操作理由。';
}

export function commandBody(
  action: ChannelBindingAction,
  { managerIds, reason, replacementBindingId, secret, viewerIds }: CommandForm,
  expectedRevision: number,
): Omit<ChannelBindingCommand, 'requestId'> {
  // Spreading false adds nothing, so the body carries just the fields of its own action. The
  // reason is trimmed, the secret goes as typed.
  return {
    expectedRevision,
    reason: reason.trim(),
    ...(action === 'access' && { managerIds: [...managerIds], viewerIds: [...viewerIds] }),
    ...(action === 'replace' && { replacementBindingId }),
    ...(action === 'secret' && { secret }),
  };
}

const LISTS = [
  ['managerIds', '账号管理员'],
  ['viewerIds', '可查看账号人员'],
] as const;

/**
 * Puts the people listed by now into the open form, except where the user chose others. Answers in
 * words what somebody else changed there.
 */
export function renewedAccess(
  form: CommandForm,
  base: CommandForm,
  latest: Pick<ChannelBinding, 'managerIds' | 'viewerIds'>,
  nameOf: (userId: string) => string,
): string {
  const contested = LISTS.flatMap(([key, label]) => {
    // An untouched list takes the latest value first, so the next check finds both equal and stays
    // silent. With base [a], form [a, b] and latest [a, c] the form keeps [a, b] and the text
    // names a and c.
    if (sameContent(form[key], base[key])) form[key] = latest[key];
    if (sameContent(latest[key], base[key]) || sameContent(latest[key], form[key])) return [];
    return [`${label}“${latest[key].map(nameOf).join('、') || '无'}”`];
  });
  return contested.length > 0 ? `他人已改：${contested.join('、')}。` : '';
}
