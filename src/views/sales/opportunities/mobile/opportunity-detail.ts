/*
 * Turns an opportunity record into the banners, key fields and related entries of the mobile
 * detail page. The functions request nothing themselves: the lookup of names, the contact text and
 * the abilities come in as arguments.
 */
import type { OpportunityRecord } from '@/api/sales/opportunity-records';
import { OPPORTUNITY_READ_ONLY_TEXTS } from '@/api/sales/opportunity-rules';
import type {
  MobileDetailBanner,
  MobileFieldItem,
  MobileRelatedItem,
} from '@/components/mobile/detail';
import { amountLabel, formatAmount } from '@/shared/money';
import { type OwnerName, timeField } from '@/records/sales';

import type { OpportunityAbilities } from './opportunity-abilities';

export function opportunityBanners({ readOnlyReason }: OpportunityRecord): MobileDetailBanner[] {
  if (!readOnlyReason) return [];
  // Checks own keys only, so a reason that happens to match an inherited name such as toString
  // does not count as known. Unknown reasons get the general text.
  const known = Object.hasOwn(OPPORTUNITY_READ_ONLY_TEXTS, readOnlyReason);
  const text = known ? OPPORTUNITY_READ_ONLY_TEXTS[readOnlyReason] : '当前不能维护这个商机。';
  return [{ key: 'read-only', text, tone: 'info' }];
}

export function opportunityKeyFields(
  { expectedAmountText, opportunity }: OpportunityRecord,
  name: OwnerName,
  { lastFollowUp, primaryContact }: { lastFollowUp?: string; primaryContact: string },
): MobileFieldItem[] {
  const { currency, expectedCloseDate, ownerUserId, updatedAt } = opportunity;
  // The width is judged by the formatted text, so whatever formatting adds counts too: 17
  // characters keep to half a line, 18 take the whole.
  const amount = formatAmount(expectedAmountText);
  return [
    // Half a line of the smallest phone holds no more digits.
    { label: amountLabel(currency), numeric: true, value: amount, wide: amount.length > 17 },
    { label: '预计成交日期', numeric: true, value: expectedCloseDate || '—' },
    { label: '负责人', value: name(ownerUserId) },
    { label: '主联系人', value: primaryContact },
    ...(lastFollowUp ? [timeField('最近跟进', lastFollowUp)] : []),
    timeField('更新时间', updatedAt),
  ];
}

/**
 * A dash stands for no primary contact and gives no description. The number of contacts may be
 * undefined and is passed on like that.
 */
export function opportunityRelatedItems(
  { customerName }: OpportunityRecord,
  { contacts, primaryContact }: { contacts?: number; primaryContact: string },
  abilities: OpportunityAbilities,
): MobileRelatedItem[] {
  // A missing ability leaves false in its place, which the filter below removes, so the customer
  // stays ahead of the contacts.
  const items: (false | MobileRelatedItem)[] = [
    abilities.customers && { description: customerName, key: 'customer', label: '客户' },
    abilities.contacts && {
      count: contacts,
      description: primaryContact === '—' ? undefined : `主联系人 ${primaryContact}`,
      key: 'contacts',
      label: '联系人',
    },
  ];
  return items.filter((item) => item !== false);
}
