/*
 * Turns media accounts into what a phone list needs: the conditions to cut the list by, a card for
 * each account and the menu behind that card. Conditions and their empty state share the code
 * 'ALL', which stands for no restriction. The platform choices come from the workspace handed in
 * as a getter, while the status and format choices are built from fixed labels. The card and the
 * menu are plain functions of the account, so owner, rights and the other accounts must be passed
 * in by the caller.
 */
import type { MediaAccount } from '@/api/agent/new-media/accounts';
import type { NewMediaPermissions, NewMediaWorkspace } from '@/api/agent/new-media/workspace';
import type { RecordCard, RecordMenuAction } from '@/records/mobile/list/record-card';
import type { ListCondition, useListPanels } from '@/records/mobile/list';
import { labelOptions } from '@/shared/label-options';

import { sameMediaPlatformAccounts } from '../ledger/account-links';
import { accountHealth, FORMAT_LABELS, LIFECYCLE_LABELS } from '../rules/media-labels';

/** The form of an account has no id. */
export type AccountPanelStack = ReturnType<typeof useListPanels<{ id?: string; key: string }>>;

export interface AccountConditions {
  dataScope?: never;
  format: string;
  platformCode: string;
  status: string;
}

/**
 * Gives a fresh object on each call, so one holder can change its conditions without touching
 * another's.
 */
export const noConditions = (): AccountConditions => ({
  format: 'ALL',
  platformCode: 'ALL',
  status: 'ALL',
});

/** The platforms are known once the workbench has been read. */
export const accountConditions = (
  workspace: () => NewMediaWorkspace | undefined,
): ListCondition<AccountConditions>[] => [
  {
    key: 'platformCode',
    label: '所属平台',
    none: 'ALL',
    // A getter, so the catalogue is looked up at each reading. Before the workspace is there it
    // yields just the entry for 'ALL'; a plain array would stay that way.
    get options() {
      const platforms = workspace()?.platformCatalog ?? [];
      return [
        { label: '全部平台', value: 'ALL' },
        ...platforms.map(({ code, name }) => ({ label: name, value: code })),
      ];
    },
  },
  {
    key: 'status',
    label: '账号状态',
    none: 'ALL',
    options: [{ label: '全部状态', value: 'ALL' }, ...labelOptions(LIFECYCLE_LABELS)],
  },
  {
    key: 'format',
    label: '可用体裁',
    none: 'ALL',
    options: [{ label: '全部体裁', value: 'ALL' }, ...labelOptions(FORMAT_LABELS)],
  },
];

/**
 * The last field has one place for three things: the first health warning, else the remark, else
 * today's posts. With neither warning nor remark, 2 posts under a limit of 5 read "2/5".
 */
export function accountCard(account: MediaAccount, owner: string): RecordCard {
  const { dailyPostLimit, healthWarnings, platformName, postsTodayCount, remark } = account;
  const [warning] = healthWarnings;
  return {
    fields: [
      { label: '所属平台', value: `${platformName} · ${account.productLineName}` },
      { label: '绑定手机', numeric: true, value: account.boundMobileMasked || '未绑定' },
      { label: '负责人', value: owner },
      warning || remark
        ? { label: warning ? '提醒' : '备注', value: warning || remark || '' }
        : { label: '今日发文', numeric: true, value: `${postsTodayCount}/${dailyPostLimit}` },
    ],
    status: accountHealth(account),
    tags: [],
    title: account.accountName,
  };
}

/** What the usual step on the card leaves over */
export function accountMenu(
  account: MediaAccount,
  { accounts, rights }: { accounts: readonly MediaAccount[]; rights: NewMediaPermissions },
): RecordMenuAction[] {
  // Merging needs both the right to write and at least one account found by the platform search.
  const mergeable = rights.canWrite && sameMediaPlatformAccounts(accounts, account).length > 0;
  return [
    ...(rights.canWrite
      ? [
          { key: 'edit', label: '编辑' },
          { key: 'interfaces', label: '接口配置' },
        ]
      : []),
    ...(account.homepageUrl ? [{ key: 'home', label: '打开主页' }] : []),
    ...(mergeable ? [{ key: 'merge', label: '合并至主号' }] : []),
    ...(rights.canWrite
      ? [{ danger: true, group: 'danger' as const, key: 'delete', label: '删除' }]
      : []),
  ];
}
