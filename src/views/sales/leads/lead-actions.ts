import type { ShareAccess } from '@/api/sales/customer-access';
import { leadRowActions } from '@/api/sales/lead-rules';
import type { LeadRowAction } from '@/api/sales/lead-rules';
import type { LeadManagementAction, LeadRecord } from '@/api/sales/leads';
import { named } from '@/shared/named';

/** What the dialog of one lead can be about; the conversion has a dialog of its own. */
export type LeadDialogAction =
  'revoke' | Exclude<LeadRowAction['key'], 'convert' | 'customer' | 'followup'>;

export const LEAD_DIALOG_TITLES: Readonly<Record<LeadDialogAction, string>> = Object.freeze({
  assign: '分配负责人',
  delete: '确认管理操作',
  disable: '确认管理操作',
  disqualify: '淘汰线索',
  enable: '确认管理操作',
  qualify: '确认有效线索',
  restore: '确认管理操作',
  revoke: '撤销授权',
  share: '线索授权',
  source: '来源与入口说明',
  transfer: '移交负责人',
});

export const MANAGEMENT_ACTIONS: Readonly<Partial<Record<string, LeadManagementAction>>> =
  Object.freeze({ delete: 'DELETE', disable: 'DISABLE', enable: 'ENABLE', restore: 'RESTORE' });

const SWITCH_TEXT = '启停只改变管理状态，不重开已转化或淘汰线索。';
const MANAGEMENT_TEXTS: Readonly<Record<LeadManagementAction, string>> = {
  DELETE: '删除后可在保留期内恢复（保留期由系统管理员设置），不删除客户、消息或历史。',
  DISABLE: SWITCH_TEXT,
  ENABLE: SWITCH_TEXT,
  RESTORE: '恢复后仍保持原业务和启停状态。',
};

export interface LeadDialogInputs {
  access: ShareAccess;
  memberId: string;
  reason: string;
}

export function changesOwner(
  action: LeadDialogAction | undefined,
): action is 'assign' | 'transfer' {
  return action === 'assign' || action === 'transfer';
}

export function asksMember(action: LeadDialogAction | undefined): boolean {
  return changesOwner(action) || action === 'share';
}

/** What the dialog asks, in words. */
export function leadQuestion(action: LeadDialogAction, name: string): string {
  const management = MANAGEMENT_ACTIONS[action];
  if (management) return `对象：${named(name)}。${MANAGEMENT_TEXTS[management]}`;
  if (action === 'qualify') return `确认对“${named(name)}”执行有效确认？`;
  return action === 'disqualify' ? `确认对“${named(name)}”执行淘汰？` : '';
}

export const OUTDATED_TEXT = '线索已由他人处理或权限已变化，不能再执行此操作。';

/** The dialogs that the lead as it is now allows. What is shared can be taken back. */
export function leadDialogSteps(record: LeadRecord): { key: LeadDialogAction }[] {
  return leadRowActions(record).flatMap(({ key }): { key: LeadDialogAction }[] => {
    if (key === 'convert' || key === 'customer' || key === 'followup') return [];
    return key === 'share' ? [{ key }, { key: 'revoke' }] : [{ key }];
  });
}

/** Whether the lead as it is now shows that the step of the dialog was done. */
export function isLeadStepDone(action: LeadDialogAction, { control, lead }: LeadRecord): boolean {
  if (action === 'qualify') return lead.status === 'QUALIFIED';
  if (action === 'disqualify') return lead.status === 'DISQUALIFIED';
  if (action === 'delete' || action === 'restore') return control.deleted === (action === 'delete');
  if (action === 'enable' || action === 'disable') return control.enabled === (action === 'enable');
  return false;
}

/** The menu of a lead, without what the user may not do or open. */
export function visibleLeadActions(
  record: LeadRecord,
  rights: { customers: boolean; followUps: boolean; writes: boolean },
): LeadRowAction[] {
  return leadRowActions(record).filter(({ key, mutation }) => {
    if (mutation) return rights.writes;
    if (key === 'followup') return rights.followUps;
    return key !== 'customer' || rights.customers;
  });
}
