/*
 * Turns a contact record into the tags, key fields and banners of its mobile detail page. The
 * functions are independent of each other and only read the record.
 */
import type { ContactRecord } from '@/api/sales/contact-records';
import type {
  MobileDetailBanner,
  MobileDetailTag,
  MobileFieldItem,
} from '@/components/mobile/detail';
import { textOrDash } from '@/shared/display-format';
import { contactCard } from '@/records/sales';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';

import { contactStatusLabel } from './contact-list-filters';

/**
 * Taken from the card, so that the list and the detail page show the same tags.
 */
export function contactTags(record: ContactRecord): MobileDetailTag[] {
  return contactCard(record).tags;
}

export function contactKeyFields({ contact, customerName }: ContactRecord): MobileFieldItem[] {
  return [
    { label: '所属客户', value: textOrDash(customerName?.trim()) },
    { label: '业务角色', value: textOrDash(contact.businessRole?.trim()) },
    { label: '状态', value: contactStatusLabel(contact.status) },
    { label: '更新时间', numeric: true, value: formatShanghaiDateTime(contact.updatedAt) },
  ];
}

/**
 * At most one banner: a deactivated contact says so even when the user could not edit it anyway,
 * and the read-only text is left to active contacts.
 */
export function contactBanners({ canEdit, contact }: ContactRecord): MobileDetailBanner[] {
  if (contact.status !== 'ACTIVE') {
    return [{ key: 'inactive', text: '联系人已停用，不能维护。' }];
  }
  return canEdit ? [] : [{ key: 'readonly', text: '当前授权为只读，不能维护联系人。' }];
}
