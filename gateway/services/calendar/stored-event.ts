import type { EventParticipation, OfficeEvent } from '../../../src/api/office/events';
import type { DatedSource } from './dated-source';

/** The business record that an event was made from, as it was then. */
export interface EventOrigin extends Pick<
  DatedSource,
  'dueAt' | 'entityId' | 'entityType' | 'id' | 'type' | 'version'
> {
  checkedAt: string;
  /** Where the event was put for it */
  startAt: string;
}

export interface StoredEvent extends OfficeEvent {
  origin?: EventOrigin;
  /** One for each colleague whom the owner shares the event with. */
  participations: EventParticipation[];
}
