import { countUnreadableFollowUpsApi } from '@/api/sales/follow-up-operations';
import type { FollowUpSubjectRef } from '@/api/sales/follow-up-operations';

/** Said of an empty timeline that is not empty for others */
export const NONE_TO_READ_TEXT = '没有您可见的跟进记录';

/** Whether there are follow-ups that the user may not read; a service that cannot tell hides none. */
export function hidesFollowUps(subject: FollowUpSubjectRef): Promise<boolean> {
  return countUnreadableFollowUpsApi(subject).then(
    ({ count }) => count > 0,
    () => false,
  );
}
