/*
 * Words the notifications about shared events and hands them to the notification book. The event
 * book calls in here after it has edited the event, so titles, times and answers are read in their
 * new state. News to guests runs through tell with the owner as sender; an answer goes the other
 * way, from guest to owner.
 */
import type { EventDecision, EventParticipation } from '../../../src/api/office/events';
import { formatSalesDateTime } from '../../../src/shared/shanghai-time';
import { directory } from '../../core/directory';
import type { Gateway, GatewayUser } from '../../core/types';
import { notificationBook } from '../notifications';
import type { StoredEvent } from './stored-event';

const page = '/office/calendar-sharing';

/** Tells guests what becomes of a shared event, and its owner what they answer. */
export function eventNews(gateway: Gateway) {
  const bell = gateway.part(notificationBook);
  const { nameOf } = gateway.part(directory);

  return { answered, cancelled, changed, invited, withdrawn };

  // The event book passes just the added guests, so those who keep their place are not invited
  // twice.
  function invited(event: StoredEvent, guests: readonly string[]): void {
    const { ownerUserId, startAt, title } = event;
    const when = formatSalesDateTime(startAt);
    tell(event, guests, `${nameOf(ownerUserId)}邀请您参加日程“${title}”（${when}），请确认`);
  }

  /** Whoever accepted the old times is asked again. */
  function changed(event: StoredEvent, moved: boolean): void {
    const { participations, startAt, title } = event;
    const text = moved
      ? `日程“${title}”改为 ${formatSalesDateTime(startAt)} 开始，请重新确认`
      : `日程“${title}”的内容已修改`;
    tell(event, comingTo(participations), text);
  }

  function cancelled(event: StoredEvent): void {
    const { cancelReason, participations, title } = event;
    tell(event, comingTo(participations), `日程“${title}”已取消：${cancelReason}`);
  }

  /** There is nothing left that they could open. */
  function withdrawn(event: StoredEvent, guests: readonly EventParticipation[]): void {
    const text = `${nameOf(event.ownerUserId)}不再与您共享日程“${event.title}”`;
    // The default path would name an event that sharedWith no longer finds for these guests.
    tell(event, comingTo(guests), text, page);
  }

  function answered(
    { id, ownerUserId, title }: StoredEvent,
    guest: GatewayUser,
    decision: EventDecision,
  ): void {
    const answer = decision === 'ACCEPTED' ? '接受' : '拒绝';
    // Guest and owner change places: the guest is the sender, and the link has the scope mine
    // instead of received.
    bell.tell(guest.id, [ownerUserId], {
      category: 'TASK',
      targetPath: `${page}?eventId=${id}&scope=mine`,
      title: `${nameOf(guest.id)}已${answer}日程“${title}”`,
    });
  }

  function tell(
    { id, ownerUserId }: StoredEvent,
    guests: readonly string[],
    title: string,
    targetPath = `${page}?eventId=${id}&scope=received`,
  ): void {
    bell.tell(ownerUserId, guests, { category: 'TASK', targetPath, title });
  }
}

/**
 * Whoever declined is not bothered further; PENDING stays in, because somebody who has not
 * answered yet may still come.
 */
const comingTo = (guests: readonly EventParticipation[]) =>
  guests
    .filter(({ responseStatus }) => responseStatus !== 'DECLINED')
    .map(({ participantUserId }) => participantUserId);
