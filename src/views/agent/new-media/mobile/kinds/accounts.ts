/*
 * Shows the media accounts as a phone list, with the list state and the steps borrowed from the
 * workbench. Searching writes the wanted conditions into the workbench's own account filter and
 * then reads the list that useAccountList offers, so the phone keeps no second filter. Opening the
 * homepage is dealt with here; other steps go to the workbench.
 */
import type { MediaAccount } from '@/api/agent/new-media/accounts';
import { openOutside } from '@/shell/outside-page';

import { useAccountList } from '../../ledger/use-account-list';
import {
  accountEntry,
  accountHealth,
  accountNote,
  accountSubject,
  formatLabel,
  publishModeLabel,
} from '../../rules/media-labels';
import { outsideAddress } from '../../rules/outside-address';
import type { AccountStep, Workbench } from '../../workbench/use-workbench';
import { DANGER } from './media-kind';
import type { MediaKind } from './media-kind';

const HOME = { group: 'outside', key: 'home', label: '打开主页' } as const;

export function useAccounts(workbench: Workbench): MediaKind<MediaAccount> {
  const { accountFilter, openAccountStep } = workbench;
  const { accounts, actionsOf, conditions, ownerOf, shown } = useAccountList(workbench);
  // Drops whichever contact is empty, so joining leaves no stray separator; with neither, the card
  // falls back to "未绑定".
  const contactsOf = ({ boundEmailMasked, boundMobileMasked }: MediaAccount) =>
    [boundMobileMasked, boundEmailMasked].filter(Boolean);
  const postsOf = ({ dailyPostLimit, postsTodayCount }: MediaAccount) =>
    `${postsTodayCount}/${dailyPostLimit}`;

  return {
    act(step, account) {
      // The cast checks nothing at run time: a key added to the actions here must either be
      // handled before this line or be one that openAccountStep knows.
      if (step !== 'home') return openAccountStep(step as AccountStep, account);
      openOutside(outsideAddress(account.homepageUrl));
    },
    // Dangerous steps are copied with the danger group added; spreading a false value adds nothing
    // to the rest. The homepage is offered under the same outsideAddress test whose result act
    // opens, so the two have to stay in step.
    actions: (account) => [
      ...actionsOf(account).map((action) => ({ ...action, ...(action.danger && DANGER) })),
      ...(outsideAddress(account.homepageUrl) ? [HOME] : []),
    ],
    card: (account) => ({
      caption: `${account.platformName} · 账号ID：${account.platformUid || '待回填'}`,
      fields: [
        { label: '主体', value: `${account.productLineName} · ${accountSubject(account)}` },
        {
          label: '体裁',
          value: `${formatLabel(account.supportedFormats)} · ${publishModeLabel(account.apiPublishMode)}`,
        },
        { label: '绑定', value: contactsOf(account).join(' · ') || '未绑定' },
        { label: '承接', value: `${ownerOf(account)} · ${accountEntry(account)}` },
      ],
      note: accountNote(account),
      status: accountHealth(account),
      tags: [],
      title: account.accountName,
    }),
    conditions,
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
          { label: '账号主体', value: accountSubject(account) },
        ],
        title: '登录与主体',
      },
      {
        fields: [
          { label: '支持体裁', value: formatLabel(account.supportedFormats) },
          { label: '发布方式', value: publishModeLabel(account.apiPublishMode) },
          { label: '承接入口', value: accountEntry(account) },
          { label: '运营备注', value: account.remark || '—' },
        ],
        title: '运营与承接',
      },
    ],
    // The filter must be written before shown is read. The keyword comes after the spread, so it
    // wins over a filter of the same name. Since the filter belongs to the workbench, what is set
    // here outlasts the call.
    find({ filters, keyword }) {
      Object.assign(accountFilter, { ...filters, keyword });
      return shown.value;
    },
    // Reads the shared filter rather than the last search, so a change made elsewhere in the
    // workbench counts too. One code other than 'ALL' is enough, and so is a keyword of a single
    // space, as nothing is trimmed here.
    narrowed: () => {
      const { format, keyword, platformCode, status } = accountFilter;
      return keyword !== '' || [format, platformCode, status].some((code) => code !== 'ALL');
    },
    noun: '媒体账号',
    // The whole list, before conditions; find gives the cut one.
    records: () => accounts.value,
    searchPlaceholder: '名称、平台ID、手机或负责人',
    warnings: ({ healthWarnings }) => healthWarnings,
  };
}
