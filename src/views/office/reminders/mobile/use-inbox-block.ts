import type { Ref } from 'vue';

import { listWorkbenchNotificationsApi } from '@/api/reminder-inboxes';
import { eventReminderUnread, officeReminderUnread, workbenchUnread } from '@/api/unread-counts';

import { EVENT_INBOX, SALES_INBOX, TASK_INBOX } from './reminder-rows';
import type { ReminderEntry, ReminderInboxPath } from './reminder-rows';
import { useNoticeBlock } from './use-notice-block';
import type { ReminderSegment } from './use-notice-block';
import { readOfficeEntries } from './use-reminder-list';

const SALES_LIMIT = 500;
const PAGE_SIZE = 20;
const counters = {
  [EVENT_INBOX]: eventReminderUnread,
  [SALES_INBOX]: workbenchUnread,
  [TASK_INBOX]: officeReminderUnread,
};

/** The first reminders of one inbox. */
export function useInboxBlock(inbox: ReminderInboxPath, segment: Readonly<Ref<ReminderSegment>>) {
  const block = useNoticeBlock<ReminderEntry>({
    async read(unread) {
      const [count, found] = await Promise.all([readCount(), read(unread)]);
      return { ...found, count };
    },
    segment,
  });
  return { ...block, inbox };

  /** Without a count the reminders are shown all the same. */
  async function readCount(): Promise<number | undefined> {
    const answer = await counters[inbox]().catch(() => undefined);
    const count = answer?.count;
    return Number.isSafeInteger(count) && Number(count) >= 0 ? count : undefined;
  }

  async function read(unread: boolean) {
    if (inbox === SALES_INBOX) {
      const reminders = await listWorkbenchNotificationsApi();
      return {
        items: reminders
          .filter(({ status }) => (status === 'UNREAD') === unread)
          .map((row): ReminderEntry => ({ inbox: SALES_INBOX, row })),
        limited: reminders.length >= SALES_LIMIT,
        more: false,
      };
    }
    const query = { page: 0, size: PAGE_SIZE, unreadOnly: unread };
    const { items, total } = await readOfficeEntries(inbox, query);
    return {
      items: items.filter(({ row }) => ('readAt' in row && Boolean(row.readAt)) !== unread),
      limited: false,
      more: !unread && total > items.length,
    };
  }
}
