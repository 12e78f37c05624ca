/*
 * Lists the work that the phone explains instead of offering, along with the fixed texts around
 * that explanation, and turns an entry into the menu steps that lead to it on a computer. An entry
 * brings its own fallback names, so the steps can be told even when no authorized page is passed
 * in. The re-exports let callers take the viewing and sending helpers from this same module.
 */
import { PRODUCT_DISPLAY_NAME } from '@/framework/build-info';

import type { AuthorizedPage } from './navigation';

export * from './desktop-viewing';
export * from './send-to-desktop';

/** Work that is done on a computer; the phone explains it in place of the page. */
export interface DesktopSuggestedFeature {
  can: readonly string[];
  /** Menu group and page title, for users whose navigation does not list the page. */
  fallbackPath: readonly [string, string];
  /** What the phone offers instead. */
  mobile?: { description: string; label: string; routeName: string };
  routeName: string;
  why: string;
}

export type DesktopSuggestedKey = 'business' | 'channels' | 'definitions' | 'payroll';

/**
 * The Record type makes a new key fail type checking until it has an entry here. Object.freeze is
 * shallow, so it keeps the four entries in place but does not lock the arrays and objects inside
 * them.
 */
export const DESKTOP_SUGGESTED_FEATURES: Readonly<
  Record<DesktopSuggestedKey, DesktopSuggestedFeature>
> = Object.freeze({
  business: {
    can: ['维护自定义字段与表单', '设置公海回收规则', '对照草稿与当前版本后发布', '查看发布记录'],
    fallbackPath: ['系统设置', '租户业务配置'],
    routeName: 'TenantBusinessConfiguration',
    why: '业务配置发布后对本租户全部用户立即生效，需要在电脑上对照草稿与当前版本后再发布。',
  },
  channels: {
    can: ['添加与授权渠道账号', '配置消息回调与接待规则', '查看客户同意记录与数据处理任务'],
    fallbackPath: ['客户沟通', '渠道设置'],
    mobile: {
      description: '消息 › 渠道沟通台',
      label: '渠道沟通台',
      routeName: 'ChannelConversations',
    },
    routeName: 'ChannelAccounts',
    why: '渠道账号设置包含平台接入凭据与回调地址，需要在电脑上复制、粘贴并核对；手机上不显示这些信息。',
  },
  definitions: {
    can: ['新建与编辑审批流程', '设置节点、审批人与条件', '发布、停用流程并查看版本'],
    fallbackPath: ['办公协作', '流程管理'],
    mobile: { description: '待办 › 审批', label: '审批办理', routeName: 'OfficeApprovals' },
    routeName: 'OfficeDefinitions',
    why: '流程定义决定各类申请的节点和审批人，需要在电脑上逐个节点核对后再发布。',
  },
  payroll: {
    can: [
      '按有效政策和参保基数计算月度社保公积金明细',
      '确认社保明细，供工资单引用',
      '工资单审核与发布',
      '显式查看金额并留下查看记录',
    ],
    fallbackPath: ['人事管理', '薪资与社保'],
    routeName: 'HrPayroll',
    why: '工资、社保与公积金金额属于敏感资料，需要在电脑上显式查看并留下查看记录。',
  },
});

export const DESKTOP_SUGGESTED_TEXT = Object.freeze({
  canTitle: '在电脑上可以',
  copyLink: '复制链接',
  mobileTitle: '手机上可以',
  openHint: '在电脑浏览器登录CorvaneCRM 后，从左侧菜单进入；或用下方按钮把链接发到电脑。',
  openTitle: '在电脑上打开',
  sendToDesktop: '发送到电脑',
  title: '该功能建议在电脑上操作',
});

export const DESKTOP_LINK_TEXT = Object.freeze({
  action: '复制电脑端链接',
  copied: '已复制链接，可在电脑浏览器中打开',
  failed: '未能复制，请从浏览器地址栏复制链接',
  here: '在本窗口打开电脑版',
});

/** The steps that lead to the feature on the desktop. */
export function desktopMenuPath(
  feature: DesktopSuggestedFeature,
  page: AuthorizedPage | undefined,
): [string, string, string] {
  // Group and title fall back separately, and a name of nothing but spaces counts as absent. For
  // payroll, a page with a blank group and the title '工资' gives the product name, '人事管理', '工资'.
  const [group, title] = feature.fallbackPath;
  return [PRODUCT_DISPLAY_NAME, page?.group.trim() || group, page?.title.trim() || title];
}
