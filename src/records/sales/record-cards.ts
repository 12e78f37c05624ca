/*
 * Maps sales records to the card that the phone list draws: a title, mostly a status, tags and a
 * few labelled fields. The functions are pure; names of owners come from a function that the
 * caller passes in, and dates, amounts and status words from shared helpers. Gaps in optional
 * texts such as a customer number or a role are shown as a dash, so a card keeps its rows.
 */
import type { ContactRecord } from '@/api/sales/contact-records';
import type { CustomerRecord } from '@/api/sales/customer-records';
import type { LeadRecord } from '@/api/sales/leads';
import type { OpportunityRecord } from '@/api/sales/opportunity-records';
import type { CardTag } from '@/components/mobile/card';
import { lookupCrmEnum } from '@/shared/crm-enum';
import { textOrDash } from '@/shared/display-format';
import { amountLabel, formatAmount } from '@/shared/money';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';

import type { RecordCard } from '../mobile/list/record-card';
import { opportunityStageCells, opportunityStageStatus } from './opportunity-stages';
import { contactPointTypeLabel } from './sales-labels';

/** Turns an owner's id into a name, as the sales directory does. */
export type OwnerName = (userId: null | string | undefined) => string;

/**
 * The four keys reach into the nested record, since the outer object carries the id one level
 * down.
 */
export const leadItemKey = ({ lead }: LeadRecord) => lead.id;
export const customerItemKey = ({ customer }: CustomerRecord) => customer.id;
export const contactItemKey = ({ contact }: ContactRecord) => contact.id;
export const opportunityItemKey = ({ opportunity }: OpportunityRecord) => opportunity.id;

export function leadCard({ control, lead }: LeadRecord, name: OwnerName): RecordCard {
  return {
    title: lead.name,
    status: lookupCrmEnum('leadStatus', lead.status),
    tags: leadTags(control),
    fields: [
      { label: '来源', value: lookupCrmEnum('leadSource', lead.sourceType).label },
      { label: '负责人', value: name(lead.ownerUserId) },
      { label: '建立时间', value: formatShanghaiDateTime(lead.createdAt), numeric: true },
    ],
  };
}

/**
 * In the pool the owner reads '未分配' without asking for a name, even if the record still holds an
 * owner's id.
 */
export function customerCard({ customer, inPool }: CustomerRecord, name: OwnerName): RecordCard {
  return {
    title: customer.name,
    status: lookupCrmEnum('customerStatus', customer.status),
    tags: inPool ? [{ label: '公海', tone: 'brand' }] : [],
    fields: [
      { label: '客户编号', value: textOrDash(customer.customerNumber?.trim()), numeric: true },
      { label: '负责人', value: inPool ? '未分配' : name(customer.ownerUserId) },
      { label: '最近更新', value: formatShanghaiDateTime(customer.updatedAt), numeric: true },
    ],
  };
}

/**
 * The card has no status, so a contact that is not ACTIVE says so in a tag, after the one for the
 * primary contact. Without a contact point the row stays, its label chosen for an undefined type
 * and its value run through textOrDash.
 */
export function contactCard({
  contact,
  customerName,
  primaryContactPoint: point,
}: ContactRecord): RecordCard {
  return {
    title: contact.displayName,
    tags: [
      ...(contact.primary ? [{ label: '主联系人', tone: 'brand' } as const] : []),
      ...(contact.status === 'ACTIVE' ? [] : [{ label: '已停用', tone: 'neutral' } as const]),
    ],
    fields: [
      { label: '所属客户', value: textOrDash(customerName) },
      { label: '业务角色', value: textOrDash(contact.businessRole) },
      {
        label: contactPointTypeLabel(point?.type),
        value: textOrDash(point?.maskedValue),
        numeric: true,
      },
    ],
  };
}

/**
 * QUALIFICATION lights 2 of the cells. No stage of loss is passed on, so a lost opportunity lights
 * none and its status alone tells the outcome. The currency goes into the label of the amount, not
 * into its value.
 */
export function opportunityCard(
  { customerName, expectedAmountText, opportunity }: OpportunityRecord,
  name: OwnerName,
): RecordCard {
  return {
    title: opportunity.name,
    status: opportunityStageStatus(opportunity.stage),
    tags: [],
    cells: opportunityStageCells(opportunity.stage),
    fields: [
      { label: '所属客户', value: textOrDash(customerName) },
      {
        label: amountLabel(opportunity.currency),
        value: formatAmount(expectedAmountText),
        numeric: true,
      },
      { label: '预计成交', value: textOrDash(opportunity.expectedCloseDate), numeric: true },
      { label: '负责人', value: name(opportunity.ownerUserId) },
    ],
  };
}

/**
 * Deletion outranks disabling: a lead that is both shows the one tag '已删除'.
 */
function leadTags({ deleted, enabled }: LeadRecord['control']): CardTag[] {
  if (deleted) return [{ label: '已删除', tone: 'neutral' }];
  return enabled ? [] : [{ label: '已停用', tone: 'neutral' }];
}
