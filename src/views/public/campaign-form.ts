/*
 * Describes the sign-up form of a campaign: its empty values, the text fields to draw, the order
 * in which errors are looked for, and the checks before sending. The value type is derived from
 * emptyCampaignSignUp(), so the keys in CAMPAIGN_FIELDS are checked against it at compile time. A
 * separate helper writes out the campaign's time range.
 */
import { formatShanghaiDateTime } from '@/shared/shanghai-time';

import { isEmailAddress, trimmed } from './public-fields';
import type { PublicTextField } from './public-fields';

export const emptyCampaignSignUp = () => ({
  company: '',
  consentGranted: false,
  email: '',
  fullName: '',
  mobile: '',
  remark: '',
});
export type CampaignSignUpValues = ReturnType<typeof emptyCampaignSignUp>;

export const CAMPAIGN_FIELDS: readonly PublicTextField<keyof CampaignSignUpValues>[] = [
  {
    autocomplete: 'name',
    id: 'capture-name',
    key: 'fullName',
    label: '姓名',
    longest: 160,
    required: true,
  },
  {
    autocomplete: 'tel',
    id: 'capture-mobile',
    key: 'mobile',
    label: '手机',
    longest: 40,
    mode: 'tel',
    required: true,
  },
  {
    autocomplete: 'email',
    id: 'capture-email',
    key: 'email',
    label: '邮箱',
    longest: 254,
    mode: 'email',
    placeholder: 'name@example.com',
  },
  {
    autocomplete: 'organization',
    id: 'capture-company',
    key: 'company',
    label: '企业',
    longest: 200,
  },
  { id: 'capture-remark', key: 'remark', label: '需求说明', longest: 2000, rows: 4 },
];

/**
 * humanVerification is no form value, but its error has a place in the order too. company and
 * remark are absent because validateCampaignSignUp() has no rule for them.
 */
export const CAMPAIGN_FIELD_ORDER = [
  'fullName',
  'mobile',
  'email',
  'humanVerification',
  'consentGranted',
] as const;

export function validateCampaignSignUp(values: CampaignSignUpValues): Record<string, string> {
  const { consentGranted, email, fullName, mobile } = trimmed(values);
  return {
    ...(!fullName && { fullName: '请填写姓名' }),
    ...(!mobile && { mobile: '请填写手机号码' }),
    ...(email && !isEmailAddress(email) && { email: '请填写有效邮箱' }),
    ...(!consentGranted && { consentGranted: '请勾选同意后再提交' }),
  };
}

/** On the Shanghai clock; empty unless both ends are known. */
export function formatCampaignTimeRange(
  startAt: null | string | undefined,
  endAt: null | string | undefined,
): string {
  // An absent or unreadable time becomes '' before toISOString() is reached, which throws on an
  // invalid date.
  const [start, end] = [startAt, endAt].map((at) =>
    Number.isNaN(Date.parse(at ?? ''))
      ? ''
      : formatShanghaiDateTime(new Date(at ?? '').toISOString()),
  );
  if (!start || !end) return '';
  const [startDay] = start.split(' ');
  // For 2026-03-01 09:00 and 2026-03-01 11:30 the days match, so only 11:30 follows the dash.
  const [endDay, endTime = ''] = end.split(' ');
  return startDay === endDay ? `${start}–${endTime}` : `${start} – ${end}`;
}
