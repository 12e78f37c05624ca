/*
 * Turns the approval gate sent by the service into plain texts that a dialog can show, and tells
 * whether the user may decide it. Normalizing comes first: it fills gaps from the prepared
 * mutation and trims, so that a missing value and a blank one both end up as an empty text. The
 * decidable check relies on that and merely tests for non-empty texts. Field values pass through a
 * chain that hides, words, labels and shortens them. The label functions work on the normalized
 * domain and operation and share one lookup. Nothing here keeps state.
 */
import type { CommanderSession, WriteApprovalGate } from '@/api/agent/commander';

/** A write that waits for the user, in words. */
export interface ApprovalGate {
  actionFingerprint: string;
  domain: string;
  entityType: string;
  fieldEntries: { label: string; value: string }[];
  gateId: string;
  operation: string;
  reason: string;
  summary: string;
}

/**
 * Counts entries that are left after hidden and empty ones are gone, so those use up no places.
 */
const MOST_ENTRIES = 8;
const LONGEST_VALUE = 160;

/**
 * Keys must be lower case, because domainLabel lowers its input before looking it up. The
 * operation labels below need upper-case keys for the same reason.
 */
const DOMAIN_LABELS: Readonly<Record<string, string>> = {
  analytics: '经营分析',
  bi: '经营分析',
  channel: '客户沟通',
  office: '办公协作',
  project: '项目协作',
  sales: '销售管理',
  workflow: '审批流',
};

const OPERATION_LABELS: Readonly<Record<string, string>> = {
  CREATE_DRAFT: '新建业务草稿',
  UPDATE_DRAFT: '修改既有记录草稿',
};

/** Numbers of records say nothing to a reader. */
const APPROVAL_HIDDEN_KEYS: ReadonlySet<string> = new Set([
  'accountId',
  'contactId',
  'contractId',
  'customerId',
  'id',
  'leadId',
  'opportunityId',
  'recordId',
  'requestId',
  'snapshotId',
  'subjectId',
  'targetId',
  'templateId',
]);

const APPROVAL_FIELD_LABELS: Readonly<Record<string, string>> = {
  amount: '金额',
  businessRole: '职务/角色',
  cellphone: '手机号',
  companyName: '企业名称',
  contactEmail: '联系人邮箱',
  contactMobile: '联系人手机',
  contactName: '联系人',
  contactPhone: '联系人电话',
  currency: '币种',
  customerName: '客户名称',
  description: '说明',
  displayName: '联系人姓名',
  documentTitle: '文档标题',
  douyin: '抖音',
  dueAt: '截止时间',
  email: '电子邮箱',
  expectedCloseDate: '预计成交日',
  format: '导出格式',
  generationNote: '编制说明',
  includeDocx: '附带Word确认书',
  includeXlsx: '生成Excel表格',
  leadName: '线索名称',
  mobile: '手机号',
  name: '名称',
  notes: '编制与核实说明',
  pendingHypothesesAndActions: '待确认问题与风险',
  phone: '联系电话',
  primary: '设为主项',
  priority: '优先级',
  quotationTitle: '报价单标题',
  reason: '原因说明',
  remark: '备注',
  stage: '商机阶段',
  stageCode: '目标阶段',
  status: '状态',
  supplementalVerifiedNotes: '已核实需求要点',
  title: '标题',
  type: '联系方式类型',
  validUntil: '报价有效期',
  value: '联系方式内容',
  wechat: '微信',
  wecom: '企业微信',
};

export function normalizeWriteApprovalGate(
  gate: null | undefined | WriteApprovalGate,
): ApprovalGate | undefined {
  if (!gate) return undefined;
  const { mutation } = gate;
  // An empty fields object counts as missing here. With ?? alone, {} on the gate would win over
  // the mutation's fields and the user would see no entries.
  const hasFields = Object.keys(gate.fields ?? {}).length > 0;
  return {
    actionFingerprint: textOf(gate.actionFingerprint),
    domain: textOf(gate.domain ?? mutation?.domain),
    entityType: textOf(gate.entityType ?? mutation?.entityType),
    fieldEntries: approvalFieldEntries(hasFields ? gate.fields : mutation?.fields),
    gateId: textOf(gate.gateId),
    operation: textOf(gate.operation ?? mutation?.operation),
    reason: textOf(gate.reason),
    summary: textOf(gate.summary ?? mutation?.summary),
  };
}

/** Whether the user can decide it now, knowing what it is. */
export function isDecidable(
  gate: ApprovalGate | undefined,
  status: CommanderSession['status'] | undefined,
): boolean {
  if (!gate || status !== 'WAITING_WRITE_APPROVAL') return false;
  const { actionFingerprint, domain, entityType, gateId, summary } = gate;
  // Relies on textOf having trimmed these: a blank fingerprint is already an empty text and makes
  // the gate undecidable. Operation and reason may be empty, since operationLabel has a wording
  // for a missing operation.
  return [gateId, actionFingerprint, summary, domain, entityType].every(Boolean);
}

export function domainLabel(domain: string): string {
  // An unknown domain is shown as it was given, not in lower case. The || is needed because a
  // missing domain arrives as an empty text, which ?? would let through.
  return ownLabel(DOMAIN_LABELS, domain.toLowerCase()) ?? (domain || '未指定模块');
}

export function operationLabel(operation: string): string {
  return ownLabel(OPERATION_LABELS, operation.toUpperCase()) ?? (operation || '草稿写入');
}

function approvalFieldEntries(fields: unknown): ApprovalGate['fieldEntries'] {
  // Fields come from the service untyped, so anything that is not an object gives no entries
  // instead of throwing.
  if (typeof fields !== 'object' || fields === null) return [];
  return Object.entries(fields)
    .flatMap(([key, value]) => {
      // The test below is on the worded value, not the raw one. So false is shown as 否 and 0 as
      // "0", while null and blank texts disappear.
      const shown = key && !APPROVAL_HIDDEN_KEYS.has(key) ? valueText(value) : '';
      const label = ownLabel(APPROVAL_FIELD_LABELS, key) ?? key;
      return shown ? [{ label, value: shown.slice(0, LONGEST_VALUE) }] : [];
    })
    .slice(0, MOST_ENTRIES);
}

function valueText(value: unknown): string {
  if (value === undefined || value === null) return '';
  if (typeof value === 'boolean') return value ? '是' : '否';
  if (typeof value === 'string') return value.trim();
  // JSON.stringify gives undefined for a function or a symbol, hence the empty text.
  return JSON.stringify(value) ?? '';
}

function ownLabel(labels: Readonly<Record<string, string>>, key: string): string | undefined {
  // Looks at own keys only. A field named "constructor" would otherwise find the inherited
  // function instead of a label.
  return Object.hasOwn(labels, key) ? labels[key] : undefined;
}

function textOf(value: unknown): string {
  return String(value ?? '').trim();
}
