import type { OfficeEvent } from '../../../src/api/office/events';
import type { StoredEvent } from './stored-event';

/** An event as its owner and its receivers see it. */
export function eventAnswer({ origin, participations: _, ...event }: StoredEvent): OfficeEvent {
  const kind = origin?.type === 'CUSTOMER_VISIT_DUE' ? 'visit' : 'business';
  return { ...event, madeFrom: origin ? kind : null };
}
