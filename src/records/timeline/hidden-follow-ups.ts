import { ref } from 'vue';

import { countUnreadableFollowUpsApi } from '@/api/sales/follow-up-operations';
import type { FollowUpRecord, FollowUpSubjectRef } from '@/api/sales/follow-up-operations';

/** Said of an empty timeline that is not empty for others */
export const NONE_TO_READ_TEXT = '没有您可见的跟进记录';

/**
 * Whether there are follow-ups that the user may not read. It is known later than the rest: until
 * then an empty timeline keeps the line for it free, so that no text changes while it is read.
 */
export function useHiddenFollowUps() {
  const hidden = ref<boolean>();

  return { forget, hidden, look };

  function forget() {
    hidden.value = undefined;
  }

  /** Only an empty timeline asks; a service that cannot tell hides none. */
  async function look(
    subject: FollowUpSubjectRef,
    found: readonly FollowUpRecord[],
    isCurrent: () => boolean,
  ): Promise<void> {
    if (found.length > 0) return forget();
    const { count } = await countUnreadableFollowUpsApi(subject).catch(() => ({ count: 0 }));
    if (isCurrent()) hidden.value = count > 0;
  }
}
