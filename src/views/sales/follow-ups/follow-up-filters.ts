/*
 * Narrows follow-ups by kind, day and keyword, all of which must fit, then sorts the rest.
 */
import type { ActivityType, FollowUpRecord } from '@/api/sales/follow-up-operations';
import { sortFollowUps } from '@/records/sales';
import { toLocalDateTimeInput } from '@/shared/date-time-input';
import { matchesKeyword } from '@/shared/search-text';

/** Dates are days on the device's calendar, the last one included; the empty text filters nothing. */
export interface FollowUpFilters {
  activity: '' | ActivityType;
  from: string;
  keyword: string;
  to: string;
}

export const noFollowUpFilters = (): FollowUpFilters => ({
  activity: '',
  from: '',
  keyword: '',
  to: '',
});

/** Newest first. */
export function filterFollowUps(
  followUps: readonly FollowUpRecord[],
  { activity, from, keyword, to }: FollowUpFilters,
): FollowUpRecord[] {
  return sortFollowUps(
    followUps.filter(({ activityType, content, occurredAt }) => {
      // Days compare as texts because 'YYYY-MM-DD' sorts like the calendar. '2026-12-18T23:59' is
      // cut to '2026-12-18', which still passes a `to` of that day; with the time left on, it
      // would not.
      const day = toLocalDateTimeInput(occurredAt).slice(0, 10);
      return (
        (!activity || activityType === activity) &&
        (!from || day >= from) &&
        (!to || day <= to) &&
        matchesKeyword([content], keyword)
      );
    }),
  );
}
