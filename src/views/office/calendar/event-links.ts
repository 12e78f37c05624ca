/*
 * Finds the page on which the record behind an event can be compared with it. The kind picks one
 * of two lookups, each of which reads a link and checks it before building a location. A failed
 * request and an unusable link end alike, in an error with the text for that kind.
 */
import { SCHEDULABLE_SOURCE_TYPES } from '@/api/office/business-schedule-rules';
import { getOfficeEventBusinessLinkApi } from '@/api/office/business-events';
import type { EventLinkKind } from '@/api/office/events';
import { getOfficeEventVisitLinkApi } from '@/api/office/visit-events';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { asUuid } from '@/shared/random';
import type { PageLocation } from '@/shared/reminder-items';

const missing: Readonly<Record<EventLinkKind, string>> = {
  business: '未能读取业务关联；日程可能没有关联，或服务暂不可用。',
  visit: '未能读取拜访关联；此日程可能没有关联，或服务暂时不可用。',
};

/** Where the record behind an event is compared with it; most events have none, which is no fault. */
export async function findEventLink(kind: EventLinkKind, eventId: string): Promise<PageLocation> {
  const find = kind === 'business' ? businessLocation : visitLocation;
  // A rejected request becomes undefined here, which is why the texts name both causes: no link,
  // or a service that cannot be reached.
  const location = await find(eventId).catch(() => undefined);
  if (!location) throw new Error(missing[kind]);
  return location;
}

async function businessLocation(eventId: string): Promise<PageLocation | undefined> {
  const link = await getOfficeEventBusinessLinkApi(eventId, CRM_TAKEOVER_CONFIG);
  const sourceId = asUuid(link.sourceId);
  const known = SCHEDULABLE_SOURCE_TYPES.includes(link.sourceType);
  // The link must name the very event asked for, and carry a usable id and a known type; otherwise
  // the target page would open on the wrong record or none.
  if (link.eventId !== eventId || !sourceId || !known) return undefined;
  return { path: '/office/business-schedule', query: { sourceId, sourceType: link.sourceType } };
}

async function visitLocation(eventId: string): Promise<PageLocation | undefined> {
  const link = await getOfficeEventVisitLinkApi(eventId, CRM_TAKEOVER_CONFIG);
  const visitId = asUuid(link.visitId);
  if (link.eventId !== eventId || !visitId) return undefined;
  return { path: '/office/visit-schedule', query: { visitId } };
}
