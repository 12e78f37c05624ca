import type { BusinessNodeType, BusinessTime } from '../sales/calendar-nodes';
import { encodePathSegment } from '../path-segment';
import {
  CRM_CREATION_CONFIG,
  mergeRequestConfig,
  requestClient,
  type CrmRequestConfig,
} from '../request';
import type { OfficeEvent, OfficeEventFields } from './events';

/** Return visits have a page and links of their own. */
export type SchedulableSourceType = Exclude<BusinessNodeType, 'CUSTOMER_VISIT_DUE'>;

/** A record that falls due, as it was when the service read it. */
export interface BusinessSource extends BusinessTime {
  entityId: string;
  entityType: string;
  id: string;
  observedAt: string;
  ownerUserId: string;
  tenantId: string;
  type: SchedulableSourceType;
  /** 64 lower-case hexadecimal digits, compared by the service alone. */
  version: string;
}

/** Which source an event was made from. */
export interface BusinessLink {
  entityId: string;
  entityType: string;
  eventId: string;
  sourceCheckedAt: string;
  sourceId: string;
  sourceType: SchedulableSourceType;
}

/** What became of the source since the event was made; gone, or out of the user's sight, it is `UNAVAILABLE`. */
export type SourceState = 'AVAILABLE_CHANGED' | 'AVAILABLE_UNCHANGED' | 'UNAVAILABLE';

export interface SourceReview {
  currentSource?: BusinessLink & BusinessTime & { sourceVersion: string };
  eventId: string;
  /** A sync must name it. */
  expectedRevision: number;
  policy: string;
  sourceId: string;
  sourceState: SourceState;
  sourceType: SchedulableSourceType;
}

export interface BusinessEventDraft extends OfficeEventFields {
  sourceId: string;
  sourceType: SchedulableSourceType;
  sourceVersion: string;
  /** Of the device, as an IANA name. */
  timeZone: string;
}

export interface BusinessEventWrite extends BusinessEventDraft {
  /** Only in a sync. */
  expectedRevision?: number;
  requestId: string;
}

const path = '/v1/office-events';
const sales: CrmRequestConfig = { baseURL: '/crm-api' };
const creating = mergeRequestConfig(sales, CRM_CREATION_CONFIG);
const sourcePath = (type: SchedulableSourceType, id: string) =>
  `${encodePathSegment(type)}/${encodePathSegment(id)}`;
const eventPath = (id: string) => `${path}/${encodePathSegment(id)}`;

export function getBusinessSourceApi(
  type: SchedulableSourceType,
  id: string,
): Promise<BusinessSource> {
  return requestClient.get(`/v1/sales-calendar-nodes/sources/${sourcePath(type, id)}`, sales);
}

/** The event made from a source; 404 when there is none. */
export function getOfficeEventByBusinessApi(
  type: SchedulableSourceType,
  id: string,
  config?: CrmRequestConfig,
): Promise<OfficeEvent> {
  return requestClient.get(
    `${path}/by-business/${sourcePath(type, id)}`,
    mergeRequestConfig(sales, config),
  );
}

/** 404 when the event was made from nothing. */
export function getOfficeEventBusinessLinkApi(
  eventId: string,
  config?: CrmRequestConfig,
): Promise<BusinessLink> {
  return requestClient.get(
    `${eventPath(eventId)}/business-link`,
    mergeRequestConfig(sales, config),
  );
}

export function getBusinessSourceReviewApi(eventId: string): Promise<SourceReview> {
  return requestClient.get(`${eventPath(eventId)}/business-source-review`, sales);
}

export function createOfficeEventFromBusinessApi(body: BusinessEventWrite): Promise<OfficeEvent> {
  return requestClient.post(`${path}/from-business`, body, creating);
}

/** Brings an event in line with its source. */
export function syncOfficeEventFromBusinessApi(
  eventId: string,
  body: BusinessEventWrite,
): Promise<OfficeEvent> {
  return requestClient.post(`${eventPath(eventId)}/business-sync`, body, sales);
}
