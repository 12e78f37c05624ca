import type { DataScope } from '@/framework/types';
import { asUuid } from '@/shared/random';
import { entityRecordRoute } from '@/shared/reminder-items';
import type { PageLocation } from '@/shared/reminder-items';

export type SalesTodoType =
  | 'ASSIGN_CUSTOMER'
  | 'ASSIGN_LEAD'
  | 'CONTACT_CUSTOMER'
  | 'CONTACT_LEAD'
  | 'CONTACT_OPPORTUNITY'
  | 'CONTRACT_APPROVAL'
  | 'CONTRACT_EXPIRING'
  | 'INVOICE_APPROVAL'
  | 'PAYMENT_APPROVAL'
  | 'POOL_RISK';

export type SalesTodoEntityType =
  'CONTRACT' | 'CUSTOMER' | 'INVOICE' | 'LEAD' | 'OPPORTUNITY' | 'PAYMENT';

/** Something that needs doing next, worked out by the service from the live records. */
export interface SalesTodo {
  /** A Shanghai day: the deadline, or when the waiting began. */
  dueDay: string;
  entityId: string;
  entityType: SalesTodoEntityType;
  /** Changes with the facts behind the to-do; without one it cannot be marked. */
  factVersion?: string;
  label: string;
  owner?: null | string;
  reason: string;
  type: SalesTodoType;
}

export interface SalesTodoQuery {
  /** How far ahead contacts and expiries count; 0 is up to today. */
  horizonDays: number;
  keyword: string;
  page: number;
  /** The least stay in the pool that is a risk. */
  poolRiskDays: number;
  scope: DataScope;
  size: number;
  /** Empty for every kind. */
  type: '' | SalesTodoType;
}

export type SalesTodoCounts = Record<SalesTodoType, number>;

export interface SalesTodoSnapshot {
  data: {
    /** Of every kind, whichever one was asked for. */
    counts: SalesTodoCounts;
    generatedAt: string;
    items: SalesTodo[];
    page: number;
    size: number;
    total: number;
  };
  horizonDays: number;
  poolRiskDays: number;
  ruleVersion: string;
  /** May be narrower than the one asked for. */
  scope: DataScope;
  timezone: string;
}

export const SALES_TODO_TYPE_LABELS: Readonly<Record<SalesTodoType, string>> = Object.freeze({
  CONTACT_LEAD: '联系线索',
  CONTACT_CUSTOMER: '联系客户',
  CONTACT_OPPORTUNITY: '联系商机',
  ASSIGN_LEAD: '分配线索',
  ASSIGN_CUSTOMER: '分配客户',
  POOL_RISK: '公海滞留风险',
  CONTRACT_APPROVAL: '合同待审批',
  PAYMENT_APPROVAL: '回款待审批',
  INVOICE_APPROVAL: '发票待审批',
  CONTRACT_EXPIRING: '合同到期',
});

export const TODO_SCOPE_ORDER: Readonly<Record<DataScope, number>> = Object.freeze({
  SELF: 0,
  DEPT: 1,
  TENANT: 2,
});

const typeCount = Object.keys(SALES_TODO_TYPE_LABELS).length;

/** Whether the answer may be shown for the query; a partly valid one never is. */
export function matchesTodoQuery(answer: unknown, query: SalesTodoQuery): boolean {
  const snapshot = (answer ?? {}) as Partial<SalesTodoSnapshot>;
  const { counts, items, page, size, total } = (snapshot.data ?? {}) as Partial<
    SalesTodoSnapshot['data']
  >;
  return (
    isWithinScope(snapshot.scope, query.scope) &&
    snapshot.horizonDays === query.horizonDays &&
    snapshot.poolRiskDays === query.poolRiskDays &&
    snapshot.timezone === 'Asia/Shanghai' &&
    snapshot.ruleVersion === 'sales-todo-v2' &&
    page === query.page &&
    size === query.size &&
    areCounts(counts) &&
    total === countOf(counts, query.type) &&
    Array.isArray(items) &&
    items.length <= query.size &&
    items.every((item) => isOfKind(item, query.type))
  );
}

/** The service answered for fewer records than asked, as the user's rights are narrower by now. */
export function isNarrowedTodoScope(
  snapshot: null | SalesTodoSnapshot | undefined,
  query: Pick<SalesTodoQuery, 'scope'>,
): boolean {
  return snapshot?.scope !== query.scope && isWithinScope(snapshot?.scope, query.scope);
}

export function todoRecordRoute({ entityId, entityType }: SalesTodo): null | PageLocation {
  if (entityType === 'PAYMENT') return entityRecordRoute('PAYMENT_RECEIPT', entityId);
  return entityRecordRoute(entityType === 'INVOICE' ? 'INVOICE_APPLICATION' : entityType, entityId);
}

export function todoCount(counts: Readonly<Partial<SalesTodoCounts>>, type: SalesTodoType): number {
  const count = counts[type];
  return Number.isSafeInteger(count) ? Number(count) : 0;
}

function isWithinScope(scope: unknown, asked: DataScope): boolean {
  if (typeof scope !== 'string' || !Object.hasOwn(TODO_SCOPE_ORDER, scope)) return false;
  return TODO_SCOPE_ORDER[scope as DataScope] <= TODO_SCOPE_ORDER[asked];
}

function areCounts(counts: unknown): counts is SalesTodoCounts {
  if (typeof counts !== 'object' || counts === null) return false;
  const entries = Object.entries(counts);
  return (
    entries.length === typeCount &&
    entries.every(([type, count]) => isTodoType(type) && Number.isSafeInteger(count) && count >= 0)
  );
}

function countOf(counts: SalesTodoCounts, type: SalesTodoQuery['type']): number {
  return type ? counts[type] : Object.values(counts).reduce((sum, count) => sum + count, 0);
}

function isOfKind(item: null | Partial<SalesTodo>, type: SalesTodoQuery['type']): boolean {
  if (!isTodoType(item?.type) || (type && item?.type !== type)) return false;
  return asUuid(item?.entityId) !== null;
}

export function isTodoType(type: unknown): type is SalesTodoType {
  return typeof type === 'string' && Object.hasOwn(SALES_TODO_TYPE_LABELS, type);
}
