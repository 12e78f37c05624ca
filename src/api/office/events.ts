import { encodePathSegment } from '../path-segment';
import { mergeRequestConfig, requestClient, type CrmRequestConfig } from '../request';

export type OfficeEventStatus = 'CANCELLED' | 'SCHEDULED';

/** One event of a user's personal calendar. */
export interface OfficeEvent {
  cancelReason?: string;
  description?: string;
  endAt: string;
  id: string;
  location?: string;
  /** Only the owner edits, cancels or shares it. */
  ownerUserId: string;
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

const path = '/v1/office-events';
const office: CrmRequestConfig = { baseURL: '/crm-office' };

/** One of the user's own events; one shared by a colleague is read with its participation. */
export function getOfficeEventApi(id: string, config?: CrmRequestConfig): Promise<OfficeEvent> {
  return requestClient.get(`${path}/${encodePathSegment(id)}`, mergeRequestConfig(office, config));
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
