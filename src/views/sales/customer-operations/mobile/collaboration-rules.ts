/*
 * Turns what a customer record allows and what the page offers into labels, button states and menu
 * items for collaboration on the phone. The functions hold no state. For owner commands and
 * merging, the record's right and the page's permission must both be given, so neither can open an
 * action alone.
 */
import type { CustomerAccess, ShareAccess } from '@/api/sales/customer-access';
import type { CustomerShare, OwnerHistoryEntry } from '@/api/sales/customer-operations';
import type { CustomerRecord } from '@/api/sales/customer-records';
import { newestFirst } from '@/shared/newest-first';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import { phoneOwnerActionLabel, shareAccessLabel } from '@/records/sales';
import type { RecordMenuAction } from '@/records/mobile/list/record-card';

/** What the page lets the signed-in user open, and whether customers may be worked on there. */
export interface CollaborationAbilities {
  contacts: boolean;
  customers: boolean;
  followUps: boolean;
  maintain: boolean;
  opportunities: boolean;
}

export type OwnerCommand = 'assign' | 'recycle' | 'release' | 'transfer';

export const DIRECTORY_UNAVAILABLE_TEXT =
  '人员目录暂不可用，转交和新增共享暂不可提交。可刷新重试。';

/**
 * The first match wins: an administrator who also owns the customer reads 管理员, and an owner with
 * an EDIT share reads 负责人. Access without any of these reads 可查看, and missing access a dash.
 */
export function customerAccessLabel(access: CustomerAccess | null | undefined): string {
  if (!access) return '—';
  if (access.administrator) return '管理员';
  if (access.owner) return '负责人';
  if (access.sharedAccess === 'EDIT') return '共享编辑';
  return access.sharedAccess === 'READ' ? '共享只读' : '可查看';
}

/**
 * Empty parts are dropped before joining, so a missing name leaves no stray separator.
 */
export function shareSummaryText(name: string, access: null | string | undefined): string {
  return [name, shareAccessLabel(access)].filter(Boolean).join(' · ');
}

/**
 * With allowed false all four commands are off, whatever the record says.
 */
export function collaborationOwnerActions(
  { actions }: Pick<CustomerRecord, 'actions'>,
  allowed: boolean,
): Record<OwnerCommand, boolean> {
  return {
    assign: allowed && actions.assign,
    recycle: allowed && actions.recycle,
    release: allowed && actions.release,
    transfer: allowed && actions.transfer,
  };
}

export function collaborationMenuItems(
  { actions }: Pick<CustomerRecord, 'actions'>,
  abilities: CollaborationAbilities,
): RecordMenuAction[] {
  // Stays disabled even for those who may merge; the entry is there to show its hint.
  const merge: RecordMenuAction = {
    disabled: true,
    hint: '仅管理员，建议在电脑上操作',
    key: 'merge',
    label: '合并客户',
  };
  // Each row holds whether it is offered, its key and its label. The order here is the order in
  // the menu, after the merge entry.
  const related: [boolean, string, string][] = [
    [abilities.customers, 'customer', '查看客户详情'],
    [abilities.contacts, 'contacts', '查看客户联系人'],
    [abilities.followUps, 'follow-ups', '查看客户跟进'],
  ];
  return [
    ...(actions.merge && abilities.maintain ? [merge] : []),
    ...related
      .filter(([offered]) => offered)
      .map(([, key, label]): RecordMenuAction => ({ group: 'related', key, label })),
  ];
}

/**
 * Member and access must match in the same share. A READ share of u2 does not answer for EDIT, so
 * a raised access can be told from the earlier one.
 */
export function hasShareOf(
  shares: readonly CustomerShare[],
  userId: string,
  access: ShareAccess,
): boolean {
  return shares.some((share) => share.userId === userId && share.access === access);
}

/** The way to the ownership history, with its newest entry. */
export function ownerHistoryButtonText(entries: readonly OwnerHistoryEntry[]): string {
  const [newest] = newestFirst(entries, ({ changedAt }) => changedAt);
  // Without entries there is no newest one, and the button keeps its bare label.
  if (!newest) return '归属历史';
  const time = formatShanghaiDateTime(newest.changedAt);
  return `归属历史 · 最近：${phoneOwnerActionLabel(newest.action)}（${time}）`;
}
