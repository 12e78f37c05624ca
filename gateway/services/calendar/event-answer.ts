import type { OfficeEvent } from '../../../src/api/office/events';
import type { StoredEvent } from './stored-event';

/** An event as its owner and its receivers see it. */
export const eventAnswer = ({
  origin: _,
  participations: __,
  ...event
}: StoredEvent): OfficeEvent => event;
