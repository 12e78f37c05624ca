import type { ServerDataScope } from '@/framework/auth/data-scope-tiers';

import { encodePathSegment } from '../path-segment';
import type { SalesTodoType } from '../sales/todo-rules';
import type { CrmRequestConfig } from '../request';
import { mergeRequestConfig, requestClient } from '../request';

export type BiScope = ServerDataScope;
export type BiDimension = 'DAY' | 'MONTH' | 'NONE' | 'OWNER' | 'PRODUCT' | 'SOURCE' | 'STATUS';

/** Days are natural days in Shanghai; an owner is a record's present one. */
export interface BiQuery {
  currency: string;
  dimension: BiDimension;
  /** The day after the last one, `YYYY-MM-DD` */
  end: string;
  /** The key of one group, for its details */
  group?: string;
  owner?: string;
  scope: BiScope;
  source?: string;
  start: string;
  status?: string;
}

export interface BiMetricDefinition {
  code: string;
  /** The date that places a record in the period */
  dateBasis: string;
  dimensions: BiDimension[];
  monetary: boolean;
  name: string;
  /** How it is counted, in words */
  rule: string;
  unit: string;
}

export interface BiGroup {
  key: string;
  records: number;
  value: number | string;
}

export interface BiMetricReport {
  definition: BiMetricDefinition;
  /** Shown as it comes */
  generatedAt: string;
  groups?: BiGroup[];
  /** As the service applied it; whatever follows up on this figure sends it back. */
  query: BiQuery;
  records: number;
  /** None without a sample */
  value: null | number | string;
}

export type BiEntityType =
  | 'CONTACT'
  | 'CONTRACT'
  | 'CUSTOMER'
  | 'FOLLOW_UP'
  | 'INVOICE'
  | 'LEAD'
  | 'OFFICE_DOCUMENT'
  | 'OFFICE_TASK'
  | 'OPPORTUNITY'
  | 'PAYMENT'
  | 'PRODUCT'
  | 'VISIT';

export interface BiDetailItem {
  day: string;
  entityId: string;
  entityType: BiEntityType;
  id: string;
  label: string;
  owner: string;
  /** The kind of a document */
  source: string;
  /** The kind of record that a follow-up belongs to */
  status: string;
  value: number | string;
}

export interface BiDetailPage {
  generatedAt: string;
  items: BiDetailItem[];
  total: number;
}

export type BiTodoType = SalesTodoType;

export interface BiTodoItem {
  dueDay: string;
  entityId: string;
  entityType: BiEntityType;
  label: string;
  owner: string;
  reason: string;
  source: string;
  status: string;
  type: BiTodoType;
}

export interface BiTodoPage {
  counts: Partial<Record<BiTodoType, number>>;
  items: BiTodoItem[];
  total: number;
}

export interface BiPerformance {
  entries: {
    actualValue: number | string;
    completionRate: null | number;
    displayName: string;
    rank: number;
    targetValue: null | number | string;
    userId: string;
  }[];
}

export interface BiCompletion {
  actualValue: number | string;
  /** In percent; none without a target */
  completionRate: null | number;
  targetValue: null | number | string;
}

export type BiTargetMetric = 'CONTRACT_AMOUNT' | 'PAYMENT_AMOUNT';
export type BiTargetScope = 'COMPANY' | 'DEPARTMENT' | 'USER';

export interface BiMonthlyTarget {
  currency: string;
  id: string;
  metric: BiTargetMetric;
  scopeId: string;
  /** Of a department */
  scopeName?: string;
  scopeType: BiTargetScope;
  /** `YYYY-MM` */
  targetMonth: string;
  targetValue: string;
  updatedAt: string;
}

export interface BiTargetWrite {
  currency: string;
  /** The version that the user saw; only of a target that exists, like its id */
  expectedVersion?: string;
  id?: string;
  metric: string;
  month: string;
  reason: string;
  scopeId: string;
  scopeType: BiTargetScope;
  value: string;
}

export interface BiTargetHistoryEntry {
  action: string;
  changedAt: string;
  /** `SYSTEM` for what nobody changed */
  changedByUserId: string;
  reason: string;
  targetValue: string;
}

export type OfficeMetric =
  | 'ANNOUNCEMENT_READ'
  | 'ANNOUNCEMENT_RECEIVED'
  | 'LOG_PUBLISHED'
  | 'REPORT_SUBMITTED'
  | 'TASK_COMPLETED'
  | 'TASK_CREATED'
  | 'TASK_OVERDUE';

const root = '/v1/bi';
/** Asks by a body, and yet only reads: `{}` is no answer. */
const reading = { crmMayBeEmpty: false };
const office = { ...reading, baseURL: '/crm-office' };
const reportPath = (metric: string) => `${root}/reports/${encodePathSegment(metric)}`;
const targetPath = (id: string) => `${root}/targets/${encodePathSegment(id)}`;
const officePath = (code: string) => `/v1/office-analytics/${encodePathSegment(code)}`;

export function getBiCatalogApi(config?: CrmRequestConfig): Promise<BiMetricDefinition[]> {
  return requestClient.get(`${root}/catalog`, config);
}

/** Every metric of the catalogue. */
export function queryBiOverviewApi(
  query: BiQuery,
  config?: CrmRequestConfig,
): Promise<BiMetricReport[]> {
  return requestClient.post(`${root}/overview`, query, { ...reading, ...config });
}

export function queryBiReportApi(
  metric: string,
  query: BiQuery,
  config?: CrmRequestConfig,
): Promise<BiMetricReport> {
  return requestClient.post(reportPath(metric), query, { ...reading, ...config });
}

export function listBiReportDetailsApi(
  metric: string,
  query: BiQuery,
  page: number,
  size: number,
  config?: CrmRequestConfig,
): Promise<BiDetailPage> {
  const options = mergeRequestConfig({ ...reading, params: { page, size } }, config);
  return requestClient.post(`${reportPath(metric)}/details`, query, options);
}

export function exportBiReportApi(metric: string, query: BiQuery): Promise<Blob> {
  return requestClient.post(`${reportPath(metric)}/export`, query, { responseType: 'blob' });
}

export function listBiTodosApi(
  query: BiQuery,
  type: '' | BiTodoType,
  page: number,
  size: number,
): Promise<BiTodoPage> {
  return requestClient.post(`${root}/todos`, query, {
    ...reading,
    params: { ...(type && { type }), page, size },
  });
}

export function listBiTargetsApi(month: string, currency: string): Promise<BiMonthlyTarget[]> {
  return requestClient.get(`${root}/targets`, { params: { currency, month } });
}

export function saveBiTargetApi(target: BiTargetWrite): Promise<unknown> {
  return requestClient.post(`${root}/targets`, target);
}

export function archiveBiTargetApi(id: string, target: BiTargetWrite): Promise<unknown> {
  return requestClient.post(`${targetPath(id)}/archive`, target);
}

export function getBiTargetHistoryApi(id: string): Promise<BiTargetHistoryEntry[]> {
  return requestClient.get(`${targetPath(id)}/history`);
}

/** People by what they reached in one month. */
export function queryBiPerformanceApi(metric: string, month: BiQuery): Promise<BiPerformance> {
  return requestClient.post(`${root}/performance/${encodePathSegment(metric)}`, month, reading);
}

export function queryBiCompletionApi(metric: string, month: BiQuery): Promise<BiCompletion> {
  return requestClient.post(`${root}/completion/${encodePathSegment(metric)}`, month, reading);
}

/** About the signed-in user alone. */
export function queryOfficeAnalyticsApi(
  code: OfficeMetric,
  query: BiQuery,
): Promise<BiMetricReport> {
  return requestClient.post(officePath(code), query, office);
}

export function listOfficeAnalyticsDetailsApi(
  code: OfficeMetric,
  query: BiQuery,
  page: number,
  size: number,
): Promise<BiDetailPage> {
  return requestClient.post(`${officePath(code)}/details`, query, {
    ...office,
    params: { page, size },
  });
}
