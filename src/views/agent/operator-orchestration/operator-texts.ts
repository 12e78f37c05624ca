/*
 * Turns the codes of gates, tiers, stages and ledger entries into the labels and links of the
 * orchestration page. The link tables hold plain data; `useOperatorLinks` decides which links can
 * be offered and follows them. `sourceLinks` joins a gate's table entry with the route of its
 * record, so that a link can open that very record. Tables keyed by plain strings may lack a code,
 * so the functions that read them here bring a fallback.
 */
import type { OperatorGateApproval, OperatorStageCode } from '@/api/agent/operator-orchestration';
import { asUuid } from '@/shared/random';
import { entityRecordRoute } from '@/shared/reminder-items';
import type { RecordEntityType } from '@/shared/reminder-items';

/** Where the user can look at what the operator is about: a page, or a part of this one by its id. */
export interface OperatorLink {
  label: string;
  /** Names one record of that page. */
  query?: Record<string, string>;
  /**
   * A leading '#' marks an element id on this page; anything else is a route path.
   * `useOperatorLinks` tells them apart by that character alone.
   */
  target: string;
}

type Links = readonly OperatorLink[];

/**
 * `partOf` in use-operator-links spells out the same id as its fallback, so both have to change
 * together.
 */
const CORPORATE_ORDERS = '#operator-corporate-orders-section';

const GATE_LABELS: Readonly<Record<string, string>> = {
  APPROVE_CONTRACT_SCAN: '法务印章复核',
  CONFIRM_BANK_REMITTANCE: '财务对公到账核销',
  CONVERT_QUALIFIED_LEAD_BUNDLE: '高意向线索转客户与商机',
  ISSUE_INVOICE: '税控增值税发票核发',
  PUBLISH_CAMPAIGN_DRAFT: '新媒体推广草稿发布',
  RESOLVE_SERVICE_TICKET: 'SLA售后工单办结与回访',
};

const TIER_LABELS: Readonly<Record<string, string>> = {
  TIER_1_AUTONOMOUS: '一级自动研判草拟',
  TIER_2_GUARDED: '二级受控幂等自动闭环',
};

/**
 * Keyed by the stage type itself, so a new stage code does not compile until it has its links
 * here.
 */
export const STAGE_LINKS: Readonly<Record<OperatorStageCode, Links>> = {
  AFTER_SALES: [
    { label: '客户回访', target: '/sales/visits' },
    { label: '渠道沟通台', target: '/channels/conversations' },
  ],
  BILLING_FINANCE: [
    { label: '发票管理', target: '/sales/invoices' },
    { label: '定位下方企业订单', target: CORPORATE_ORDERS },
  ],
  COMMERCE_CONTRACT: [
    { label: '定位下方企业订单', target: CORPORATE_ORDERS },
    { label: '产品与交易', target: '/sales/commercial' },
  ],
  CSM_ONBOARDING: [
    { label: '客户管理', target: '/sales/customers' },
    { label: '客户回访', target: '/sales/visits' },
  ],
  INTAKE_TRIAGE: [
    { label: '主动留资', target: '/sales/inbound' },
    { label: '线索管理', target: '/sales/leads' },
    { label: '渠道沟通台', target: '/channels/conversations' },
  ],
  MARKETING: [
    { label: '新媒体获客专员', target: '/agent/new-media-growth' },
    { label: '前往市场活动', target: '/sales/marketing' },
  ],
};

/** The record that a decision is about */
const RECORD_TYPES: Readonly<Record<string, RecordEntityType>> = {
  APPROVE_CONTRACT_SCAN: 'CONTRACT',
  CONFIRM_BANK_REMITTANCE: 'PAYMENT_RECEIPT',
  CONVERT_QUALIFIED_LEAD_BUNDLE: 'LEAD',
  ISSUE_INVOICE: 'INVOICE_APPLICATION',
  RESOLVE_SERVICE_TICKET: 'CUSTOMER_VISIT',
};

/**
 * `sourceLinks` recognises gates that rest on an order by comparing with this very array. A copy
 * with the same content would lose them the link to their order.
 */
const TRADE: Links = [{ label: '产品与交易', target: '/sales/commercial' }];

/** To look at before the decision */
const SOURCE_LINKS: Readonly<Record<string, Links>> = {
  APPROVE_CONTRACT_SCAN: TRADE,
  CONFIRM_BANK_REMITTANCE: TRADE,
  CONVERT_QUALIFIED_LEAD_BUNDLE: [
    { label: '前往线索核对', target: '/sales/leads' },
    { label: '前往商机管理', target: '/sales/opportunities' },
  ],
  ISSUE_INVOICE: [{ label: '前往发票管理', target: '/sales/invoices' }],
  PUBLISH_CAMPAIGN_DRAFT: [{ label: '前往市场活动核对', target: '/sales/marketing' }],
  RESOLVE_SERVICE_TICKET: [{ label: '前往客户回访', target: '/sales/visits' }],
};

const PAID: Links = [
  { label: '前往客户管理查看租户绑定', target: '/sales/customers' },
  { label: '前往客户回访查看7日计划', target: '/sales/visits' },
];

/** Where what was approved can be seen */
export const FOLLOW_UP_LINKS: Readonly<Record<string, Links>> = {
  APPROVE_CONTRACT_SCAN: PAID,
  CONFIRM_BANK_REMITTANCE: PAID,
  CONVERT_QUALIFIED_LEAD_BUNDLE: [
    { label: '前往客户管理查看', target: '/sales/customers' },
    { label: '前往商机管理查看', target: '/sales/opportunities' },
  ],
  ISSUE_INVOICE: [{ label: '前往发票管理查看', target: '/sales/invoices' }],
  PUBLISH_CAMPAIGN_DRAFT: [{ label: '前往市场活动查看上线状态', target: '/sales/marketing' }],
  RESOLVE_SERVICE_TICKET: [{ label: '前往客户回访查看', target: '/sales/visits' }],
};

export const LEDGER_LINKS: Readonly<Record<string, Links>> = {
  CAMPAIGN: [{ label: '查看活动', target: '/sales/marketing' }],
  COMMERCE_ORDER: [{ label: '定位订单', target: CORPORATE_ORDERS }],
  CUSTOMER: [{ label: '查看客户', target: '/sales/customers' }],
  INBOUND_SUBMISSION: [{ label: '查看线索', target: '/sales/leads' }],
  INVOICE: [{ label: '查看发票', target: '/sales/invoices' }],
  LEAD: [{ label: '查看线索', target: '/sales/leads' }],
  SERVICE_TICKET: [{ label: '查看回访', target: '/sales/visits' }],
};

/** Those to the record's own page open it there. */
export function sourceLinks({ actionType, targetId }: OperatorGateApproval): Links {
  const record = entityRecordRoute(RECORD_TYPES[actionType], targetId);
  // Just the link that leads to the record's own page gets the query. It is copied for that,
  // because the table entries are shared by all gates with this action. Without a record route the
  // links stay as they are.
  const links = (SOURCE_LINKS[actionType] ?? []).map((link) =>
    link.target === record?.path ? { ...link, query: record.query } : link,
  );
  // A target id of 'A7' gives '#operator-order-A7'. If no element has that id, `partOf` falls back
  // to the section with all orders.
  const order = { label: '定位下方订单详情', target: `#operator-order-${targetId}` };
  return SOURCE_LINKS[actionType] === TRADE ? [order, ...links] : links;
}

/**
 * An action without a label shows its raw code, so the gate still has a name.
 */
export const gateLabel = (actionType: string): string => GATE_LABELS[actionType] ?? actionType;

/**
 * TIER_3_HUMAN_GATE is not in the table on purpose of this fallback: it and any unknown tier read
 * as needing human approval.
 */
export const tierLabel = (tier: string): string => TIER_LABELS[tier] ?? '三级人工审批门禁';

/** What the matter rests on; a number that only machines read is left out. */
export function gateBasis({ actionTier, aiDraftSource, targetId }: OperatorGateApproval): string {
  const source = aiDraftSource === 'AI_SESSION' ? 'AI专员会话研判' : '结构化事实草稿';
  // The empty string for a UUID is dropped by the filter below, so no separator is left dangling.
  // A guarded gate with the target 'SO-12' and no AI session reads '二级受控幂等自动闭环 · 结构化事实草稿 ·
  // 目标编号：SO-12'.
  const target = asUuid(targetId) ? '' : `目标编号：${targetId}`;
  return [tierLabel(actionTier), source, target].filter(Boolean).join(' · ');
}
