/*
 * Joins a customer's follow-ups and communications into one list. Follow-ups pass through as
 * given, so any narrowing of them has to happen before the call; the filters here decide about
 * communications alone. Both kinds get a key prefixed with their kind, which keeps equal ids apart
 * and settles the order of simultaneous entries.
 */
import type { CommunicationRow } from '@/api/channels/communications';
import type { FollowUpRecord } from '@/api/sales/follow-up-operations';
import { shanghaiToday } from '@/shared/date-range';

import type { FollowUpFilters } from './follow-up-filters';

/** A row of the timeline: what was written about a customer, or said to them */
export type FollowUpTimelineItem = { key: string; occurredAt: string } & (
  | { communication: CommunicationRow; kind: 'COMMUNICATION' }
  | { followUp: FollowUpRecord; kind: 'FOLLOWUP' }
);

const ENDED = ['DELETED', 'REVOKED'];

/** Newest first. Communications have neither words nor an activity to look for. */
export function mergeFollowUpTimeline(
  followUps: readonly FollowUpRecord[],
  communications: readonly CommunicationRow[],
  customerId: string,
  filters: FollowUpFilters,
  now = Date.now(),
): FollowUpTimelineItem[] {
  const written = followUps.map((followUp): FollowUpTimelineItem => ({
    followUp,
    key: `followup:${followUp.id}`,
    kind: 'FOLLOWUP',
    occurredAt: followUp.occurredAt,
  }));
  // A keyword or an activity leaves out communications altogether, as does a missing customer; a
  // keyword of blanks counts as none.
  const narrowed = !customerId || filters.keyword.trim() || filters.activity;
  // Keyed by id, so a communication listed twice appears once, with the later row's content.
  const said = new Map(
    communications
      .filter((row) => !narrowed && row.customerId === customerId && isShown(row, filters, now))
      .map((communication): [string, FollowUpTimelineItem] => [
        communication.id,
        {
          communication,
          key: `communication:${communication.id}`,
          kind: 'COMMUNICATION',
          occurredAt: communication.occurredAt,
        },
      ]),
  );
  return [...written, ...said.values()].sort(
    (one, other) =>
      Date.parse(other.occurredAt) - Date.parse(one.occurredAt) || (one.key < other.key ? -1 : 1),
  );
}

function isShown(
  { expiresAt, id, occurredAt, status }: CommunicationRow,
  { from, to }: FollowUpFilters,
  now: number,
): boolean {
  const moment = Date.parse(occurredAt);
  // The comparison is negated because an unreadable expiry parses to NaN, and NaN > now is false:
  // such a row is hidden instead of shown without end.
  if (!id || Number.isNaN(moment) || !(Date.parse(expiresAt) > now)) return false;
  const day = shanghaiToday(moment);
  return !ENDED.includes(status) && (!from || day >= from) && (!to || day <= to);
}
