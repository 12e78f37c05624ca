/*
 * Decides what the menu of a customer offers and whether the text typed for an action or a name is
 * acceptable. One table maps flags to actions and sets their order, and a second one supplies the
 * labels. The validators return the message to show, with the empty text for a pass. All of it
 * works on its arguments and fixed tables, without requests.
 */
import type { CustomerActionFlags, CustomerRecord, CustomerWriteAction } from './customer-records';

export type CustomerRecordAction =
  | 'COLLABORATION'
  | 'CONTACTS'
  | 'FOLLOWUP'
  | 'HISTORY'
  | 'OPPORTUNITIES'
  | 'SOURCE'
  | CustomerWriteAction;

/**
 * The `Record` over the whole union makes the compiler refuse an action without a label. `offers`
 * has no such check: an action missing there simply never appears in the menu.
 */
export const CUSTOMER_ACTION_LABELS: Readonly<Record<CustomerRecordAction, string>> = Object.freeze(
  {
    ASSIGN: '分配',
    TRANSFER: '移交',
    SHARE: '授权共享',
    REVOKE: '撤销共享',
    HISTORY: '管理历史',
    RELEASE: '释放到公海',
    RECYCLE: '回收到公海',
    CLAIM: '领取',
    MERGE: '合并',
    SOURCE: '查看来源',
    COLLABORATION: '协作',
    CONTACTS: '联系人',
    FOLLOWUP: '跟进',
    OPPORTUNITIES: '商机',
  },
);

/** The flag that offers each action, in the order of the menu. */
const offers: readonly [CustomerRecordAction, keyof CustomerActionFlags][] = [
  ['ASSIGN', 'assign'],
  ['TRANSFER', 'transfer'],
  ['SHARE', 'manage'],
  ['REVOKE', 'manage'],
  ['HISTORY', 'manage'],
  ['RELEASE', 'release'],
  ['RECYCLE', 'recycle'],
  ['CLAIM', 'claim'],
  ['MERGE', 'merge'],
  ['SOURCE', 'view'],
  ['COLLABORATION', 'view'],
  ['CONTACTS', 'view'],
  ['FOLLOWUP', 'view'],
  ['OPPORTUNITIES', 'view'],
];

/** What takes something from people, and is red wherever it is offered. */
export const DANGEROUS_CUSTOMER_ACTIONS: readonly CustomerRecordAction[] = [
  'MERGE',
  'RECYCLE',
  'RELEASE',
  'REVOKE',
];

export const REASON_TOO_SHORT_TEXT = '原因至少填写 2 个字。';
/**
 * This differs from the dangerous actions: TRANSFER needs a reason without being red, and REVOKE
 * is red without needing one.
 */
const reasonRequired: readonly CustomerRecordAction[] = ['MERGE', 'RECYCLE', 'RELEASE', 'TRANSFER'];

export function customerRecordActions(
  record: Pick<CustomerRecord, 'actions'>,
): { key: CustomerRecordAction; label: string }[] {
  // Filtering keeps the order of the table, and one flag can bring several entries: `view` alone
  // gives five.
  return offers
    .filter(([, flag]) => record.actions[flag])
    .map(([key]) => ({ key, label: CUSTOMER_ACTION_LABELS[key] }));
}

export function isReasonRequiredAction(action: CustomerRecordAction): boolean {
  return reasonRequired.includes(action);
}

/** An empty reason passes: the screens ask for one on their own. */
export function validateActionReason(action: CustomerRecordAction, reason: string): string {
  // Only a trimmed length of exactly 1 fails. A reason of nothing but spaces trims to 0 and passes
  // like an empty one.
  return isReasonRequiredAction(action) && reason.trim().length === 1 ? REASON_TOO_SHORT_TEXT : '';
}

export function validateCustomerName(name: string): string {
  const { length } = name.trim();
  if (length === 0) return '客户名称必填。';
  return length > 160 ? '客户名称不能超过160字。' : '';
}

/** Duplicates often share their name: their numbers tell them apart. */
export function mergeTargetOptions(
  targets: readonly { customerNumber?: string; id: string; name: string }[],
) {
  // All names are counted before a label is built, since a later target can make an earlier name
  // ambiguous. Two targets named A, one numbered 7 and one without a number, become "A · 7" and "A
  // · 未编号", while a single B stays "B".
  const bearers = new Map<string, number>();
  for (const { name } of targets) bearers.set(name, (bearers.get(name) ?? 0) + 1);
  return targets.map(({ customerNumber, id, name }) => ({
    label: bearers.get(name) === 1 ? name : `${name} · ${customerNumber || '未编号'}`,
    value: id,
  }));
}
