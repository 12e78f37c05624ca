/*
 * Holds the wording and the checks around inbound sources, submissions and lead imports, without
 * sending requests. Labels fall back to the code itself, so an unknown code still shows as
 * something. Row actions are derived from the flags and state that a record carries. Validators
 * return the text of the first fault, or an empty text. A refused import file is explained by the
 * most specific clue at hand: first a known refusal text, then the status, and last the general
 * description shared with marketing.
 */
import { fieldsOf } from '@/shared/fields-of';

import { takeOver } from '../client/failure-marks';
import { normalizeRequestError } from '../failures/request-error';
import { definiteFailureStatus } from '../failures/write-outcome';
import type { AcquisitionMode, AcquisitionRecords, InboundSource } from './acquisition-records';
import { describeMarketingFailure } from './marketing-rules';

/** Every code of sources, submissions and imports in the user's words. */
export const ACQUISITION_LABELS: Readonly<Record<string, string>> = Object.freeze({
  PREVIEW: '待确认',
  RUNNING: '执行中',
  DONE: '已完成',
  CANCELLED: '已取消',
  PENDING: '待处理',
  CREATED: '已创建线索',
  LINKED: '已关联',
  REJECTED: '已拒绝',
  VALID: '校验通过',
  FILE_DUPLICATE: '文件内重复',
  CANDIDATES: '存在疑似线索',
  INVALID_FIELDS: '字段或授权依据不合规',
  ORIGIN_EXISTS: '已有原始留资',
  SKIPPED: '已跳过',
  ERROR: '执行失败，可重试',
  CREATE: '创建线索',
  LINK_LEAD: '关联线索',
  LINK_CUSTOMER: '关联客户',
  REJECT: '拒绝',
  SKIP: '跳过',
  CUSTOMER_SUBMITTED: '客户主动提交',
  PLATFORM_AUTHORIZED: '平台授权',
  MANUAL_ENTRY: '人工授权录入',
});

const LEAD_IMPORT_FIELD_LABELS: Readonly<Record<string, string>> = Object.freeze({
  name: '潜在需求名称（必填）',
  companyName: '公司',
  contactName: '联系人',
  mobile: '手机号',
  email: '邮箱',
  intention: '需求说明',
  sourceNote: '来源说明',
  consentBasis: '授权依据',
  consentReference: '授权凭据',
  consentVersion: '告知版本',
  sourceCode: '原始接入编号',
  formCode: '原始表单编号',
  externalSubmissionId: '原始提交标识',
  occurredAt: '发生时间（ISO8601）',
  consentAt: '同意时间（ISO8601）',
});

/**
 * `key` names the action for the caller and `label` is what the user reads; the label may change
 * with the record's state while the key stays.
 */
export interface AcquisitionRowAction {
  danger?: boolean;
  key: string;
  label: string;
}

/**
 * `forms` is the raw text as typed. `splitFormCodes` turns it into the list of codes that
 * `InboundSourceBody` carries.
 */
export interface InboundSourceInput {
  code: string;
  dailyLimit: number;
  /** Form codes, separated by commas or lines. */
  forms: string;
  name: string;
  ownerUserId: string;
  principalUserId: string;
}

/**
 * Also used as a key of `FILE_REFUSALS`, so a failure that already carries this sentence is
 * recognised just like the English text.
 */
const EXTERNAL_LINKS =
  '文件包含外部工作簿引用或不支持的链接，请移除后重试；普通邮箱和网页超链接可以保留。';
const FILE_SIZE = '文件为空或超过5MiB，请检查文件大小。';

/** What the service says of a file that it refuses, in the user's words. */
export const FILE_REFUSALS: Readonly<Record<string, string>> = Object.freeze({
  'External workbook relationships rejected': EXTERNAL_LINKS,
  [EXTERNAL_LINKS]: EXTERNAL_LINKS,
  'Formula cells rejected': '文件含公式，请将公式粘贴为值后再选择文件。',
  'CSV must be UTF-8': 'CSV编码不正确，请保存为UTF-8 CSV后重试。',
  'Invalid data-only XLSX workbook': '无法读取此XLSX，请使用标准模板保存为.xlsx后重试。',
  'First worksheet missing': '文件没有可读取的第一工作表，请使用标准模板。',
  'Unsupported workbook package':
    '文件含宏、嵌入对象或不支持的工作簿结构，请另存为仅含数据的XLSX。',
  'Workbook expansion limit exceeded': '文件解压后超过限制，请拆分文件后重试。',
  'Invalid field mapping': '字段映射不正确：名称必须映射，且不同字段不能使用同一列。',
  'Empty or duplicate headers': '表头包含空列名或重复列名，请修改后重新选择文件。',
  'No data rows': '文件没有数据行，请在表头下填写线索资料。',
  'File exceeds size limit': FILE_SIZE,
  'File must contain 1 byte to 5 MiB': FILE_SIZE,
  'Too many rows': '文件超过5000行，请拆分后重试。',
  'Cell too long': '单元格内容超过2000字，请缩短内容。',
  'Invalid row or column count': '文件行数或列数不符合要求，最多5000条数据、30列。',
});

/**
 * Null, undefined and an empty code give a dash. An unknown code such as 'NEW_ONE' is returned
 * unchanged.
 */
export function acquisitionLabel(code: null | string | undefined): string {
  if (!code) return '—';
  return labelIn(ACQUISITION_LABELS, code);
}

export function leadImportFieldLabel(key: string): string {
  return labelIn(LEAD_IMPORT_FIELD_LABELS, key);
}

/**
 * The mapped type gives each function the record type of its own mode. An action that does not
 * apply is left as false in the list, and `acquisitionRowActions` drops it.
 */
const rowActions: {
  [M in AcquisitionMode]: (record: AcquisitionRecords[M]) => (AcquisitionRowAction | false)[];
} = {
  imports: ({ canCancel, canExecute, canPurge, canRetry, state }) => [
    { key: 'report', label: '下载脱敏报告' },
    canExecute && {
      key: 'execute',
      label: state === 'RUNNING' ? '继续执行（最多100行）' : '确认执行（最多100行）',
    },
    canCancel && { danger: true, key: 'cancel', label: '取消未执行行' },
    canRetry && { key: 'retry', label: '准备重试失败行' },
    canPurge && { danger: true, key: 'purge', label: '清理加密输入' },
  ],
  inbound: ({ canResolve, canReveal }) => [
    canResolve && { key: 'resolve', label: '处理留资' },
    canReveal && { key: 'reveal', label: '查看授权资料' },
  ],
  // The guide is offered whatever the flags say. With `manage`, one 'state' action covers both
  // directions and is marked dangerous only when it would switch the source off; the forms entry
  // also needs the source enabled.
  sources: ({ enabled, manage }: InboundSource) => [
    { key: 'guide', label: '接入说明（含API规范）' },
    manage && { danger: enabled, key: 'state', label: enabled ? '停用' : '启用' },
    manage && enabled && { key: 'forms', label: '公开表单与入口' },
  ],
};

/** What may be done with a record besides looking at it. */
export function acquisitionRowActions<M extends AcquisitionMode>(
  mode: M,
  record: AcquisitionRecords[M],
): AcquisitionRowAction[] {
  // `flatMap` removes an empty array from the result, so [guide, false, forms] becomes [guide,
  // forms].
  return rowActions[mode](record).flatMap((action) => action || []);
}

/** Fields that a column of the file is named after. */
export function autoMapImportColumns(
  headers: readonly string[],
  columns: readonly string[],
): Record<string, string> {
  // The match is exact, including case, so each field found maps to a header of the same name.
  // Fields without such a header are left out instead of being set to an empty text.
  return Object.fromEntries(
    columns.filter((key) => headers.includes(key)).map((key) => [key, key]),
  );
}

/**
 * Blank pieces vanish: 'booth，talk\ndemo,' splits into four pieces and yields three codes.
 * Trimming also removes the carriage return of a Windows line break. Duplicates are kept for the
 * validator to find.
 */
export function splitFormCodes(text: string): string[] {
  return text
    .split(/[,，\n]/)
    .map((code) => code.trim())
    .filter(Boolean);
}

/** What is wrong with the form of a source, or the empty text. */
export function validateInboundSourceForm(form: InboundSourceInput): string {
  const { code, dailyLimit, name, ownerUserId, principalUserId } = form;
  // The source's own code allows lower-case letters only, while the form codes further down may
  // contain capitals.
  if (!/^[a-z0-9_.:-]{1,80}$/.test(code)) return '接入编号仅限小写字母、数字及 _.:-';
  if (!name.trim() || name.length > 160 || !ownerUserId || !principalUserId) {
    return '请填写名称并选择有效负责人和接入身份';
  }
  const codes = splitFormCodes(form.forms);
  // A set drops repeats, so a smaller size means a duplicate: 'booth,booth' gives two codes but a
  // set of one. The comparison is case-sensitive.
  const fits = codes.length > 0 && codes.length <= 20 && new Set(codes).size === codes.length;
  if (!fits || !codes.every((formCode) => /^[A-Za-z0-9_.:-]{1,80}$/.test(formCode))) {
    return '填写1至20个不重复的表单编号，以逗号分隔';
  }
  // `Number.isInteger` refuses fractions and NaN, so a cleared number field does not pass.
  const limited = Number.isInteger(dailyLimit) && dailyLimit >= 1 && dailyLimit <= 10_000;
  return limited ? '' : '每日限额为1至10000的整数';
}

/** What is wrong with a decision on a submission or an import row, or the empty text. */
export function validateAcquisitionDecision(
  action: string,
  target: string,
  reason: string,
): string {
  // Blanks around the reason do not count, neither towards the minimum of one character nor
  // towards the limit of 500.
  const length = reason.trim().length;
  if (length === 0 || length > 500) return '请填写500字以内的处理依据';
  // Only the two linking actions need a target; creating, rejecting and skipping pass with an
  // empty one.
  const linking = action === 'LINK_LEAD' || action === 'LINK_CUSTOMER';
  return linking && !target ? '请选择当前具有维护权限的目标' : '';
}

/** Why an import file was not taken. */
export function describeLeadImportFileFailure(failure: unknown): string {
  // Runs before any of the returns below, so it is called whichever explanation is chosen.
  takeOver(failure);
  // `Object.hasOwn` keeps a text such as 'constructor' from matching something inherited. The
  // texts come before the status because many different refusals share the status 400.
  const known = refusalTexts(failure).find((text) => Object.hasOwn(FILE_REFUSALS, text));
  if (known) return FILE_REFUSALS[known] ?? '';
  if (normalizeRequestError(failure).status === 413) return '文件过大，请使用不超过5MiB的文件。';
  if (definiteFailureStatus(failure) === 400) {
    return '文件内容或字段映射不符合要求，请使用模板并检查文件。';
  }
  return describeMarketingFailure(failure);
}

/** The request client throws the answer's body itself; an error of the network has none. */
function refusalTexts(failure: unknown): string[] {
  const { detail, message, response } = fieldsOf(failure);
  const body = fieldsOf(fieldsOf(response).data);
  // The answer's body goes before the failure's own texts, so that a general message on the error
  // does not hide what the service said. Values that are not text are dropped.
  return [body.detail, body.message, detail, message].filter((text) => typeof text === 'string');
}

/**
 * An inherited name such as 'toString' is not taken for a label, and an empty label falls back to
 * the code as well.
 */
function labelIn(labels: Readonly<Record<string, string>>, code: string): string {
  return (Object.hasOwn(labels, code) && labels[code]) || code;
}
