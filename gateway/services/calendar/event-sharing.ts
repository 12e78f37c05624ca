/*
 * Serves the routes with which owners share events and receivers read and answer them. Handlers
 * for a single event first look it up through the event book, by sharedWith for receivers and by
 * own for owners, which both throw when the user has no part in it. Writing handlers then check
 * the revisions that the client sent before they change anything, and answer from the edited
 * event.
 */
import type {
  EventResponseRequest,
  EventSharing,
  EventSharingUpdate,
  OfficeEventPage,
  ParticipantDirectory,
  SharedEventView,
} from '../../../src/api/office/events';
import { directory } from '../../core/directory';
import { conflict, expectVersion } from '../../core/error';
import type { Gateway } from '../../core/types';
import { eventAnswer } from './event-answer';
import { eventBook } from './event-book';
import { eventPageOf } from './event-page';
import type { StoredEvent } from './stored-event';

const path = '/crm-office/v1/office-events';
const readers = { pages: ['/office/calendar-sharing'] };
const writers = { ...readers, buttons: ['CRM_CALENDAR_WRITE'] };

/** Events shared with colleagues, and their answers. */
export function registerEventSharing(gateway: Gateway): void {
  const book = gateway.part(eventBook);
  const { nameOf } = gateway.part(directory);

  gateway.get<never, ParticipantDirectory>(
    `${path}/participants`,
    ({ user }) => ({
      members: book.invitable(user).map(({ departmentId, displayName, userId }) => ({
        departmentId,
        displayName,
        userId,
      })),
    }),
    readers,
  );

  // The events come from sharedWithUser, so sharedWith finds a participation for each of them and
  // does not throw here.
  gateway.get<never, OfficeEventPage>(
    `${path}/shared`,
    ({ query, user }) =>
      eventPageOf(book.sharedWithUser(user), query, (event) => ({
        ...eventAnswer(event),
        responseStatus: book.sharedWith(event.id, user).participation.responseStatus,
      })),
    readers,
  );

  gateway.get<never, SharedEventView>(
    `${path}/shared/:id/participation`,
    ({ params, user }) => {
      const { event, participation } = book.sharedWith(params.id, user);
      const ownerName = nameOf(event.ownerUserId);
      return { event: { ...eventAnswer(event), ownerName }, participation };
    },
    { pages: [...readers.pages, '/office/calendar', '/office/event-reminders'] },
  );

  gateway.post<EventResponseRequest, SharedEventView>(
    `${path}/shared/:id/response`,
    ({ body, params, user }) => {
      const { event, participation } = book.sharedWith(params.id, user);
      expectVersion(event.revision, body.expectedEventRevision);
      expectVersion(participation.responseRevision, body.expectedResponseRevision);
      // Whoever was removed and invited again has a new invitation whose response revision starts
      // at 0 once more; the id tells the two apart.
      if (body.invitationId !== participation.invitationId) throw conflict('邀请已变化。');
      // Whatever is not ACCEPTED counts as declined, a missing decision too.
      book.respond(event, user, body.decision === 'ACCEPTED' ? 'ACCEPTED' : 'DECLINED');
      // respond edits this very participation, so the answer carries the new status and response
      // revision.
      return { event: eventAnswer(event), participation };
    },
    writers,
  );

  gateway.get<never, EventSharing>(
    `${path}/:id/sharing`,
    ({ params, user }) => sharingOf(book.own(params.id, user)),
    readers,
  );

  gateway.put<EventSharingUpdate, EventSharing>(
    `${path}/:id/sharing`,
    ({ body, params, user }) => {
      const event = book.own(params.id, user);
      expectVersion(event.revision, body.expectedRevision);
      book.share(event, user, body.participantUserIds);
      return sharingOf(event);
    },
    writers,
  );

  // Must be called after share, not before, because share puts a new array of participations in
  // place.
  function sharingOf(event: StoredEvent): EventSharing {
    const { participations } = event;
    return {
      event: eventAnswer(event),
      participantUserIds: participations.map(({ participantUserId }) => participantUserId),
      participations: participations.map((entry) => ({
        ...entry,
        participantName: nameOf(entry.participantUserId),
      })),
    };
  }
}
