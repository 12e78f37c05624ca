/*
 * Describes the fields of the account form as data, in the order in which they are listed. Choices
 * come from the workspace (platforms, product lines, contacts) or from fixed label tables. The
 * stored flag and the unbinds flags decide which fields appear, which are locked and which hints
 * show. Since the list is built from its arguments, it has to be built again when one of them
 * changes.
 */
import type { ContactResource, NewMediaWorkspace } from '@/api/agent/new-media/workspace';
import type { FormField } from '@/records/desktop/form-fields';
import { labelOptions } from '@/shared/label-options';

import {
  FORMAT_LABELS,
  LIFECYCLE_LABELS,
  PUBLISH_MODE_LABELS,
  TIER_LABELS,
} from '../rules/media-labels';
import { CARRIER_LABELS } from './account-form';
import type { MediaAccountForm } from './account-form';

type AccountField = FormField<MediaAccountForm>;

/**
 * Turns catalogue entries into options: the name is shown, the code is stored. While the workspace
 * is not loaded, the default gives an empty list instead of an error.
 */
const named = (entries: readonly { code: string; name: string }[] = []) =>
  entries.map(({ code, name }) => ({ label: name, value: code }));

interface AccountFormState {
  /**
   * True for an existing account: it locks the platform and adds the lifecycle field.
   */
  stored: boolean;
  /** What was bound was taken away. */
  unbinds: { email: boolean; mobile: boolean };
}

/** The form of an account; one that is `stored` stays on its platform. */
export function accountFields(
  workspace: NewMediaWorkspace | undefined,
  { stored, unbinds }: AccountFormState,
): AccountField[] {
  // The platform is locked for a stored account because an update carries no platformCode; a
  // change made here would not be sent.
  return [
    {
      disabled: stored,
      key: 'platformCode',
      label: '所属媒体或广告平台',
      options: named(workspace?.platformCatalog),
      required: true,
      section: '基础资料',
    },
    {
      key: 'productLineCode',
      label: '所属业务/产品线',
      options: named(workspace?.productLines),
      required: true,
    },
    {
      first: true,
      key: 'accountName',
      label: '媒体账号名称',
      placeholder: '例如：CorvaneCRM增长笔记',
      required: true,
    },
    {
      key: 'platformUid',
      label: '官方账号 ID / 原始号',
      placeholder: '例如：小红书号 / 抖音号 / gh_xxx',
    },
    {
      key: 'entitySubject',
      label: '账号主体类型',
      placeholder: '例如：个人实名创作者 / 企业主号',
    },
    { key: 'accountTier', label: '账号定位分类', options: labelOptions(TIER_LABELS) },
    { key: 'supportedFormats', label: '支持内容体裁', options: labelOptions(FORMAT_LABELS) },
    { key: 'apiPublishMode', label: '默认发布方式', options: labelOptions(PUBLISH_MODE_LABELS) },
    {
      key: 'homepageUrl',
      label: '账号主页链接',
      max: 2000,
      placeholder: 'https://...',
      wide: true,
    },
    ...credentialFields(workspace?.contactResources, unbinds),
    {
      key: 'ownerName',
      label: '日常运营负责人',
      placeholder: '例如：李运营',
      section: '运营与承接',
    },
    {
      key: 'consultationEntry',
      label: '主要咨询承接入口',
      max: 2000,
      placeholder: '例如：评论区置顶预约链接 / 私信回复暗号',
    },
    ...(stored ? [LIFECYCLE] : []),
    {
      key: 'remark',
      label: '运营备注',
      placeholder: '可记录官方创作者后台入口、实名保管人或发稿时段约定',
      rows: 3,
      type: 'lines',
    },
  ];
}

/**
 * Shown for stored accounts only, since the body for a new account has no lifecycleStatus. It
 * stands below its user, which is fine as accountFields reads it when called, after the module has
 * loaded.
 */
const LIFECYCLE: AccountField = {
  key: 'lifecycleStatus',
  label: '账号在用状态',
  options: labelOptions(LIFECYCLE_LABELS),
};

/** What the account signs in with; numbers and addresses that are stored can be taken again. */
function credentialFields(
  contacts: readonly ContactResource[] = [],
  unbinds: AccountFormState['unbinds'],
): AccountField[] {
  // Contacts of one type that are still in use; one whose status is not ACTIVE is not offered.
  const known = (wanted: ContactResource['resourceType']) =>
    contacts.filter(({ resourceType, status }) => resourceType === wanted && status === 'ACTIVE');
  // The label shows the masked number and how many accounts use it, while the value is the
  // contact's id. The full number is not part of the option.
  const mobiles = known('MOBILE').map(({ boundAccountCount, id, maskedValue }) => ({
    label: `${maskedValue}（已绑 ${boundAccountCount} 个账号）`,
    value: id,
  }));
  const emails = known('EMAIL').map(({ id, maskedValue }) => ({ label: maskedValue, value: id }));
  // The empty value stands for no reuse. The hint appears once unbinds.mobile is set, to warn that
  // saving will release the number bound before.
  const knownMobile: AccountField = {
    clearable: true,
    hint: unbinds.mobile ? '保存后解除原手机号的绑定' : undefined,
    key: 'boundMobileId',
    label: '或快速复用本企业已加密存档手机号',
    options: [{ label: '不复用既有号码', value: '' }, ...mobiles],
    placeholder: '可选：直接选择已录入的脱敏手机号',
  };
  // Works like the mobile field, with unbinds.email deciding on the hint.
  const knownEmail: AccountField = {
    clearable: true,
    hint: unbinds.email ? '保存后解除原邮箱的绑定' : undefined,
    key: 'boundEmailId',
    label: '或快速复用本企业已加密存档邮箱',
    options: [{ label: '不复用既有邮箱', value: '' }, ...emails],
    placeholder: '可选：直接选择已录入的脱敏邮箱',
    wide: true,
  };
  // A new number or address is typed into its own field, apart from the choice of a stored one.
  // The two choice fields are left out when there is no active contact of their type, as they
  // would offer nothing but the empty entry.
  return [
    {
      key: 'plainMobile',
      label: '直接输入绑定手机号（11位）',
      placeholder: '输入新手机号将自动加密入库；留空保持原绑定',
      section: '绑定实名手机、注册邮箱与登录凭据（AES-256-GCM 密文存储）',
      wide: true,
    },
    { key: 'mobileCarrier', label: '手机号运营商', options: labelOptions(CARRIER_LABELS) },
    ...(mobiles.length > 0 ? [knownMobile] : []),
    {
      key: 'plainEmail',
      label: '直接输入注册电子邮箱',
      placeholder: '输入邮箱将自动加密入库；公众号建议一户一独立邮箱',
      wide: true,
    },
    ...(emails.length > 0 ? [knownEmail] : []),
    {
      key: 'plainLoginCredential',
      label: '登录密码或扫码保管说明',
      placeholder: '加密保存登录密码或扫码保管说明（编辑时留空则保留原凭据）',
      type: 'secret',
      wide: true,
    },
  ];
}
