/*
 * Turns a customer record into the tags, banners, field rows and related items of the mobile
 * detail screen. The functions are pure and share two small builders for the number and the owner,
 * so these read alike wherever they appear. Pool membership takes precedence over ownership
 * throughout, and values that are not known are left out or shown as unknown rather than as zero.
 */
import type { CustomerRecord } from '@/api/sales/customer-records';
import type {
  MobileDetailBanner,
  MobileDetailTag,
  MobileFieldItem,
  MobileRelatedItem,
} from '@/components/mobile/detail';
import { lookupCrmEnum } from '@/shared/crm-enum';
import { textOrDash } from '@/shared/display-format';
import { type OwnerName, timeField } from '@/records/sales';

import type { CustomerAbilities } from './customer-abilities';

/** What other pages hold of the customer; a missing number is not known. */
export interface CustomerRelations {
  contacts?: number;
  opportunities?: number;
  /** Opportunities neither won nor lost */
  pipeline?: number;
  primaryContact?: string;
}

export function customerTags({ access, inPool, sources }: CustomerRecord): MobileDetailTag[] {
  // Used for customers outside the pool; a pool customer gets the pool tag in its place, even if
  // access.owner is set.
  const owner: MobileDetailTag[] = access.owner ? [{ label: '本人负责' }] : [];
  return [
    ...(inPool ? [{ label: '公海', tone: 'brand' } as const] : owner),
    ...(sources.length > 0 ? [{ label: '来自线索' }] : []),
  ];
}

export function customerBanners({ access, inPool }: CustomerRecord): MobileDetailBanner[] {
  // Returning early keeps the pool notice from appearing together with the readonly one.
  if (inPool) return [{ key: 'pool', text: '客户在公海中，领取后才能维护与写跟进。' }];
  return access.canEdit ? [] : [{ key: 'readonly', text: '当前授权为只读，不能维护客户。' }];
}

/**
 * Takes pipeline as display text, so '0' still gives a row while an empty or absent value gives
 * none. The same holds for the last follow-up.
 */
export function customerKeyFields(
  record: CustomerRecord,
  name: OwnerName,
  related: { lastFollowUp?: string; pipeline?: string; primaryContact: string },
): MobileFieldItem[] {
  const { lastFollowUp, pipeline, primaryContact } = related;
  return [
    numberField(record),
    ownerField(record, name),
    { label: '主联系人', value: primaryContact },
    ...(pipeline ? [{ label: '进行中商机', numeric: true, value: pipeline }] : []),
    ...(lastFollowUp ? [timeField('最近跟进', lastFollowUp)] : []),
    timeField('更新时间', record.customer.updatedAt),
  ];
}

export function customerBasics(record: CustomerRecord): MobileFieldItem[] {
  const { name, status } = record.customer;
  return [
    { label: '客户名称', value: name, wide: true },
    numberField(record),
    { label: '业务状态', value: lookupCrmEnum('customerStatus', status).label },
  ];
}

/** Kept by the system, and changed on other pages. */
export function customerSystemFields(record: CustomerRecord, name: OwnerName): MobileFieldItem[] {
  return [
    ownerField(record, name),
    { label: '所属范围', value: record.inPool ? '公海' : '客户库' },
    timeField('建立时间', record.customer.createdAt),
  ];
}

export function customerRelatedItems(
  { contacts, opportunities, pipeline, primaryContact }: CustomerRelations,
  abilities: CustomerAbilities,
): MobileRelatedItem[] {
  // Opportunities that are no longer running: 7 in total with 3 in progress gives 4. The floor of
  // zero covers a pipeline figure larger than the total.
  const closed = Math.max(0, (opportunities ?? 0) - (pipeline ?? 0));
  // Compares with undefined because zero is a known count; the split is described when both
  // figures are there.
  const known = opportunities !== undefined && pipeline !== undefined;
  // An ability that is not granted leaves false in its place, which the filter at the end removes.
  // A count that is not known is passed on as undefined.
  const items: (false | MobileRelatedItem)[] = [
    abilities.contacts && {
      count: contacts,
      description: primaryContact && `主联系人 ${primaryContact}`,
      key: 'contacts',
      label: '联系人',
    },
    abilities.opportunities && {
      count: opportunities,
      description: known ? `进行中 ${pipeline} · 已结束 ${closed}` : undefined,
      key: 'opportunities',
      label: '商机',
    },
  ];
  return items.filter((item) => item !== false);
}

function numberField({ customer }: CustomerRecord): MobileFieldItem {
  // A number made of spaces is trimmed to an empty text first, so it is treated like a blank one.
  return { label: '客户编号', numeric: true, value: textOrDash(customer.customerNumber?.trim()) };
}

function ownerField({ customer, inPool }: CustomerRecord, name: OwnerName): MobileFieldItem {
  // The name lookup is skipped for a pool customer, whatever owner id the record carries.
  return { label: '负责人', value: inPool ? '未分配' : name(customer.ownerUserId) };
}
