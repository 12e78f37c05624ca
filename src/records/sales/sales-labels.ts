import { CONTACT_POINT_TYPE_LABELS } from '@/api/sales/contact-rules';

export { CONTACT_POINT_TYPE_LABELS };

export const DEPARTMENT_UNAVAILABLE_TEXT = '部门暂不可用';

/** Owners to filter a phone list by. */
export const OWNER_FILTER_OPTIONS = Object.freeze([{ label: '本人', value: 'SELF' }] as const);

export function contactPointTypeLabel(type: null | string | undefined): string {
  const labels: Readonly<Record<string, string>> = CONTACT_POINT_TYPE_LABELS;
  return (type && Object.hasOwn(labels, type) && labels[type]) || '主要联系方式';
}

/** What is wrong with the contact values of a new contact, or the empty text. */
export function validateContactValues(mobile: string, email: string, reason: string): string {
  const phone = mobile.trim();
  const mail = email.trim();
  const why = reason.trim();
  if (!phone && !mail) return '';
  if (phone && !/^[0-9+() -]{5,40}$/.test(phone)) {
    return '手机号需为5至40个数字或电话格式字符。';
  }
  if (mail && (mail.length > 254 || !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(mail))) {
    return '请填写有效邮箱地址。';
  }
  if (!why) return '填写联系方式时请写明使用目的和修改依据。';
  return why.length > 500 ? '使用目的和修改依据最多500字。' : '';
}
