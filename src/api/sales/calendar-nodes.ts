import type { RecordEntityType, ReminderItemType, ReminderSeverity } from '@/shared/reminder-items';

import { encodePathSegment } from '../path-segment';
import { mergeRequestConfig, requestClient, type CrmRequestConfig } from '../request';

export type BusinessNodeType = Extract<
  ReminderItemType,
  'CONTRACT_EXPIRING' | 'CUSTOMER_VISIT_DUE' | 'FOLLOW_UP_DUE' | 'PAYMENT_PLAN_DUE'
>;

/** When a record falls due: at an instant, or on a day without a time. */
export interface BusinessTime {
  dueAt: null | string;
  /** `YYYY-MM-DD` */
  dueDate: null | string;
  timeBasis: 'BUSINESS_DATE' | 'INSTANT';
}

/** A dated item of the user's own records that may deserve a place in the calendar. */
export interface BusinessNode extends BusinessTime {
  ownerUserId: string;
  /** The record's name as the service knows it; may be empty or an id. */
  reference: string;
  severity: ReminderSeverity;
  source: {
    entityId: string;
    entityType: RecordEntityType;
    /** The type, a colon and the id of the source: for a follow-up its own, not its subject's. */
    key: string;
    type: BusinessNodeType;
  };
}

export interface BusinessNodeList {
  items: BusinessNode[];
  scope: string;
  /** There are more than the service tells. */
  truncated: boolean;
}

/** A planned return visit as the calendar sees it. */
export interface VisitSource {
  id: string;
  ownerUserId: string;
  plannedAt: string;
  tenantId: string;
  /** 64 lower-case hexadecimal digits, compared by the service alone. */
  version: string;
}

const path = '/v1/sales-calendar-nodes';
const sales: CrmRequestConfig = { baseURL: '/crm-api' };

export function listSalesCalendarNodesApi(
  horizonDays: number,
  config?: CrmRequestConfig,
): Promise<BusinessNodeList> {
  const params = { horizonDays, limit: 100 };
  return requestClient.get(path, mergeRequestConfig({ ...sales, params }, config));
}

export function getVisitCalendarSourceApi(visitId: string): Promise<VisitSource> {
  return requestClient.get(`${path}/visits/${encodePathSegment(visitId)}`, sales);
}
