/*
 * Builds a check that compares one leave with the LEAVE records in the tenant's book, and throws
 * if another one of the same person overlaps it and still holds its time.
 */
import type { Gateway } from '../../core/types';
import { overlap } from '../calendar/event-fields';
import { hrBook } from './hr-book';
import type { StoredHrRecord } from './stored-record';
import { refused } from './stored-record';

/**
 * The id is optional: without one, no stored record is passed over as the leave itself.
 */
type Leave = Partial<Pick<StoredHrRecord, 'id'>> &
  Pick<StoredHrRecord, 'data' | 'subjectUserId' | 'tenantId'>;

/**
 * A leave in any other status no longer blocks its time.
 */
const stands = ['APPROVED', 'DRAFT', 'SUBMITTED'];

const spanOf = ({ data }: Pick<Leave, 'data'>) => ({
  endAt: String(data.endsAt),
  startAt: String(data.startsAt),
});

/** Refuses a second leave for the same time: its hours would count twice. */
export function expectFreeTime(gateway: Gateway) {
  const book = gateway.part(hrBook);

  return (leave: Leave): void => {
    const taken = book
      .ofKind(leave.tenantId, 'LEAVE')
      .some(
        (other) =>
          other.id !== leave.id &&
          other.subjectUserId === leave.subjectUserId &&
          stands.includes(other.status) &&
          overlap(spanOf(other), spanOf(leave)),
      );
    if (taken) throw refused('该时段已有请假申请。');
  };
}
