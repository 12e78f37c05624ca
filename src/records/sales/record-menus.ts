/*
 * Builds the menus behind the records as lists of pairs, a condition and the entry it admits. The
 * function menu drops the pairs whose condition fails and keeps the written order, so moving a
 * line moves the entry. Conditions mix the record's own flags with the rights of the page; some
 * entries are offered but disabled, with a hint to use a computer.
 */
import type { ContactRecord } from '@/api/sales/contact-records';
import type { CustomerRecord } from '@/api/sales/customer-records';
import type { LeadRecord } from '@/api/sales/leads';
import type { OpportunityRecord } from '@/api/sales/opportunity-records';

import type { RecordMenuAction } from '../mobile/list/record-card';
import type { SalesPageRights } from './record-actions';

const DESKTOP_ONLY_HINT = '请在电脑上办理';

/**
 * Spread into an entry to keep it visible but out of use. The condition still applies: a user
 * without the right does not see it at all.
 */
const onDesktop = { disabled: true, hint: DESKTOP_ONLY_HINT };

export function leadMenuActions(
  { actions, lead }: LeadRecord,
  rights: SalesPageRights,
): RecordMenuAction[] {
  // The id is a string, while a condition must be a boolean or undefined, hence the conversion.
  const customer = Boolean(lead.convertedCustomerId && rights.customers);
  // restore sits in the danger group beside delete but sets danger to false for itself. History
  // has no condition, so the menu of a lead is never empty.
  return menu(
    [actions.qualify, { key: 'qualify', label: '确认有效线索' }],
    [actions.convert, { key: 'convert', label: '转为客户' }],
    [actions.enable, { key: 'enable', label: '启用' }],
    [actions.disable, { key: 'disable', label: '停用', danger: true }],
    [actions.assign, { key: 'assign', label: '分配', ...onDesktop }],
    [actions.transfer, { key: 'transfer', label: '转交', ...onDesktop }],
    [actions.share, { key: 'share', label: '共享', ...onDesktop }],
    [customer, { key: 'customer', label: '查看客户', group: 'related' }],
    [true, { key: 'history', label: '归属历史', group: 'history' }],
    [actions.disqualify, { key: 'disqualify', label: '淘汰线索', group: 'danger' }],
    [actions.delete, { key: 'delete', label: '删除', group: 'danger' }],
    [actions.restore, { key: 'restore', label: '恢复', group: 'danger', danger: false }],
  );
}

export function customerMenuActions(
  { actions, inPool }: CustomerRecord,
  rights: SalesPageRights,
): RecordMenuAction[] {
  const { assign, manage, merge, release, transfer, view } = actions;
  // With the customer-operations page at hand, ownership and sharing are handled there.
  const here = !rights.collaboration;
  // One entry stands in for assign, transfer, share and release, so any one of those flags is
  // enough. A customer in the pool gets neither this nor the four. Merging is not part of the
  // exchange and depends on its own flag in both cases.
  const collab = !here && !inPool && (assign || transfer || manage || release);
  return menu(
    [here && assign, { key: 'assign', label: '分配', ...onDesktop }],
    [here && transfer, { key: 'transfer', label: '转交', ...onDesktop }],
    [here && manage, { key: 'share', label: '共享', ...onDesktop }],
    [merge, { key: 'merge', label: '合并', danger: true, ...onDesktop }],
    [view && rights.contacts, { key: 'contacts', label: '联系人', group: 'related' }],
    [view && rights.opportunities, { key: 'opportunities', label: '商机', group: 'related' }],
    [collab, { key: 'collab', label: '协作与公海', group: 'related' }],
    [manage, { key: 'history', label: '管理历史', group: 'history' }],
    [here && release, { key: 'release', label: '释放到公海', group: 'danger', ...onDesktop }],
  );
}

export function contactMenuActions({ canEdit, contact }: ContactRecord): RecordMenuAction[] {
  // A contact that is not ACTIVE gets an empty menu. An active primary contact can be deactivated
  // but not made primary again.
  const editable = canEdit && contact.status === 'ACTIVE';
  return menu(
    [editable && !contact.primary, { key: 'primary', label: '设为主联系人' }],
    [editable, { key: 'deactivate', label: '停用', group: 'danger' }],
  );
}

export function opportunityMenuActions(
  { canEdit }: OpportunityRecord,
  rights: SalesPageRights,
): RecordMenuAction[] {
  // Following up takes the page's right on top of canEdit; without canEdit just the history
  // remains.
  return menu(
    [canEdit && rights.followUp, { key: 'follow', label: '写跟进' }],
    [canEdit, { key: 'edit', label: '编辑' }],
    [true, { key: 'history', label: '阶段历史', group: 'history' }],
  );
}

function menu(...entries: [offered: boolean | undefined, RecordMenuAction][]): RecordMenuAction[] {
  // A condition left undefined drops its entry as false does, so optional rights and flags can be
  // passed without a default.
  return entries.filter(([offered]) => offered).map(([, action]) => action);
}
