/*
 * Decides which buttons stand at the foot of a lead, customer or opportunity card. A button
 * generally needs both sides to agree: the record's state and flags, and the rights of the page,
 * where a missing right counts as refused. The order of the returned arrays carries meaning, since
 * the first button is the primary one.
 */
import type { CustomerRecord } from '@/api/sales/customer-records';
import type { LeadRecord } from '@/api/sales/leads';
import type { OpportunityRecord } from '@/api/sales/opportunity-records';
import type { MobileIconName } from '@/components/mobile/icons/icon-paths';

import { opportunityStageLabel } from './opportunity-stages';

/** What the page lets the signed-in user do or open. */
export interface SalesPageRights {
  /** Work the public pool */
  claim?: boolean;
  /** Open the customer-operations page */
  collaboration?: boolean;
  contacts?: boolean;
  customers?: boolean;
  /** Write follow-ups */
  followUp?: boolean;
  opportunities?: boolean;
}

/** A button at the foot of a card; the first one is the primary. */
export interface RecordQuickAction {
  ariaLabel: string;
  icon: MobileIconName;
  key: 'claim' | 'complete' | 'convert' | 'customer' | 'follow' | 'stage';
  label: string;
}

export function followUpQuickAction(name: string): RecordQuickAction {
  return { key: 'follow', label: '跟进', icon: 'follow', ariaLabel: `跟进：${name}` };
}

export function leadQuickActions(
  { actions, control, lead }: LeadRecord,
  rights: SalesPageRights,
): RecordQuickAction[] {
  if (control.deleted) return [];
  // Prepared before the switch because two statuses share it: alone for NEW, and behind the
  // conversion for QUALIFIED.
  const follow = rights.followUp && actions.edit ? [followUpQuickAction(lead.name)] : [];
  switch (lead.status) {
    case 'CONVERTED': {
      // Needs the customer's id as well as the right to open customers; no follow-up takes its
      // place.
      if (!lead.convertedCustomerId || !rights.customers) return [];
      const ariaLabel = `查看客户（由线索转成）：${lead.name}`;
      return [{ key: 'customer', label: '查看客户', icon: 'building', ariaLabel }];
    }
    case 'NEW': {
      return follow;
    }
    case 'QUALIFIED': {
      if (!actions.convert) return follow;
      const ariaLabel = `转客户：${lead.name}`;
      return [{ key: 'convert', label: '转客户', icon: 'transfer', ariaLabel }, ...follow];
    }
    default: {
      return [];
    }
  }
}

/** Whether the user may write a follow-up of this customer. */
export function canFollowUpCustomer(
  { access, customer, inPool }: CustomerRecord,
  { followUp }: SalesPageRights,
): boolean {
  // The comparison with true turns a missing right into false, as the return type wants a boolean.
  // Pool customers and those that are not ACTIVE are refused even when they can be edited.
  return followUp === true && access.canEdit && !inPool && customer.status === 'ACTIVE';
}

export function customerQuickAction(
  record: CustomerRecord,
  rights: SalesPageRights,
): RecordQuickAction | undefined {
  const { actions, customer, inPool } = record;
  // The pool is settled first and returns in either case, so a customer in it never reaches the
  // follow-up below.
  if (inPool) {
    if (!actions.claim || !rights.claim) return undefined;
    const ariaLabel = `领取该公海客户：${customer.name}`;
    return { key: 'claim', label: '领取', icon: 'hand', ariaLabel };
  }
  return canFollowUpCustomer(record, rights) ? followUpQuickAction(customer.name) : undefined;
}

export function opportunityQuickActions(
  { availableStages, canEdit, opportunity }: OpportunityRecord,
  rights: SalesPageRights,
): RecordQuickAction[] {
  if (!canEdit) return [];
  // PROPOSAL and LOST join to '方案报价或已失单'. With no stages the text is empty, and that emptiness is
  // what drops the stage button below, leaving the follow-up as primary if it is allowed.
  const next = availableStages.map(opportunityStageLabel).join('或');
  const ariaLabel = `推进到下一阶段：${next}`;
  return [
    ...(next ? [{ key: 'stage', label: '推进', icon: 'chevrons-right', ariaLabel } as const] : []),
    ...(rights.followUp ? [followUpQuickAction(opportunity.name)] : []),
  ];
}
