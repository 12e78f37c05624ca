import type { EventParticipation, OfficeEvent } from '../../../src/api/office/events';
import { forbidden, notFound } from '../../core/error';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';

export interface StoredEvent extends OfficeEvent {
  /** One for each colleague whom the owner shares the event with. */
  participations: EventParticipation[];
}

const hour = 60 * 60 * 1000;

/** Of everyone; the first one is shared with all colleagues when the owner leads them. */
const samples = [
  {
    description: '过一遍本周商机，每人准备两个重点客户。',
    location: '三楼会议室',
    startsIn: 3,
    title: '本周销售例会',
  },
  {
    description: '带上测量方案与安装图纸。',
    location: '杭州滨江厂区',
    startsIn: 4.5,
    title: '云杉精密现场勘测',
  },
  { description: '', location: '', startsIn: 26, title: '准备下周报价' },
];

/** The personal calendars, and what their owners share. */
export function eventBook(gateway: Gateway) {
  const events = new Map(gateway.users.flatMap(seedEvents).map((event) => [event.id, event]));

  return { agendaOf, events, own, sharedWith, withdraw };

  /** A user's own events and the shared ones that the user accepted, the earliest first. */
  function agendaOf({ id }: GatewayUser): StoredEvent[] {
    return [...events.values()]
      .filter(
        ({ ownerUserId, participations }) =>
          ownerUserId === id ||
          participations.some(
            ({ participantUserId, responseStatus }) =>
              participantUserId === id && responseStatus === 'ACCEPTED',
          ),
      )
      .sort((one, other) => one.startAt.localeCompare(other.startAt));
  }

  function own(id: string | undefined, user: GatewayUser): StoredEvent {
    const event = events.get(id ?? '');
    if (event?.ownerUserId !== user.id) throw notFound();
    return event;
  }

  function sharedWith(id: string | undefined, user: GatewayUser) {
    const event = events.get(id ?? '');
    if (!event) throw notFound();
    const participation = event.participations.find(
      ({ participantUserId }) => participantUserId === user.id,
    );
    if (!participation) throw forbidden('该日程已不再与您共享。');
    return { event, participation };
  }

  /** The owner takes the share back from a colleague. */
  function withdraw(id: string, userId: string): void {
    const event = events.get(id);
    if (!event) return;
    event.revision += 1;
    event.participations = event.participations.filter(
      ({ participantUserId }) => participantUserId !== userId,
    );
  }

  function seedEvents(user: GatewayUser, index: number): StoredEvent[] {
    const leads = user.roles.some(({ code }) => code === 'sales_manager');
    return samples.slice(leads ? 0 : 1).map(({ startsIn, ...words }, nth) => {
      const at = (hours: number) => new Date(gateway.clock.now() + hours * hour).toISOString();
      const id = seedId('office-event', index * samples.length + nth);
      return {
        ...words,
        endAt: at(startsIn + 1),
        id,
        ownerUserId: user.id,
        participations: leads && nth === 0 ? colleaguesOf(user).map(invited(id)) : [],
        revision: 1,
        startAt: at(startsIn),
        status: 'SCHEDULED',
      };
    });
  }

  function colleaguesOf({ id, tenantId }: GatewayUser): GatewayUser[] {
    return gateway.users.filter((user) => user.tenantId === tenantId && user.id !== id);
  }
}

const invited =
  (eventId: string) =>
  ({ id: participantUserId }: GatewayUser): EventParticipation => ({
    eventId,
    invitationId: seedId(`invitation ${eventId}`, Number(participantUserId)),
    participantUserId,
    responseRevision: 1,
    responseStatus: 'ACCEPTED',
  });
