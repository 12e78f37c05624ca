/*
 * Declares the business figures as data. Each entry picks one supplier of records, may narrow its
 * result with a filter, and states which days count, how the records become one number and by
 * which dimensions they may be split. No figure is calculated here; an entry just describes the
 * work for whoever reads it. Names from outside go through `metricCode`, which yields a key of the
 * catalogue, and `definitionOf` turns that key into the plain description without functions.
 */
import type { BiDimension, BiMetricDefinition } from '../../../src/api/bi/bi-analytics';
import { OPPORTUNITY_STAGES } from '../../../src/records/sales/opportunity-stages';
import type { GatewayUser } from '../../core/types';
import type { MetricRecord, metricRecords } from './metric-records';

/**
 * Taken from the return type, so a supplier added to `metricRecords` can be used in an entry at
 * once; the import is of the type alone and loads no books.
 */
type Records = ReturnType<typeof metricRecords>;

/**
 * The code is left out because the key of the entry is the code, and `monetary` becomes optional
 * with `definitionOf` filling in false.
 */
export interface MetricSource extends Omit<BiMetricDefinition, 'code' | 'dimensions' | 'monetary'> {
  /** One each, each subject once, or their values added up or averaged; one each unless given */
  counts?: 'average' | 'subjects' | 'sum';
  /**
   * Readonly because `as const` freezes the lists of the catalogue to readonly tuples, which a
   * mutable array type would refuse.
   */
  dimensions: readonly BiDimension[];
  /**
   * Sees the finished record, so whatever it tests must have been put into `status` or `source` by
   * the supplier.
   */
  keep?: (record: MetricRecord) => boolean;
  monetary?: boolean;
  /** Days that count: those of the period unless given */
  period?: 'before-end' | 'before-start';
  /**
   * Gets all suppliers and the asking user, whose tenant limits what comes back.
   */
  records: (records: Records, user: GatewayUser) => MetricRecord[];
  /** In the order in which the records go through them */
  statuses?: readonly string[];
}

const time: readonly BiDimension[] = ['NONE', 'DAY', 'MONTH', 'OWNER'];
const whole = [...time, 'STATUS', 'SOURCE'] as const;

/** Every figure of the business, each defined here and nowhere else; in the order of the catalogue. */
export const metrics = {
  LEAD_NEW: {
    dateBasis: 'created_at',
    dimensions: whole,
    name: '新增线索',
    records: ({ leadsOf }, user) => leadsOf(user),
    rule: '统计期内创建、未删除的线索，按当前负责人与当前状态计数。',
    unit: '条',
  },
  LEAD_CONVERTED: {
    dateBasis: 'created_at',
    dimensions: whole,
    // The day remains that of creation: a lead created in October and converted in November
    // belongs to October.
    keep: ({ status }) => status === 'CONVERTED',
    name: '已转客户线索',
    records: ({ leadsOf }, user) => leadsOf(user),
    rule: '统计期内创建的线索中，当前已转为客户的数量。',
    unit: '条',
  },
  CUSTOMER_NEW: {
    dateBasis: 'created_at',
    dimensions: [...time, 'STATUS'],
    name: '新增客户',
    records: ({ customersOf }, user) => customersOf(user),
    rule: '统计期内创建的客户，不含公海客户和已并入其他客户的。',
    unit: '家',
  },
  CONTACT_NEW: {
    dateBasis: 'contact.created_at',
    dimensions: time,
    name: '新增联系人',
    records: ({ contactsOf }, user) => contactsOf(user),
    rule: '统计期内创建的联系人，责任随所属客户的当前负责人。',
    unit: '人',
  },
  OPPORTUNITY_COUNT: {
    dateBasis: 'created_at',
    dimensions: whole,
    name: '新增商机',
    // These records carry the stage as `status` and the currency as `source`.
    records: ({ opportunitiesOf }, user) => opportunitiesOf(user),
    rule: '统计期内创建的商机，按当前阶段分布。',
    statuses: OPPORTUNITY_STAGES,
    unit: '个',
  },
  FOLLOW_UP_COUNT: {
    dateBasis: 'occurred_at',
    dimensions: [...time, 'SOURCE'],
    name: '跟进记录',
    records: ({ followUpsOf }, user) => followUpsOf(user),
    rule: '统计期内发生、未删除的跟进记录，按记录人计数。',
    unit: '条',
  },
  FOLLOWED_CUSTOMER_COUNT: {
    counts: 'subjects',
    dateBasis: 'occurred_at',
    dimensions: time,
    // For follow-ups `status` holds the type of the subject, so notes on leads and opportunities
    // drop out here. `entityId` is the customer, which lets three notes on one customer count
    // once.
    keep: ({ status }) => status === 'CUSTOMER',
    name: '跟进客户',
    records: ({ followUpsOf }, user) => followUpsOf(user),
    rule: '统计期内有跟进记录的客户，同一客户只计一次。',
    unit: '家',
  },
  CONTRACT_COUNT: {
    dateBasis: 'order_date',
    dimensions: [...time, 'SOURCE'],
    name: '批准合同',
    // Shares its records with CONTRACT_AMOUNT. Their `value` is the amount, but without `counts`
    // each contract is one, whatever its currency.
    records: ({ contractsOf }, user) => contractsOf(user),
    rule: '订购日期在统计期内且已批准的合同，含全部币种。',
    unit: '份',
  },
  CONTRACT_AMOUNT: {
    counts: 'sum',
    dateBasis: 'order_date',
    dimensions: time,
    monetary: true,
    name: '批准合同金额',
    records: ({ contractsOf }, user) => contractsOf(user),
    rule: '订购日期在统计期内且已批准的合同金额合计，只计所选币种。',
    unit: '金额',
  },
  PAYMENT_AMOUNT: {
    counts: 'sum',
    dateBasis: 'payment_date',
    dimensions: time,
    monetary: true,
    name: '批准实收金额',
    records: ({ paymentsOf }, user) => paymentsOf(user),
    rule: '实收日期在统计期内且已批准的回款金额合计，只计所选币种。',
    unit: '金额',
  },
  INVOICE_COUNT: {
    dateBasis: 'issue_date',
    dimensions: [...time, 'SOURCE'],
    name: '批准开票申请',
    records: ({ invoicesOf }, user) => invoicesOf(user),
    rule: '申请日期在统计期内且已批准的开票申请；批准不等于已开票。',
    unit: '份',
  },
  VISIT_COMPLETED: {
    dateBasis: 'completed_at',
    dimensions: [...time, 'SOURCE'],
    name: '完成回访',
    records: ({ visitsOf }, user) => visitsOf(user),
    rule: '统计期内完成的客户回访。',
    unit: '次',
  },
  VISIT_RATED: {
    dateBasis: 'completed_at',
    dimensions: [...time, 'SOURCE'],
    // `visitsOf` writes an empty `source` for a visit without a rating.
    keep: ({ source }) => source !== '',
    name: '已评价回访',
    records: ({ visitsOf }, user) => visitsOf(user),
    rule: '统计期内完成并登记了满意度的客户回访。',
    unit: '次',
  },
  VISIT_SATISFIED: {
    dateBasis: 'completed_at',
    dimensions: [...time, 'SOURCE'],
    // Both ratings are also kept by VISIT_RATED, so this figure cannot exceed that one for the
    // same visits.
    keep: ({ source }) => source === 'VERY_SATISFIED' || source === 'SATISFIED',
    name: '满意回访',
    records: ({ visitsOf }, user) => visitsOf(user),
    rule: '统计期内完成、满意度为满意或非常满意的客户回访。',
    unit: '次',
  },
  CUSTOMER_STOCK: {
    dateBasis: 'created_at < 结束日',
    dimensions: ['NONE', 'OWNER', 'STATUS'],
    name: '客户存量',
    period: 'before-end',
    // A stock gathers everything before the end, so DAY and MONTH are not offered.
    records: ({ customersOf }, user) => customersOf(user),
    rule: '统计结束日之前创建的客户，不含公海客户和已并入其他客户的；按当前状态计数，不是历史快照。',
    unit: '家',
  },
  CUSTOMER_FORGOTTEN: {
    dateBasis: '最新跟进/创建日 < 起日',
    dimensions: ['NONE', 'OWNER'],
    name: '遗忘客户',
    period: 'before-start',
    // `forgottenOf` has already set `day` to the latest contact. With a start of 2026-11-01, a
    // last talk on 2026-10-31 counts and one on 2026-11-01 does not.
    records: ({ forgottenOf }, user) => forgottenOf(user),
    rule: '合作中的客户，其最新跟进（没有跟进时为创建日）早于统计起始日。',
    unit: '家',
  },
  POOL_ENTERED: {
    dateBasis: 'entered_at',
    dimensions: [...time, 'SOURCE'],
    name: '进入公海客户',
    records: ({ pooledOf }, user) => pooledOf(user),
    rule: '统计期内进入公海、当前仍待认领的客户，责任记在原负责人。',
    unit: '家',
  },
  POOL_STOCK: {
    dateBasis: 'entered_at < 结束日',
    dimensions: ['NONE', 'OWNER', 'SOURCE'],
    name: '公海存量',
    period: 'before-end',
    records: ({ pooledOf }, user) => pooledOf(user),
    rule: '统计结束日之前进入公海、当前仍待认领的客户。',
    unit: '家',
  },
  DEAL_CYCLE: {
    counts: 'average',
    dateBasis: '首个批准合同order_date',
    dimensions: time,
    name: '平均成交周期',
    // `day` is that of the first approved contract and `value` the number of days until then.
    records: ({ dealCyclesOf }, user) => dealCyclesOf(user),
    rule: '首个批准合同在统计期内的客户，从建档到该合同订购日的平均天数。',
    unit: '天',
  },
  PRODUCT_QUANTITY: {
    counts: 'sum',
    dateBasis: 'contract.order_date',
    dimensions: ['NONE', 'PRODUCT', 'MONTH', 'OWNER'],
    name: '产品签约数量',
    // One record for each contract line, with the quantity as `value`.
    records: ({ productLinesOf }, user) => productLinesOf(user),
    rule: '统计期内批准合同的产品数量；不同产品相加不代表单位换算。',
    unit: '计量单位',
  },
} as const satisfies Record<string, MetricSource>;

export type MetricCode = keyof typeof metrics;

/** Other names under which rankings and reports ask for the same figures. */
const aliases: Readonly<Record<string, MetricCode>> = {
  NEW_CONTACT_COUNT: 'CONTACT_NEW',
  NEW_CUSTOMER_COUNT: 'CUSTOMER_NEW',
};

/**
 * Yields undefined for a missing, empty or unknown name. NEW_CUSTOMER_COUNT is no key of the
 * catalogue, so it is found among the aliases and becomes CUSTOMER_NEW.
 */
export function metricCode(name: string | undefined): MetricCode | undefined {
  if (!name) return undefined;
  // Own keys alone count: with `in`, an inherited name such as `toString` would pass as a figure.
  if (Object.hasOwn(metrics, name)) return name as MetricCode;
  return Object.hasOwn(aliases, name) ? aliases[name] : undefined;
}

export function definitionOf(code: MetricCode): BiMetricDefinition {
  // The wider type is needed because most literal entries have no `monetary` to read.
  const { dateBasis, dimensions, name, rule, unit, ...rest }: MetricSource = metrics[code];
  const monetary = rest.monetary ?? false;
  // The dimensions are copied since several entries share the array `time`, and a change by a
  // caller would reach them all.
  return { code, dateBasis, dimensions: [...dimensions], monetary, name, rule, unit };
}
