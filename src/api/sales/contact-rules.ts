/*
 * Works out what a user may do with a customer's contacts and checks the text typed for them. The
 * rights are plain booleans computed from the customer access, the contact's status and the user's
 * codes, without a request. The validators return an empty string for acceptable input and
 * otherwise the message to show. They measure trimmed text but do not hand it back, so a caller
 * that wants trimmed values must trim them itself.
 */
import type { ContactRecord } from './contact-records';
import type { Contact, ContactPointType } from './contacts';
import type { CustomerAccess } from './customer-access';

export const CONTACT_POINT_TYPE_LABELS: Readonly<Record<ContactPointType, string>> = Object.freeze({
  MOBILE: '手机',
  PHONE: '电话',
  EMAIL: '邮箱',
  WECHAT: '微信标识',
  WECOM: '企业微信标识',
  DOUYIN: '抖音标识',
});

export interface ContactRights {
  audits: boolean;
  create: boolean;
  deactivate: boolean;
  edit: boolean;
  points: boolean;
  primary: boolean;
  reveal: boolean;
}

/**
 * Codes are lowercased before they are compared with this, so it must itself stay in lower case.
 */
const revealRight = 'crm_sensitive_read';

/** Whoever may edit a customer may not always edit its contacts: their own right counts. */
export const contactAccess = ({
  access,
  canEdit,
}: Pick<ContactRecord, 'access' | 'canEdit'>): CustomerAccess => ({ ...access, canEdit });

/**
 * Missing access turns every right off. A missing contact still leaves `create` and `audits` open,
 * since neither depends on one.
 */
export function deriveContactRights(
  access: CustomerAccess | null | undefined,
  contact: Contact | null | undefined,
  roles: readonly (number | string)[],
  permissionCodes: readonly string[] = [],
): ContactRights {
  const readable = Boolean(access?.canRead);
  // An edit right without the read right counts for nothing: `canEdit` true with `canRead` false
  // allows no write.
  const writable = readable && Boolean(access?.canEdit);
  // False for a missing contact too, which is why `contact.primary` can be read further down once
  // `active` holds.
  const active = contact?.status === 'ACTIVE';
  return {
    audits: readable && Boolean(access?.administrator),
    create: writable,
    deactivate: writable && active,
    edit: writable && active,
    points: readable && Boolean(contact),
    primary: writable && active && !contact.primary,
    reveal:
      readable &&
      active &&
      [...roles, ...permissionCodes].some((code) => String(code).toLowerCase() === revealRight),
  };
}

export function validateContactDraft(displayName: string, businessRole: string): string {
  const name = displayName.trim();
  if (!name || name.length > 160) return '联系人姓名需填写1至160个字符。';
  return businessRole.trim().length > 100 ? '业务角色不能超过100个字符。' : '';
}

export function validateContactPointValue(type: ContactPointType, value: string): string {
  const text = value.trim();
  if (!text || text.length > 500) return '联系方式需填写1至500个字符。';
  if (type === 'EMAIL' && !/^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(text)) return '请填写有效邮箱地址。';
  if ((type === 'MOBILE' || type === 'PHONE') && !/^[0-9+() -]{5,40}$/.test(text)) {
    return '电话需为5至40个数字或电话格式字符。';
  }
  return '';
}

export function validateRevealReason(reason: string): string {
  const { length } = reason.trim();
  return length >= 2 && length <= 500 ? '' : '查看原因需填写2至500个字符。';
}
