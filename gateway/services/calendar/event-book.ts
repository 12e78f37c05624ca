/*
 * Keeps the calendar events in one map in memory and carries out what changes them. Callers fetch
 * an event with own or sharedWith, which throw when the user has no part in it, and pass that
 * object on to be edited in place. Checks come before edits, so a refused request leaves the event
 * as it was. Changes by the owner raise the event's revision, and news goes to the guests only
 * after the edit.
 */
import type { EventDecision, OfficeEventFields } from '../../../src/api/office/events';
import type { Member } from '../../core/directory';
import { conflict, invalid, notFound } from '../../core/error';
import { receiversOn } from '../../core/page-rights';
import { textOf } from '../../core/text-of';
import type { Gateway, GatewayUser } from '../../core/types';
import { eventNews } from './event-news';
import { checkedEvent, overlap, sameSpan } from './event-fields';
import type { Span } from './event-fields';
import { seedEvents } from './event-seed';
import type { EventOrigin, StoredEvent } from './stored-event';

const most = 20;
const words = ['description', 'location', 'title'] as const;

/** The personal calendars, and what their owners share; reminders follow from them. */
export function eventBook(gateway: Gateway) {
  const events = new Map(seedEvents(gateway).map((event) => [event.id, event]));
  const news = gateway.part(eventNews);

  return {
    add,
    agendaOf,
    callOffAhead,
    cancel,
    change,
    events,
    invitable,
    own,
    ownedBy,
    respond,
    share,
    sharedWith,
    sharedWithUser,
    withdraw,
  };

  /** A user's own events and the shared ones that the user accepted, the earliest first. */
  function agendaOf(user: GatewayUser): StoredEvent[] {
    const accepted = sharedWithUser(user).filter(
      (event) =>
        event.status === 'SCHEDULED' &&
        participationOf(event, user.id)?.responseStatus === 'ACCEPTED',
    );
    // Own events come in whatever their status, cancelled ones too, while shared ones must be
    // scheduled; whoever looks for free time has to filter again, as expectFree does.
    return [...ownedBy(user), ...accepted].sort(byStart);
  }

  function ownedBy({ id }: GatewayUser): StoredEvent[] {
    return [...events.values()].filter(({ ownerUserId }) => ownerUserId === id).sort(byStart);
  }

  function sharedWithUser({ id }: GatewayUser): StoredEvent[] {
    return [...events.values()].filter((event) => participationOf(event, id)).sort(byStart);
  }

  function own(id: string | undefined, user: GatewayUser): StoredEvent {
    const event = events.get(id ?? '');
    // A missing event and somebody else's fail in the same way, so the answer does not tell
    // whether the id exists.
    if (event?.ownerUserId !== user.id) throw notFound();
    return event;
  }

  /** An event that is no longer shared does not exist for the receiver. */
  function sharedWith(id: string | undefined, user: GatewayUser) {
    const event = events.get(id ?? '');
    const participation = event && participationOf(event, user.id);
    if (!participation) throw notFound();
    return { event, participation };
  }

  function add(
    user: GatewayUser,
    sent: Partial<OfficeEventFields>,
    origin?: EventOrigin,
  ): StoredEvent {
    const fields = checkedEvent(sent);
    expectFree(user, fields);
    const event: StoredEvent = {
      ...fields,
      id: crypto.randomUUID(),
      ...(origin && { origin }),
      ownerUserId: user.id,
      participations: [],
      revision: 1,
      status: 'SCHEDULED',
    };
    events.set(event.id, event);
    return event;
  }

  /** Whoever accepted the old times is asked again about new ones. */
  function change(event: StoredEvent, user: GatewayUser, sent: Partial<OfficeEventFields>): void {
    expectScheduled(event);
    const fields = checkedEvent(sent);
    // The event itself is left out, or a small move would clash with its own old time. Only the
    // owner's agenda is checked here; guests are checked when they accept.
    expectFree(user, fields, event);
    // Here and in the next line the old values are compared, so both must stand before the
    // assignment below. Times count as instants: 09:00+08:00 rewritten as 01:00Z moves nothing.
    const moves = !sameSpan(event, fields);
    const rewritten = words.some((key) => (event[key] ?? '') !== fields[key]);
    if (moves) {
      event.participations = event.participations.map((participation) => ({
        ...participation,
        responseRevision: participation.responseRevision + 1,
        responseStatus: 'PENDING',
      }));
    }
    Object.assign(event, fields);
    event.revision += 1;
    // The reset above matters here: after a move even those who had declined are PENDING and get
    // the news, while a mere change of words passes them by.
    if (moves || rewritten) news.changed(event, moves);
  }

  function cancel(event: StoredEvent, sent: unknown): void {
    expectScheduled(event);
    const reason = textOf(sent);
    if (!reason || reason.length > 1000) throw invalid({ reason: '请填写1至1000字的取消原因。' });
    // The reason has to be stored before the news goes out, whose text quotes it.
    event.cancelReason = reason;
    event.revision += 1;
    event.status = 'CANCELLED';
    news.cancelled(event);
  }

  /** Of what somebody has still before them, whatever is meant; the guests are told. */
  function callOffAhead(
    ownerUserId: string,
    reason: string,
    isMeant: (event: StoredEvent) => boolean,
  ): void {
    for (const event of events.values()) {
      const ahead = event.status === 'SCHEDULED' && Date.parse(event.endAt) > gateway.clock.now();
      if (event.ownerUserId === ownerUserId && ahead && isMeant(event)) cancel(event, reason);
    }
  }

  /** Who can answer an invitation. */
  function invitable(user: GatewayUser): Member[] {
    return receiversOn(gateway, user, '/office/calendar-sharing');
  }

  /** The receivers are the given ones from now on; only new ones must still be colleagues. */
  function share(event: StoredEvent, user: GatewayUser, sent: unknown): void {
    // Anything but an array counts as an empty list, which takes the event back from everyone. The
    // Set drops duplicates, so they do not count towards the limit.
    const wanted = new Set(Array.isArray(sent) ? sent.map(String) : []);
    const known = new Map(event.participations.map((entry) => [entry.participantUserId, entry]));
    const added = [...wanted].filter((userId) => !known.has(userId));
    const allowed = new Set(invitable(user).map(({ userId }) => userId));
    if (wanted.size > most || !added.every((userId) => allowed.has(userId))) {
      throw invalid({ participantUserIds: '请选择最多20位本部门或下级部门的成员。' });
    }
    // A cancelled event can still lose receivers, but gains none.
    if (added.length > 0) expectScheduled(event);
    // Worked out from the old list, so it has to precede the assignment. With A and B known and B
    // and C wanted, A is left, B keeps its entry and answer, and C starts as PENDING.
    const left = event.participations.filter((entry) => !wanted.has(entry.participantUserId));
    event.participations = [...wanted].map(
      (participantUserId) =>
        known.get(participantUserId) ?? {
          eventId: event.id,
          invitationId: crypto.randomUUID(),
          participantUserId,
          responseRevision: 0,
          responseStatus: 'PENDING',
        },
    );
    event.revision += 1;
    news.invited(event, added);
    news.withdrawn(event, left);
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

  // Only the response revision rises, not that of the event, so one guest's answer does not
  // outdate what the other guests have loaded.
  function respond(event: StoredEvent, user: GatewayUser, decision: EventDecision): void {
    expectScheduled(event);
    const participation = participationOf(event, user.id);
    if (!participation) throw notFound();
    // A user may accept twice; the event is then in their agenda already and must not clash with
    // itself. Declining needs no free time.
    if (decision === 'ACCEPTED') expectFree(user, event, event);
    participation.responseRevision += 1;
    participation.responseStatus = decision;
    news.answered(event, user, decision);
  }

  /** Cancelled events take up no time. */
  function expectFree(user: GatewayUser, span: Span, except?: StoredEvent): void {
    const taken = agendaOf(user).some(
      (event) => event !== except && event.status === 'SCHEDULED' && overlap(event, span),
    );
    if (taken) throw conflict('该时间已有其他日程。');
  }
}

/**
 * Gives the stored entry itself, not a copy, which is why respond can record an answer by editing
 * it.
 */
function participationOf({ participations }: StoredEvent, userId: string) {
  return participations.find(({ participantUserId }) => participantUserId === userId);
}

function expectScheduled({ status }: StoredEvent): void {
  if (status !== 'SCHEDULED') throw conflict('日程已取消。');
}

const byStart = (one: Span, other: Span) => Date.parse(one.startAt) - Date.parse(other.startAt);
