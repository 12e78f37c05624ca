/*
 * Narrows a list of events to those that overlap the asked time, then pages it and runs the answer
 * function on the items of that page alone.
 */
import type { OfficeEvent, OfficeEventPage } from '../../../src/api/office/events';
import { pageOf } from '../../core/paging';
import { eventAnswer } from './event-answer';
import { overlap } from './event-fields';
import type { StoredEvent } from './stored-event';

/** The events of the asked time, also those that began before it. */
export function eventPageOf(
  events: readonly StoredEvent[],
  query: URLSearchParams,
  answer: (event: StoredEvent) => OfficeEvent = eventAnswer,
): OfficeEventPage {
  const asked = { endAt: query.get('to') ?? '', startAt: query.get('from') ?? '' };
  // Any value but the exact word true leaves cancelled events out.
  const cancelled = query.get('includeCancelled') === 'true';
  const found = events.filter(
    (event) => overlap(event, asked) && (cancelled || event.status === 'SCHEDULED'),
  );
  const { items, total } = pageOf(found, query, 0);
  return { items: items.map(answer), total };
}
