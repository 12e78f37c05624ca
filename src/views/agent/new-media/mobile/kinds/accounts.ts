import type { MediaAccount } from '@/api/agent/new-media/accounts';
import { useUserStore } from '@/framework/stores';
import { labelOptions } from '@/shared/label-options';

import { filterAccounts } from '../../ledger/account-filter';
import { sameMediaPlatformAccounts } from '../../ledger/account-links';
import {
  accountHealth,
  accountNote,
  FORMAT_LABELS,
  formatLabel,
  LIFECYCLE_LABELS,
  publishModeLabel,
  tierLabel,
} from '../../rules/media-labels';
import { outsideAddress } from '../../rules/outside-address';
import { ownerDisplayName } from '../../rules/person-name';
import type { AccountStep, Workbench } from '../../workbench/use-workbench';
import { DANGER } from './media-kind';
import type { MediaKind } from './media-kind';

const HOME = { group: 'outside', key: 'home', label: '打开主页' } as const;

export function useAccounts(workbench: Workbench): MediaKind<MediaAccount> {
  const { accountFilter, openAccountStep, rights, workspace } = workbench;
  const user = useUserStore();
  const accounts = () => workspace.value?.platformAccounts ?? [];
  const ownerOf = ({ ownerName, ownerUserId }: MediaAccount) =>
    ownerDisplayName(user.userInfo, { id: ownerUserId, name: ownerName });
  const subjectOf = ({ accountTier, entitySubject }: MediaAccount) =>
    entitySubject || tierLabel(accountTier);
  const contactsOf = ({ boundEmailMasked, boundMobileMasked }: MediaAccount) =>
    [boundMobileMasked, boundEmailMasked].filter(Boolean);
  const entryOf = ({ consultationEntry }: MediaAccount) => consultationEntry || '统一落地页承接';
  const postsOf = ({ dailyPostLimit, postsTodayCount }: MediaAccount) =>
    `${postsTodayCount}/${dailyPostLimit}`;

  return {
    act(step, account) {
      if (step !== 'home') return openAccountStep(step as AccountStep, account);
      window.open(outsideAddress(account.homepageUrl), '_blank', 'noopener,noreferrer');
    },
    actions(account) {
      const { canRevealSecrets, canWrite } = rights.value;
      const mergeable = canWrite && sameMediaPlatformAccounts(accounts(), account).length > 0;
      return [
        ...(canWrite ? [{ key: 'edit', label: '编辑' }] : []),
        ...(canRevealSecrets ? [{ key: 'reveal', label: '查看凭据' }] : []),
        ...(canWrite ? [{ key: 'interfaces', label: '接口配置' }] : []),
        ...(outsideAddress(account.homepageUrl) ? [HOME] : []),
        ...(mergeable ? [{ key: 'merge', label: '合并至主号' }] : []),
        ...(canWrite ? [{ ...DANGER, key: 'delete', label: '删除' }] : []),
      ];
    },
    card: (account) => ({
      caption: `${account.platformName} · 账号ID：${account.platformUid || '待回填'}`,
      fields: [
        { label: '主体', value: `${account.productLineName} · ${subjectOf(account)}` },
        {
          label: '体裁',
          value: `${formatLabel(account.supportedFormats)} · ${publishModeLabel(account.apiPublishMode)}`,
        },
        { label: '绑定', value: contactsOf(account).join(' · ') || '未绑定' },
        { label: '承接', value: `${ownerOf(account)} · ${entryOf(account)}` },
      ],
      note: accountNote(account),
      status: accountHealth(account),
      tags: [],
      title: account.accountName,
    }),
    conditions: [
      {
        key: 'platformCode',
        label: '所属平台',
        none: 'ALL',
        /** Known once the workbench has been read */
        get options() {
          const platforms = workspace.value?.platformCatalog ?? [];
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
    ],
    emptyText: '先在各媒体官方免费创作者入口完成实名开号，再在此登记。',
    facts: (account) => [
      {
        fields: [
          { label: '所属平台', value: account.platformName },
          { label: '产品线', value: account.productLineName },
          { label: '负责人', value: ownerOf(account) },
          { label: '今日发文', numeric: true, value: postsOf(account) },
        ],
      },
      {
        fields: [
          { label: '绑定手机', numeric: true, value: account.boundMobileMasked || '未绑定' },
          { label: '注册邮箱', value: account.boundEmailMasked || '未绑定' },
          { label: '账号ID', value: account.platformUid || '待回填' },
          { label: '账号主体', value: subjectOf(account) },
        ],
        title: '登录与主体',
      },
      {
        fields: [
          { label: '支持体裁', value: formatLabel(account.supportedFormats) },
          { label: '发布方式', value: publishModeLabel(account.apiPublishMode) },
          { label: '承接入口', value: entryOf(account) },
          { label: '运营备注', value: account.remark || '—' },
        ],
        title: '运营与承接',
      },
    ],
    find({ filters, keyword }) {
      Object.assign(accountFilter, { ...filters, keyword });
      return filterAccounts(accounts(), accountFilter);
    },
    narrowed: () => {
      const { format, keyword, platformCode, status } = accountFilter;
      return keyword !== '' || [format, platformCode, status].some((code) => code !== 'ALL');
    },
    noun: '媒体账号',
    records: accounts,
    searchPlaceholder: '名称、平台ID、手机或负责人',
    warnings: ({ healthWarnings }) => healthWarnings,
  };
}
