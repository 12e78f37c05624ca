/*
 * Keeps the whole list of sales reminders in memory, filters it by status and keyword, and lets
 * the user read, ignore or open one. The list is loaded at once, on return to the window and after
 * each action; the later reads are quiet, so the rows stay clickable. An action first stops a read
 * under way, puts the service's row in place, and then reads again. `running` holds the id of the
 * reminder being acted on and keeps out a second action and the refresh on focus.
 */
import { computed, ref, shallowRef } from 'vue';
import { useRouter } from 'vue-router';

import { failingWith } from '@/api/failures/failure-text';
import {
  ignoreWorkbenchNotificationApi,
  listWorkbenchNotificationsApi,
  markSalesReminderRead,
  readWorkbenchNotificationApi,
} from '@/api/reminder-inboxes';
import type { SalesReminder } from '@/api/reminder-inboxes';
import { message } from '@/components/controls';
import { useFocusRefresh } from '@/components/mobile/list/focus-refresh';
import { accessibleLocation } from '@/framework/access/palisk-routes';
import { useLastingPage } from '@/framework/kept-page';
import { useAccessStore } from '@/framework/stores';
import { useStep } from '@/records/use-step';
import { reminderItemRoute } from '@/shared/reminder-items';
import type { ReminderStatus } from '@/shared/reminder-items';
import { matchesKeyword } from '@/shared/search-text';

/**
 * Compared with what came, not sent with the request: 500 rows count as possibly cut off, 499 as
 * complete.
 */
export const REMINDER_LIMIT = 500;

/** The user's own sales reminders, read as a whole and filtered here. */
export function useSalesReminders() {
  const access = useAccessStore();
  const router = useRouter();
  const step = useStep({ describe: failingWith('提醒加载失败，请重试。') });
  const reminders = shallowRef<readonly SalesReminder[]>([]);
  /** False while the list is read again behind the user's back: what is clicked must stay there. */
  const waiting = ref(true);
  const status = ref<'' | ReminderStatus>('');
  const keyword = ref('');
  const running = ref('');

  const shown = computed(() =>
    reminders.value.filter(
      (reminder) =>
        (!status.value || reminder.status === status.value) &&
        matchesKeyword([reminder.reference], keyword.value),
    ),
  );

  useLastingPage();
  // Off during an action, because a list read then could still hold the row as it was before.
  useFocusRefresh(() => load({ quiet: true }), { enabled: () => running.value === '' });
  void load();

  return {
    act,
    failure: step.failure,
    go,
    keyword,
    limited: computed(() => reminders.value.length >= REMINDER_LIMIT),
    load: () => load(),
    loading: computed(() => step.busy.value && waiting.value),
    locationOf,
    narrowed: computed(() => status.value !== '' || keyword.value.trim() !== ''),
    running,
    shown,
    status,
  };

  async function load({ quiet = false } = {}): Promise<void> {
    // Set before the step begins, so a quiet read does not show as loading for a moment.
    waiting.value = !quiet;
    const read = quiet ? step.renew : step.start;
    await read(async (isCurrent) => {
      const answer = await listWorkbenchNotificationsApi();
      if (isCurrent()) reminders.value = answer;
    });
  }

  async function act(reminder: SalesReminder, action: 'ignore' | 'read'): Promise<void> {
    // Holds for the whole list, not just for this row.
    if (running.value) return;
    running.value = reminder.id;
    // A list on its way was read before this.
    step.stop();
    try {
      const send =
        action === 'read' ? readWorkbenchNotificationApi : ignoreWorkbenchNotificationApi;
      // The row changes as soon as the service answers, without waiting for the list.
      replace(await send(reminder.id));
      void message.success(action === 'read' ? '提醒已标记为已读' : '提醒已忽略');
    } catch {
      // The client has told why.
    } finally {
      running.value = '';
    }
    // Also after a failure: the read stopped above has to be made up for, and the row may have
    // changed elsewhere.
    await load({ quiet: true });
  }

  function locationOf(reminder: SalesReminder) {
    return accessibleLocation(reminderItemRoute(reminder), access.accessRoutes);
  }

  /** A page that was sent here has then been received; other records are only looked at. */
  function go(reminder: SalesReminder): void {
    const location = locationOf(reminder);
    if (!location) return;
    // Not awaited, so the page opens at once; `replace` is handed over to take in the updated row.
    if (reminder.itemType === 'DESKTOP_LINK') void markSalesReminderRead(reminder, replace);
    void router.push(location);
  }

  function replace(updated: SalesReminder) {
    // A new array is needed, as a shallowRef does not notice changes inside the old one. An id
    // that is not in the list changes no row.
    reminders.value = reminders.value.map((one) => (one.id === updated.id ? updated : one));
  }
}
