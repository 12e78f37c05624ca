import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import {
  ackableReminderInboxes,
  countInboxUnread,
  markInboxesReadAll,
} from '@/api/reminder-inboxes';
import type { InboxUnreadCount } from '@/api/reminder-inboxes';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { grantedReminderInboxes } from '@/api/unread-counts';
import { message } from '@/components/controls';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { createTurns } from '@/shared/late-answers';

export interface ReminderRow {
  /** None before the first count. */
  count?: InboxUnreadCount;
  failed: boolean;
  path: string;
  title: string;
}

/** The granted reminder inboxes with their unread counts. */
export function useReminderRows(options: { onUpdated(): void; owner: Ref<string> }) {
  const rows = shallowRef<ReminderRow[]>([]);
  const counting = ref(false);
  const marking = ref(false);
  const partlyFailed = ref(false);
  const unread = computed(() => sum(rows.value.map((row) => row.count?.count ?? 0)));
  const markable = computed(() => {
    const ackable = ackableReminderInboxes(navigationSnapshot.value);
    return rows.value.some((row) => ackable.includes(row.path) && (row.count?.count ?? 0) > 0);
  });

  const counts = createTurns();
  const marks = createTurns();

  watch([options.owner, navigationSnapshot], restart, { flush: 'sync' });
  onScopeDispose(restart);

  async function count() {
    const isCurrent = counts.begin();
    const inboxes = grantedReminderInboxes(navigationSnapshot.value);
    const known = new Map(rows.value.map((row) => [row.path, row]));
    rows.value = inboxes.map((inbox) => known.get(inbox.path) ?? { ...inbox, failed: false });
    counting.value = inboxes.length > 0;
    if (inboxes.length === 0) return;

    await Promise.all(
      inboxes.map(async ({ path }) => {
        const result = await countInboxUnread(path, CRM_TAKEOVER_CONFIG).catch(() => undefined);
        if (!isCurrent()) return;
        rows.value = rows.value.map((row) =>
          row.path === path ? { ...row, count: result, failed: !result } : row,
        );
      }),
    );
    if (!isCurrent()) return;
    counting.value = false;
    options.onUpdated();
  }

  async function readAll() {
    if (marking.value) return;
    const isCurrent = marks.current();
    marking.value = true;
    partlyFailed.value = false;
    const results = await markInboxesReadAll(ackableReminderInboxes(navigationSnapshot.value));
    if (!isCurrent()) return;
    const marked = sum(results.map((result) => (result.status === 'ok' ? result.marked : 0)));
    partlyFailed.value = results.some((result) => result.status === 'failed');
    if (!partlyFailed.value) {
      void message.success(marked > 0 ? `已将 ${marked} 条提醒标为已读` : '没有未读提醒');
    }
    await count();
    if (isCurrent()) marking.value = false;
  }

  function restart() {
    counts.end();
    marks.end();
    rows.value = [];
    counting.value = false;
    marking.value = false;
    partlyFailed.value = false;
  }

  return { count, counting, markable, marking, partlyFailed, readAll, rows, unread };
}

const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);
