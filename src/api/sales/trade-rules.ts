/*
 * Holds the labels, status lists and form fields of the five record kinds, as constants built once
 * when the module loads. Small builders near the middle turn label tables into options and short
 * calls into field schemas, which form validation then walks in order. The functions at the end
 * read the same tables to name a record's status and to explain why nothing can be created.
 */
import { labelOptions } from '@/shared/label-options';

import type {
  ApprovedRecordStatus,
  BusinessRecord,
  BusinessRecordKind,
  ProductAvailability,
  ProductStatus,
  VisitStatus,
} from './trade-records';

export interface TradeOption {
  label: string;
  value: string;
}

/** One field of a kind's record form. A select without options takes them from the service. */
export interface TradeFieldSchema {
  /** Set on create, never sent again */
  immutable: boolean;
  /**
   * Validation reads the form's text under this key, so it has to match the name used in the form.
   */
  key: string;
  /**
   * Also goes into validation messages, such as 请填写合同名称。
   */
  label: string;
  /** In characters */
  max?: number;
  options?: readonly TradeOption[];
  /**
   * A text of blanks alone counts as missing.
   */
  required: boolean;
  type?: 'date' | 'datetime-local' | 'select' | 'textarea';
}

/** Who has neither is told the number of a contract alone. */
export const CONTRACT_PAGES: readonly string[] = ['/sales/commercial', '/sales/invoices'];

/**
 * With a union of codes the compiler demands a label for each one. With the default any key is
 * accepted, so a lookup by an unknown code compiles and yields undefined at run time.
 */
type Labels<Code extends string = string> = Readonly<Record<Code, string>>;

export const TRADE_KIND_LABELS: Labels<BusinessRecordKind> = Object.freeze({
  products: '产品',
  contracts: '合同',
  payments: '回款',
  invoices: '发票',
  visits: '客户回访',
});

export const TRADE_KIND_DESCRIPTIONS: Labels<BusinessRecordKind> = Object.freeze({
  products:
    '维护销售产品、标准价格和有效期，为合同明细提供选用依据；历史合同保留成交时的产品与价格快照。',
  contracts:
    '以客户和产品明细建立交易约定，维护合同草稿并提交审批；审批已通过的合同是回款计划、收款和开票申请的业务依据。',
  payments:
    '针对审批已通过的合同登记实际收款，提交审批后计入回款事实；收款记录与开票申请分别管理，不将开票视为收款。',
  invoices:
    '依据审批已通过的合同和客户抬头创建开票申请，经审批后登记实际票号；这里管理业务记录，不直接开具税务发票，也不代替收款。',
  visits:
    '安排客户回访，记录服务结果、满意度与后续联系；完成后沉淀客户跟进记录。回访方式仅作记录，不自动拨号或发送平台消息。',
});

/**
 * Shared by contracts, payments and invoices.
 */
const TRADE_STATUS_LABELS: Labels<ApprovedRecordStatus> = Object.freeze({
  DRAFT: '草稿',
  PENDING_APPROVAL: '审批中',
  APPROVED: '已通过',
  REJECTED: '已驳回',
  VOIDED: '已作废',
});

const PRODUCT_STATUS_LABELS: Labels<ProductStatus> = { ACTIVE: '有效', INACTIVE: '已停用' };
const VISIT_STATUS_LABELS: Labels<VisitStatus> = {
  PLANNED: '待回访',
  COMPLETED: '已完成',
  CANCELLED: '已取消',
};

/**
 * Not the stored status: an ACTIVE product can still be outside its dates, which is what 未生效 and
 * 已过期 tell apart.
 */
export const PRODUCT_AVAILABILITY_LABELS: Labels<ProductAvailability> = Object.freeze({
  AVAILABLE: '可选用',
  NOT_STARTED: '未生效',
  EXPIRED: '已过期',
  INACTIVE: '已停用',
});

/**
 * The order here is the order of the choices in the visit form, which is built from this table.
 */
export const VISIT_METHOD_LABELS: Labels = Object.freeze({
  PHONE: '电话',
  IN_PERSON: '面访',
  EMAIL: '邮件',
  SMS: '短信',
  WECHAT: '微信',
  WECOM: '企业微信',
  DOUYIN: '抖音',
  OTHER: '其他',
});

export const VISIT_SATISFACTION_LABELS: Labels = Object.freeze({
  VERY_SATISFIED: '非常满意',
  SATISFIED: '满意',
  NEUTRAL: '一般',
  DISSATISFIED: '不满意',
  VERY_DISSATISFIED: '非常不满意',
});

/** Whoever was not asked is not counted among those who said something. */
export const VISIT_SATISFACTION_OPTIONS = [
  { label: '未询问', value: '' },
  ...labelOptions(VISIT_SATISFACTION_LABELS),
];

/**
 * Wider than `BusinessRecordAction`: HISTORY, APPROVAL, PLAN_EDIT and PLAN_VOID are no record
 * actions, hence the open key type.
 */
export const TRADE_ACTION_LABELS: Labels = Object.freeze({
  EDIT: '编辑',
  SUBMIT: '提交审批',
  DEACTIVATE: '停用',
  VOID: '作废',
  ISSUE: '登记开票',
  COMPLETE: '完成回访',
  CANCEL: '取消回访',
  HISTORY: '状态历史',
  APPROVAL: '审批与审批人',
  PLAN: '回款计划',
  PLAN_EDIT: '编辑回款计划',
  PLAN_VOID: '停用回款计划',
});

/** What others rest on goes after them. */
export const TRADE_IN_USE_TEXTS: Labels = Object.freeze({
  contracts:
    '仍有回款或开票申请以此为依据。约定有变更的，请另建补充合同；合同登记有误的，请先作废这些回款和开票申请。',
  payments: '仍有开票申请以此为依据，请先作废它们。',
});

/**
 * Called while the table below is being built, so it has to stay above it.
 */
const approvedContractMissing = (what: string) =>
  `当前没有可新增${what}的合同。合同须审批已通过，并由本人负责（管理员不限）；合同的客户须处于合作中且本人可编辑。`;

/**
 * Partial because products depend on no other record; a kind without an entry gets the empty text.
 */
const CREATE_UNAVAILABLE: Partial<Labels<BusinessRecordKind>> = {
  contracts: '当前没有可新建合同的客户。请先新建客户，再新增合同。',
  visits: '当前没有可安排回访的客户。请先新建客户，再新增客户回访。',
  payments: approvedContractMissing('回款'),
  invoices: approvedContractMissing('开票申请'),
};

/**
 * Options keep the order in which the labels are written, so reordering a table reorders its
 * select.
 */
const optionsOf = (labels: Labels): TradeOption[] =>
  Object.entries(labels).map(([value, label]) => ({ label, value }));

/**
 * Fields are optional and editable unless told otherwise: `field('specification', '规格', { max: 200
 * })` gives `immutable: false`, `required: false` and no type. The rest is spread last, so a key
 * or label among the options would replace the argument.
 */
const field = (
  key: string,
  label: string,
  { immutable = false, required = false, ...rest }: Partial<TradeFieldSchema> = {},
): TradeFieldSchema => ({ immutable, key, label, required, ...rest });

const needed = { required: true };
/**
 * For what identifies a record or ties it to its customer or contract: required on create, then
 * left alone.
 */
const fixed = { immutable: true, required: true };
/**
 * One object stands in the lists of contracts, payments and invoices, so a change to it shows in
 * all three. The same goes for the other shared fields below.
 */
const remark = field('remark', '备注', { max: 1000, type: 'textarea' });
/**
 * The maximum is tested before the three-letter pattern, so four letters are reported as too long
 * and two as a wrong code.
 */
const currency = field('currency', '币种', { ...needed, max: 3 });
/**
 * The label differs by kind but the key must not: validation reads `amount` for payments and
 * invoices alike. No maximum is needed, as the money pattern limits the digits.
 */
const amount = (label: string) => field('amount', label, needed);
const approvedContract = field('contractId', '已通过的合同', { ...fixed, type: 'select' });
const customer = field('customerId', '客户', { ...fixed, type: 'select' });

/** The fields of each kind in the order of its form. */
export const TRADE_FIELD_SCHEMAS: Readonly<
  Record<BusinessRecordKind, readonly TradeFieldSchema[]>
> = Object.freeze({
  products: [
    field('code', '产品编码', { ...fixed, max: 80 }),
    field('name', '产品名称', { ...needed, max: 160 }),
    field('specification', '规格', { max: 200 }),
    field('unitName', '计量单位', { ...needed, max: 40 }),
    field('quantityPrecision', '数量小数位', {
      options: [
        { label: '按单位默认', value: 'AUTO' },
        { label: '整数', value: '0' },
        { label: '2位小数', value: '2' },
        { label: '4位小数', value: '4' },
      ],
      type: 'select',
    }),
    field('standardPrice', '标准价格', needed),
    currency,
    field('validFrom', '生效日期', { ...needed, type: 'date' }),
    field('validTo', '结束日期', { type: 'date' }),
    field('description', '说明', { max: 1000, type: 'textarea' }),
  ],
  contracts: [
    field('number', '合同编号', { ...fixed, max: 80 }),
    field('name', '合同名称', { ...needed, max: 160 }),
    customer,
    field('opportunityId', '关联商机', { type: 'select' }),
    field('primaryContactId', '关联联系人', { type: 'select' }),
    field('orderDate', '签订日期', { ...needed, type: 'date' }),
    field('startDate', '开始日期', { type: 'date' }),
    field('endDate', '结束日期', { type: 'date' }),
    currency,
    remark,
  ],
  payments: [
    field('number', '回款编号', { ...fixed, max: 80 }),
    approvedContract,
    field('paymentPlanId', '关联回款计划', { type: 'select' }),
    field('paymentDate', '回款日期', { ...needed, type: 'date' }),
    field('paymentMethod', '收款方式', { ...needed, max: 80 }),
    amount('回款金额'),
    remark,
  ],
  invoices: [
    field('number', '申请编号', { ...fixed, max: 80 }),
    approvedContract,
    field('paymentReceiptId', '关联已通过的回款', { type: 'select' }),
    field('invoiceProfileId', '开票抬头', { ...needed, type: 'select' }),
    field('invoiceType', '票种', {
      ...needed,
      options: [
        { label: '增值税普通发票', value: 'VAT_GENERAL' },
        { label: '增值税专用发票', value: 'VAT_SPECIAL' },
        { label: '其他', value: 'OTHER' },
      ],
      type: 'select',
    }),
    amount('申请金额'),
    field('applicationDate', '申请日期', { ...needed, type: 'date' }),
    field('recipientName', '收件人', { max: 100 }),
    field('recipientPhone', '收件电话', { max: 80 }),
    field('recipientAddress', '收件地址', { max: 500 }),
    remark,
  ],
  visits: [
    field('number', '回访编号', { ...fixed, max: 80 }),
    customer,
    field('contactId', '关联联系人', { type: 'select' }),
    field('contractId', '关联合同', { type: 'select' }),
    field('method', '回访方式', {
      ...needed,
      options: optionsOf(VISIT_METHOD_LABELS),
      type: 'select',
    }),
    field('plannedAt', '计划时间', { ...needed, type: 'datetime-local' }),
    field('purpose', '回访目的', { ...needed, max: 1000, type: 'textarea' }),
  ],
});

/**
 * Only null and undefined become empty. A plain falsy test would also drop 0, which is a real
 * value for a product's decimal places and matches the option '0'.
 */
export function toFieldText(value: unknown): string {
  return value === null || value === undefined ? '' : String(value);
}

/**
 * Any kind other than products and visits falls through to the approval statuses, so a new kind
 * with its own statuses needs a branch here.
 */
export function tradeStatusOptions(kind: BusinessRecordKind): TradeOption[] {
  if (kind === 'products') return optionsOf(PRODUCT_STATUS_LABELS);
  return optionsOf(kind === 'visits' ? VISIT_STATUS_LABELS : TRADE_STATUS_LABELS);
}

/**
 * Searches only the statuses of the given kind: ACTIVE is 有效 for a product but 未知状态 for a
 * contract. A missing status ends up there too.
 */
export function tradeStatusLabel(kind: BusinessRecordKind, record: BusinessRecord): string {
  const status = toFieldText(record.data.status);
  return tradeStatusOptions(kind).find(({ value }) => value === status)?.label ?? '未知状态';
}

/** Why a user who may write finds nothing to create, or the empty text. */
export function tradeCreateUnavailableNotice(
  kind: BusinessRecordKind,
  state: {
    canCreate: boolean;
    /**
     * Without this right the user gets no notice at all, since the lack of customers or contracts
     * isn't what stops them.
     */
    canMaintain: boolean;
    error: boolean;
    loading: boolean;
    optionsLoaded: boolean;
  },
): string {
  // Before the options are read, or after a failed read, `canCreate` being false doesn't prove
  // that there is nothing to create for.
  const settled = state.optionsLoaded && !state.loading && !state.error;
  // For visits with everything settled, `canMaintain` true and `canCreate` false, this gives the
  // text about missing customers; changing any one of these gives the empty text.
  return settled && state.canMaintain && !state.canCreate ? (CREATE_UNAVAILABLE[kind] ?? '') : '';
}
