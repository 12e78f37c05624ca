import { encodePathSegment } from '../path-segment';
import {
  CRM_CREATION_CONFIG,
  mergeRequestConfig,
  requestClient,
  type CrmRequestConfig,
} from '../request';

type OfficeEventStatus = 'CANCELLED' | 'SCHEDULED';
/** What an event can be made from: a visit, or anything else that falls due */
export type EventLinkKind = 'business' | 'visit';

/** One event of a user's personal calendar. */
export interface OfficeEvent {
  cancelReason?: string;
  description?: string;
  endAt: string;
  id: string;
  location?: string;
  /** Null for an event of its own; only without it the record behind has to be looked for. */
  madeFrom?: EventLinkKind | null;
  /** With an event that a colleague shares. */
  ownerName?: string;
  /** Only the owner edits, cancels or shares it. */
  ownerUserId: string;
  /** The user's own answer, in the list of what colleagues share. */
  responseStatus?: string;
  /** Every write names the one that the user saw. */
  revision: number;
  startAt: string;
  status: OfficeEventStatus;
  title: string;
}

/** One colleague's invitation to a shared event. */
export interface EventParticipation {
  eventId: string;
  invitationId: string;
  /** The directory lists no one who has moved on or left. */
  participantName?: string;
  participantUserId: string;
  responseRevision: number;
  /** `ACCEPTED` or `DECLINED`; anything else is not answered yet. */
  responseStatus: string;
}

/** What the receiver sees of a shared event. */
export interface SharedEventView {
  event: OfficeEvent;
  participation: EventParticipation;
}

/** The owner's view of who an event is shared with. */
export interface EventSharing {
  event: OfficeEvent;
  participantUserIds: string[];
  participations?: EventParticipation[];
}

/** A colleague whom the owner may invite. */
export interface ShareableMember {
  departmentId: string;
  displayName: string;
  userId: string;
}

export interface ParticipantDirectory {
  members: ShareableMember[];
}

/** Events that start before `to` and end after `from`; pages are counted from 0. */
export interface OfficeEventQuery {
  from: string;
  includeCancelled: boolean;
  page: number;
  size: number;
  to: string;
}

export interface OfficeEventPage {
  items: OfficeEvent[];
  /** Over all pages. */
  total: number;
}

export interface OfficeEventFields {
  description: string;
  endAt: string;
  location: string;
  startAt: string;
  title: string;
}

interface Written {
  requestId: string;
}

interface WrittenOver extends Written {
  expectedRevision: number;
}

export interface OfficeEventWrite extends OfficeEventFields, Written {
  /** Only where an event is changed. */
  expectedRevision?: number;
}

export interface EventCancelRequest extends WrittenOver {
  reason: string;
}

export interface EventSharingUpdate extends WrittenOver {
  participantUserIds: string[];
}

export type EventDecision = 'ACCEPTED' | 'DECLINED';

export interface EventResponseRequest extends Written {
  decision: EventDecision;
  expectedEventRevision: number;
  expectedResponseRevision: number;
  invitationId: string;
}

const path = '/v1/office-events';
const office: CrmRequestConfig = { baseURL: '/crm-office' };
const creating = mergeRequestConfig(office, CRM_CREATION_CONFIG);
const eventPath = (id: string) => `${path}/${encodePathSegment(id)}`;

/** The user's own events. */
export function listOfficeEventsApi(query: OfficeEventQuery): Promise<OfficeEventPage> {
  return requestClient.get(path, { ...office, params: query });
}

/** The whole calendar: own events and the shared ones that the user accepted, the earliest first. */
export function getOfficeAgendaApi(
  query: OfficeEventQuery,
  config?: CrmRequestConfig,
): Promise<OfficeEventPage> {
  return requestClient.get(
    `${path}/agenda`,
    mergeRequestConfig({ ...office, params: query }, config),
  );
}

/** One of the user's own events; one shared by a colleague is read with its participation. */
export function getOfficeEventApi(id: string, config?: CrmRequestConfig): Promise<OfficeEvent> {
  return requestClient.get(eventPath(id), mergeRequestConfig(office, config));
}

export function createOfficeEventApi(body: OfficeEventWrite): Promise<OfficeEvent> {
  return requestClient.post(path, body, creating);
}

export function updateOfficeEventApi(id: string, body: OfficeEventWrite): Promise<OfficeEvent> {
  return requestClient.put(eventPath(id), body, office);
}

export function cancelOfficeEventApi(id: string, body: EventCancelRequest): Promise<unknown> {
  return requestClient.post(`${eventPath(id)}/cancel`, body, office);
}

/** Colleagues with whom events can be shared. */
export function listEventParticipantsApi(): Promise<ParticipantDirectory> {
  return requestClient.get(`${path}/participants`, office);
}

export function getEventSharingApi(id: string): Promise<EventSharing> {
  return requestClient.get(`${eventPath(id)}/sharing`, office);
}

export function updateEventSharingApi(id: string, body: EventSharingUpdate): Promise<unknown> {
  return requestClient.put(`${eventPath(id)}/sharing`, body, office);
}

/** Events that colleagues share with the user, answered or not. */
export function listSharedEventsApi(query: OfficeEventQuery): Promise<OfficeEventPage> {
  return requestClient.get(`${path}/shared`, { ...office, params: query });
}

export function getSharedEventParticipationApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<SharedEventView> {
  return requestClient.get(
    `${path}/shared/${encodePathSegment(id)}/participation`,
    mergeRequestConfig(office, config),
  );
}

export function respondToSharedEventApi(id: string, body: EventResponseRequest): Promise<unknown> {
  return requestClient.post(`${path}/shared/${encodePathSegment(id)}/response`, body, office);
}
