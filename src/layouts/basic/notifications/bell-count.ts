/*
 * Counts unread reminders across the granted inboxes and has the notification store refresh on the
 * same beat. A change of owner or navigation grant clears the count and starts the timer anew.
 * Each tick sets the next one after its reads are done, so slow answers do not pile up, and a page
 * that becomes visible ticks at once.
 */
import { onScopeDispose, ref, watch } from 'vue';
import type { Ref } from 'vue';

import { countInboxUnread } from '@/api/reminder-inboxes';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { grantedReminderInboxes } from '@/api/unread-counts';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { useAccessStore } from '@/framework/stores';
import { createTurns } from '@/shared/late-answers';

import { useNotificationInboxStore } from './notification-inbox';

const pause = 30_000;
/** The page's own first reads go before. */
const firstPause = 1000;

/** Unread notifications and reminders together, read again while the bell's panel is closed. */
export function useBellCount(options: { open: Ref<boolean>; owner: Ref<string> }) {
  const { open, owner } = options;
  const access = useAccessStore();
  const inbox = useNotificationInboxStore();
  const reminders = ref(0);

  const counts = createTurns();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let disposed = false;

  watch(
    [owner, navigationSnapshot],
    () => {
      open.value = false;
      // Ends counts still on their way, so that the former owner's sum cannot land after the reset
      // to zero.
      counts.end();
      reminders.value = 0;
      inbox.scope(owner.value);
      clearTimeout(timer);
      timer = setTimeout(tick, firstPause);
    },
    { immediate: true },
  );
  watch(() => inbox.reminderCounts, countReminders);
  document.addEventListener('visibilitychange', onVisibility);
  onScopeDispose(() => {
    disposed = true;
    counts.end();
    clearTimeout(timer);
    document.removeEventListener('visibilitychange', onVisibility);
  });

  async function tick() {
    if (disposed) return;
    // Another tab may have signed out, which is no news to tell every half minute.
    if (!open.value && !document.hidden && access.accessToken) {
      await Promise.all([inbox.refresh(owner.value), countReminders()]);
    }
    // The owner scope may have gone during the reads, and a timer set now would never be cleared.
    if (disposed) return;
    // A tick from the visibility event can overlap with a timed one; clearing first leaves a
    // single timer.
    clearTimeout(timer);
    timer = setTimeout(tick, pause);
  }

  async function countReminders() {
    const isCurrent = counts.begin();
    const inboxes = owner.value ? grantedReminderInboxes(navigationSnapshot.value) : [];
    const found = await Promise.all(
      inboxes.map(({ path }) =>
        countInboxUnread(path, CRM_TAKEOVER_CONFIG).then(
          ({ count }) => count,
          () => 0,
        ),
      ),
    );
    // An inbox that fails counts as 0, so 3, a failure and 2 give 5. A newer count makes this one
    // void.
    if (isCurrent()) reminders.value = found.reduce((total, count) => total + count, 0);
  }

  function onVisibility() {
    if (!document.hidden) void tick();
  }

  return { countReminders, reminders };
}
