/*
 * Tests the rules for sharing an event and for answering an invitation, both what is sent and what
 * is refused, and then the names shown for receivers and creators. The refusals are checked by
 * their message, since the same text covers several causes.
 */
import { expect, test } from 'vitest';

import type { EventParticipation, OfficeEvent } from '@/api/office/events';

import {
  buildSharedEventResponse,
  buildSharingUpdate,
  eventCreatorName,
  receiversOf,
} from './sharing-rules';

/**
 * `u0` to `u20`, one more than the limit; the first twenty of them just fit.
 */
const many = Array.from({ length: 21 }, (_, nth) => `u${nth}`);

test('up to twenty others can be invited, in an order of their own', () => {
  // The order is that of strings, not of numbers: `u10` comes before `u2`.
  expect(buildSharingUpdate('me', ['u2', 'u10', 'u1'], 4)).toEqual({
    expectedRevision: 4,
    participantUserIds: ['u1', 'u10', 'u2'],
  });
  expect(buildSharingUpdate('me', many.slice(0, 20), 1).participantUserIds).toHaveLength(20);
  // In turn: one too many, a duplicate, the user's own id, an id with a leading space, and an
  // empty one.
  for (const selected of [many, ['u1', 'u1'], ['me'], [' u1'], ['']]) {
    expect(() => buildSharingUpdate('me', selected, 1)).toThrow(/^请选择最多 20 位/);
  }
});

const event = { id: 'e1', revision: 3, status: 'SCHEDULED' } as OfficeEvent;
const invited: EventParticipation = {
  eventId: 'e1',
  invitationId: 'i1',
  participantUserId: 'me',
  responseRevision: 0,
  responseStatus: 'PENDING',
};

test('an invitation is answered as it was seen', () => {
  expect(buildSharedEventResponse('me', event, invited, 'ACCEPTED')).toEqual({
    decision: 'ACCEPTED',
    expectedEventRevision: 3,
    expectedResponseRevision: 0,
    invitationId: 'i1',
  });
});

// Each row breaks one condition: a cancelled event, an invitation to another event, another
// person's invitation, the same answer given already, and a negative revision.
test.each([
  [{ ...event, status: 'CANCELLED' }, invited],
  [{ ...event, id: 'e2' }, invited],
  [event, { ...invited, participantUserId: 'u2' }],
  [event, { ...invited, responseStatus: 'ACCEPTED' }],
  [event, { ...invited, responseRevision: -1 }],
] as [OfficeEvent, EventParticipation][])(
  'no answer to what has changed',
  (shown, participation) => {
    expect(() => buildSharedEventResponse('me', shown, participation, 'ACCEPTED')).toThrow(
      '邀请或身份已变化，请读取最新详情后回应',
    );
  },
);

test('whoever was invited stays in reach', () => {
  const members = [
    { departmentId: 'd', displayName: '林若溪', userId: 'me' },
    { departmentId: 'd', displayName: '陈思远', userId: 'u2' },
  ];
  // `u8` is missing from the members but has a name in the invitation; `u9` is in neither, so the
  // id itself is the label. The owner is left out although the members contain it.
  const left = { ...invited, participantName: '赵一帆', participantUserId: 'u8' };
  expect(receiversOf('me', members, ['u2', 'u8', 'u9'], [left])).toEqual([
    { label: '陈思远', userId: 'u2' },
    { label: '赵一帆（已共享）', userId: 'u8' },
    { label: 'u9（已共享）', userId: 'u9' },
  ]);
  // The empty display name makes the username step in.
  const self = { displayName: '', userId: 'me', username: 'linruoxi' };
  expect(eventCreatorName({ ownerUserId: 'me' }, self)).toBe('linruoxi');
  expect(eventCreatorName({ ownerName: '韩临风', ownerUserId: 'u7' }, self)).toBe('韩临风');
  expect(eventCreatorName({ ownerUserId: 'u9' }, self)).toBe('姓名暂不可用');
});
