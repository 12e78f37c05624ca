import { composeFailureText, salesFailureReason } from '../failures/failure-text';
import type { LeadActionFlag, LeadFields, LeadRecord } from './leads';

export interface LeadRowAction {
  danger: boolean;
  key: 'customer' | 'followup' | 'source' | Exclude<LeadActionFlag, 'edit'>;
  label: string;
  /** It changes the lead. */
  mutation: boolean;
}

/** That one file takes */
export const MOST_EXPORTED_LEADS = 5000;

/** Why a lead cannot be maintained; a deleted one has a notice of its own. */
export const LEAD_READ_ONLY_TEXTS: Readonly<Record<string, string>> = Object.freeze({
  DISABLED: '线索已停用，不能维护或写跟进。',
  READ_ONLY: '当前授权为只读，不能维护线索。',
  TERMINAL: '线索已转化或淘汰，不能重开或修改。',
});

const dangerous: readonly string[] = ['delete', 'disable', 'disqualify'];

const mutations = [
  ['assign', '分配'],
  ['transfer', '移交'],
  ['qualify', '确认有效'],
  ['disqualify', '淘汰'],
  ['convert', '转客户'],
  ['share', '授权'],
  ['delete', '删除'],
  ['restore', '恢复'],
  ['enable', '启用'],
  ['disable', '停用'],
] as const;

/** What a person fills in: of this lead, or nothing yet. */
export const leadFieldsOf = (record?: LeadRecord): LeadFields => ({
  companyName: record?.control.companyName ?? '',
  contactName: record?.control.contactName ?? '',
  intention: record?.control.intention ?? '',
  name: record?.lead.name ?? '',
  sourceNote: record?.control.sourceNote ?? '',
});

/** What is wrong with the form, or the empty text. */
export function validateLeadFields(fields: LeadFields): string {
  const { companyName, contactName, intention, name, sourceNote } = fields;
  const length = name.trim().length;
  if (length === 0 || length > 160) return '线索名称需填写1至160个字符。';
  if (companyName.length > 160 || contactName.length > 160) {
    return '企业或联系人名称不能超过160个字符。';
  }
  return intention.length > 1000 || sourceNote.length > 500
    ? '需求摘要最多1000字，来源说明最多500字。'
    : '';
}

export function describeLeadFailure(failure: unknown): string {
  const reason = salesFailureReason(failure);
  return composeFailureText(
    refusalText(reason.status),
    reason,
    '操作未完成，请核对网络、权限及最新状态。',
  );
}

/** Everything that a lead's menu can offer, before the user's grants are looked at. */
export function leadRowActions({ actions, control, lead }: LeadRecord): LeadRowAction[] {
  const open = lead.status === 'NEW' || lead.status === 'QUALIFIED';
  const readings = [
    { key: 'source', label: '查看来源', shown: true },
    { key: 'followup', label: '线索跟进', shown: open && control.enabled && !control.deleted },
    { key: 'customer', label: '查看客户', shown: Boolean(lead.convertedCustomerId) },
  ] as const;
  return [
    ...readings
      .filter(({ shown }) => shown)
      .map(({ key, label }) => ({ danger: false, key, label, mutation: false })),
    ...mutations
      .filter(([key]) => actions[key])
      .map(([key, label]) => ({ danger: dangerous.includes(key), key, label, mutation: true })),
  ];
}

function refusalText(status: number | undefined): string {
  if (status === 409) return '线索或任务状态已变化，请刷新后重新确认。';
  return status === 403 || status === 404 ? '当前对象或权限已变化，请刷新范围后继续。' : '';
}
