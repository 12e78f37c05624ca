import { isEmailAddress, trimmed } from './public-fields';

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

export const INBOUND_FIELD_ORDER = [
  'name',
  'mobile',
  'email',
  'humanVerification',
  'consentGranted',
] as const;

export function validateInboundForm(values: InboundFormValues): Record<string, string> {
  const { consentGranted, email, mobile, name } = trimmed(values);
  return {
    ...(!name && { name: '请填写需求主题' }),
    ...(!mobile && !email && { mobile: '请填写手机号或邮箱' }),
    ...(email && !isEmailAddress(email) && { email: '请填写有效邮箱' }),
    ...(!consentGranted && { consentGranted: '请阅读并同意资料使用说明' }),
  };
}
