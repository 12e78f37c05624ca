/*
 * Holds the empty values, text fields, error order and checks of the inbound form, whose keys
 * TypeScript checks against the type derived from emptyInboundForm(). A visitor has to give a
 * subject, one way to be reached and consent; the other texts are optional.
 */
import { isEmailAddress, trimmed } from './public-fields';
import type { PublicTextField } from './public-fields';

export const emptyInboundForm = () => ({
  companyName: '',
  consentGranted: false,
  contactName: '',
  email: '',
  intention: '',
  mobile: '',
  name: '',
});
export type InboundFormValues = ReturnType<typeof emptyInboundForm>;

export const INBOUND_FIELDS: readonly PublicTextField<keyof InboundFormValues>[] = [
  {
    autocomplete: 'off',
    id: 'inbound-name',
    key: 'name',
    label: '需求主题',
    longest: 160,
    placeholder: '例如：门店管理系统咨询',
    required: true,
  },
  {
    autocomplete: 'organization',
    id: 'inbound-company',
    key: 'companyName',
    label: '单位名称',
    longest: 160,
  },
  {
    autocomplete: 'name',
    id: 'inbound-contact',
    key: 'contactName',
    label: '联系人',
    longest: 160,
  },
  {
    autocomplete: 'tel',
    hint: '手机号与邮箱至少填写一项',
    id: 'inbound-mobile',
    key: 'mobile',
    label: '手机号',
    longest: 40,
    mode: 'tel',
  },
  {
    autocomplete: 'email',
    id: 'inbound-email',
    key: 'email',
    label: '邮箱',
    longest: 254,
    mode: 'email',
    placeholder: 'name@example.com',
  },
  {
    id: 'inbound-intention',
    key: 'intention',
    label: '需求说明',
    longest: 1000,
    placeholder: '简要说明您的需求、规模或期望时间',
    rows: 4,
  },
];

/**
 * Where usePublicSubmission() is given this order, it looks for errors only along it, so a field
 * that gains a rule in validateInboundForm() has to be listed here as well.
 */
export const INBOUND_FIELD_ORDER = [
  'name',
  'mobile',
  'email',
  'humanVerification',
  'consentGranted',
] as const;

export function validateInboundForm(values: InboundFormValues): Record<string, string> {
  // Trimming comes first, so a mobile of ' ' counts as empty. With no email either, the one error
  // goes to mobile; an email alone is enough but must be well formed.
  const { consentGranted, email, mobile, name } = trimmed(values);
  return {
    ...(!name && { name: '请填写需求主题' }),
    ...(!mobile && !email && { mobile: '请填写手机号或邮箱' }),
    ...(email && !isEmailAddress(email) && { email: '请填写有效邮箱' }),
    ...(!consentGranted && { consentGranted: '请阅读并同意资料使用说明' }),
  };
}
