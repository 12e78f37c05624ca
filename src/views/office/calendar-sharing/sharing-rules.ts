/*
 * Builds the bodies for sharing an event and for answering an invitation, and the labels around
 * both. The builders check their input first and throw a text meant for the user, so an invalid
 * body is never returned. They leave out the request id, which the return types exclude. The
 * functions keep no state; what they need comes in as arguments.
 */
import type {
  EventDecision,
  EventParticipation,
  EventResponseRequest,
  EventSharingUpdate,
  OfficeEvent,
  ShareableMember,
} from '@/api/office/events';
import { formatUserName } from '@/shared/display-format';

const MOST = 20;

/** Only what stands in the own calendar can be shared. */
export const FIRST_SHARED_TEXT = '请先在“我的日程”中新建日程，再到这里邀请同事。';

/** What is sent to share an event with exactly these people. */
export function buildSharingUpdate(
  userId: string,
  selected: readonly string[],
  expectedRevision: number,
): Omit<EventSharingUpdate, 'requestId'> {
  // An empty selection passes, which means sharing with nobody. Duplicates show in the size of the
  // set: `['u1', 'u1']` has length 2 but size 1.
  const valid =
    userId !== '' &&
    selected.length <= MOST &&
    new Set(selected).size === selected.length &&
    selected.every((id) => id !== '' && id === id.trim() && id !== userId);
  if (!valid) throw new Error('请选择最多 20 位不同的接收者，不包含自己');
  // Sorting a copy leaves the caller's selection alone, and the same people give the same body in
  // whatever order they were ticked.
  return { expectedRevision, participantUserIds: [...selected].sort() };
}

/** What is sent to answer an invitation. */
export function buildSharedEventResponse(
  userId: string,
  event: OfficeEvent,
  participation: EventParticipation,
  decision: EventDecision,
): Omit<EventResponseRequest, 'requestId'> {
  const { invitationId, responseRevision } = participation;
  // Event and participation must belong together and to this user, and the decision must differ
  // from the present status, so repeating an answer is refused here.
  const valid =
    userId !== '' &&
    event.status === 'SCHEDULED' &&
    event.id === participation.eventId &&
    participation.participantUserId === userId &&
    invitationId !== '' &&
    participation.responseStatus !== decision &&
    Number.isInteger(responseRevision) &&
    responseRevision >= 0;
  if (!valid) throw new Error('邀请或身份已变化，请读取最新详情后回应');
  return {
    decision,
    expectedEventRevision: event.revision,
    expectedResponseRevision: responseRevision,
    invitationId,
  };
}

/**
 * Any other status, including none, reads as still to be confirmed.
 */
export function participationLabel(responseStatus?: string): string {
  if (responseStatus === 'ACCEPTED') return '已接受';
  return responseStatus === 'DECLINED' ? '已拒绝/退出' : '待确认';
}

/** In a list: what is left to do about the event comes first. */
export function sharedEventStatus({ responseStatus, status }: OfficeEvent): string {
  // Cancellation wins over any answer. Without a response status the event counts as arranged, a
  // case `participationLabel` would show as unconfirmed.
  if (status === 'CANCELLED') return '已取消';
  return responseStatus === undefined ? '已安排' : participationLabel(responseStatus);
}

export function eventCreatorName(
  { ownerName, ownerUserId }: Pick<OfficeEvent, 'ownerName' | 'ownerUserId'>,
  self: { displayName?: string; userId: string; username?: string },
): string {
  // `ownerName` belongs to the owner only, so the user's own id is looked up by username instead.
  const nameOf = (id: string) => (id === self.userId ? self.username : ownerName);
  return formatUserName(ownerUserId, nameOf, {
    self: { name: self.displayName, userId: self.userId },
    unavailableText: '姓名暂不可用',
  });
}

/** The members who can be ticked, then those who were invited before and are no longer listed. */
export function receiversOf(
  ownerUserId: string,
  members: readonly ShareableMember[],
  saved: readonly string[],
  invited: readonly EventParticipation[],
): { label: string; userId: string }[] {
  const nameOf = (userId: string) =>
    invited.find(({ participantUserId }) => participantUserId === userId)?.participantName;
  const listed = members
    .filter(({ userId }) => userId !== ownerUserId)
    .map(({ displayName: label, userId }) => ({ label, userId }));
  const known = new Set(listed.map(({ userId }) => userId));
  // Were these left out, nobody could untick them. With `u2` listed and `u2`, `u8` saved, only
  // `u8` is appended, marked as shared already.
  const unlisted = saved.filter((userId) => !known.has(userId));
  return [
    ...listed,
    ...unlisted.map((userId) => ({ label: `${nameOf(userId) ?? userId}（已共享）`, userId })),
  ];
}
