import type { OfficeEvent, SharedEventView } from '../../../src/api/office/events';
import type { Gateway } from '../../core/types';
import { eventBook } from './event-book';
import type { StoredEvent } from './event-book';

const path = '/crm-office/v1/office-events';
/** Reminders lead to the event as well. */
const readers = { pages: ['/office/calendar', '/office/event-reminders'] };

export function registerCalendar(gateway: Gateway): void {
  const book = gateway.part(eventBook);

  gateway.get<never, SharedEventView>(
    `${path}/shared/:id/participation`,
    ({ params, user }) => {
      const { event, participation } = book.sharedWith(params.id, user);
      return { event: answerOf(event), participation };
    },
    readers,
  );

  gateway.get<never, OfficeEvent>(
    `${path}/:id`,
    ({ params, user }) => answerOf(book.own(params.id, user)),
    readers,
  );
}

const answerOf = ({ participations: _, ...event }: StoredEvent): OfficeEvent => event;
