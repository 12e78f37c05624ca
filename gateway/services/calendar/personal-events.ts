import type {
  EventCancelRequest,
  OfficeEvent,
  OfficeEventPage,
  OfficeEventWrite,
} from '../../../src/api/office/events';
import { expectVersion } from '../../core/error';
import type { Gateway } from '../../core/types';
import { eventAnswer } from './event-answer';
import { eventBook } from './event-book';
import { eventPageOf } from './event-page';

const path = '/crm-office/v1/office-events';
const pages = ['/office/calendar', '/office/calendar-sharing', '/overview'];
const writers = { buttons: ['CRM_CALENDAR_WRITE'], pages: ['/office/calendar'] };

/** A user's own calendar. */
export function registerPersonalEvents(gateway: Gateway): void {
  const book = gateway.part(eventBook);

  gateway.get<never, OfficeEventPage>(
    path,
    ({ query, user }) => eventPageOf(book.ownedBy(user), query),
    { pages },
  );

  gateway.get<never, OfficeEventPage>(
    `${path}/agenda`,
    ({ query, user }) => eventPageOf(book.agendaOf(user), query),
    { pages },
  );

  gateway.get<never, OfficeEvent>(
    `${path}/:id`,
    ({ params, user }) => eventAnswer(book.own(params.id, user)),
    // Reminders and links to business records lead to the event as well.
    {
      pages: [
        ...pages,
        '/office/business-schedule',
        '/office/event-reminders',
        '/office/visit-schedule',
        '/sales/visits',
      ],
    },
  );

  gateway.post<OfficeEventWrite, OfficeEvent>(
    path,
    ({ body, user }) => eventAnswer(book.add(user, body)),
    writers,
  );

  gateway.put<OfficeEventWrite, OfficeEvent>(
    `${path}/:id`,
    ({ body, params, user }) => {
      const event = book.own(params.id, user);
      expectVersion(event.revision, body.expectedRevision);
      book.change(event, user, body);
      return eventAnswer(event);
    },
    writers,
  );

  gateway.post<EventCancelRequest, OfficeEvent>(
    `${path}/:id/cancel`,
    ({ body, params, user }) => {
      const event = book.own(params.id, user);
      expectVersion(event.revision, body.expectedRevision);
      book.cancel(event, body.reason);
      return eventAnswer(event);
    },
    writers,
  );
}
