import { encodePathSegment } from '../path-segment';
import {
  CRM_CREATION_CONFIG,
  mergeRequestConfig,
  requestClient,
  type CrmRequestConfig,
} from '../request';
import type { SourceState } from './business-events';
import type { OfficeEvent, OfficeEventFields } from './events';

/** Which return visit an event was made from. */
export interface VisitLink {
  eventId: string;
  sourceCheckedAt: string;
  visitId: string;
}

export interface VisitSourceReview {
  /** The event no longer starts when the visit was planned. */
  calendarChanged: boolean;
  checkedAt: string;
  currentPlannedAt?: string;
  currentSourceVersion?: string;
  eventId: string;
  /** A sync must name it. */
  expectedRevision: number;
  policy: string;
  sourceState: SourceState;
  visitId: string;
}

export interface VisitSyncDraft extends OfficeEventFields {
  expectedRevision: number;
  sourceVersion: string;
}

export interface VisitEventDraft extends OfficeEventFields {
  sourceVersion: string;
  visitId: string;
}

const path = '/v1/office-events';
const office: CrmRequestConfig = { baseURL: '/crm-office' };
const creating = mergeRequestConfig(office, CRM_CREATION_CONFIG);
const eventPath = (id: string) => `${path}/${encodePathSegment(id)}`;

/** The event made from a visit; 404 when there is none. */
export function getOfficeEventByVisitApi(
  visitId: string,
  config?: CrmRequestConfig,
): Promise<OfficeEvent> {
  return requestClient.get(
    `${path}/by-visit/${encodePathSegment(visitId)}`,
    mergeRequestConfig(office, config),
  );
}

/** 404 when the event was not made from a visit. */
export function getOfficeEventVisitLinkApi(
  eventId: string,
  config?: CrmRequestConfig,
): Promise<VisitLink> {
  return requestClient.get(`${eventPath(eventId)}/visit-link`, mergeRequestConfig(office, config));
}

export function createOfficeEventFromVisitApi(
  body: VisitEventDraft & { requestId: string },
): Promise<OfficeEvent> {
  return requestClient.post(`${path}/from-visit`, body, creating);
}

export function getVisitSourceReviewApi(eventId: string): Promise<VisitSourceReview> {
  return requestClient.get(`${eventPath(eventId)}/visit-source-review`, office);
}

/** Brings an event in line with its visit. */
export function syncOfficeEventFromVisitApi(
  eventId: string,
  body: VisitSyncDraft & { requestId: string },
): Promise<OfficeEvent> {
  return requestClient.post(`${eventPath(eventId)}/visit-sync`, body, office);
}
