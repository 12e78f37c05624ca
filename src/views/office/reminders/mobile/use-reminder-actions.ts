import { computed, ref } from 'vue';
import { useRouter } from 'vue-router';

import {
  markSalesReminderRead,
  readOfficeEventReminderApi,
  readOfficeReminderApi,
  readWorkbenchNotificationApi,
} from '@/api/reminder-inboxes';
import { CRM_SILENT_CONFIG } from '@/api/request';
import { describeRequestFailure } from '@/api/failures/request-failure';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { message } from '@/components/controls';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { useAccessStore, useUserStore } from '@/framework/stores';
import { useBadgeRefresh, useMobileNavigator } from '@/shell/mobile-shell';

import { canMarkInbox, EVENT_INBOX, reminderRow, SALES_INBOX, TASK_INBOX } from './reminder-rows';
import type { ReminderEntry, ReminderInboxPath } from './reminder-rows';

const readers = {
  [EVENT_INBOX]: readOfficeEventReminderApi,
  [SALES_INBOX]: readWorkbenchNotificationApi,
  [TASK_INBOX]: readOfficeReminderApi,
};

/** What the user does with a reminder on the phone, in the centre and in each inbox. */
export function useReminderActions(options: {
  /** A reminder of the inbox is read by now. */
  onChanged: (inbox: ReminderInboxPath) => unknown;
}) {
  const access = useAccessStore();
  const navigator = useMobileNavigator();
  const refreshBadges = useBadgeRefresh();
  const router = useRouter();
  const user = useUserStore();
  const marking = ref('');
  const reader = computed(() => ({
    routes: access.accessRoutes,
    userId: String(user.userInfo?.userId ?? ''),
  }));

  return { canMark, go, mark, marking, rowOf };

  function canMark(inbox: string): boolean {
    return canMarkInbox(inbox, navigationSnapshot.value);
  }

  function rowOf(entry: ReminderEntry) {
    return reminderRow(entry, reader.value);
  }

  async function mark({ inbox, row }: ReminderEntry): Promise<void> {
    if (marking.value) return;
    marking.value = row.id;
    try {
      await readers[inbox](row.id);
      noteChange(inbox);
    } catch (error) {
      tellReminderFailure(error, () => noteChange(inbox));
    } finally {
      marking.value = '';
    }
  }

  /** Whoever goes to the matter has read the reminder; nothing waits for that. */
  function go(entry: ReminderEntry): void {
    const { location, unread } = rowOf(entry);
    if (!location) return;
    if (unread) void markQuietly(entry);
    void (navigator ? navigator.open(location) : router.push(location));
  }

  async function markQuietly({ inbox, row }: ReminderEntry): Promise<void> {
    if (inbox === SALES_INBOX) {
      await markSalesReminderRead(row, () => noteChange(inbox));
    } else if (canMark(inbox)) {
      await readers[inbox](row.id, CRM_SILENT_CONFIG).then(
        () => noteChange(inbox),
        () => undefined,
      );
    }
  }

  function noteChange(inbox: ReminderInboxPath) {
    refreshBadges();
    options.onChanged(inbox);
  }
}

/** An expired sign-in has a dialog of its own. What may have been done all the same is looked at again. */
export function tellReminderFailure(error: unknown, renew?: () => unknown): void {
  if (definiteFailureStatus(error) === undefined) renew?.();
  const context = { action: 'action', surface: 'mobile-page' } as const;
  const { message: text, situation } = describeRequestFailure(error, context);
  if (situation !== 'session-expired' && situation !== 'aborted') void message.warning(text, 8);
}
