import { shallowRef } from 'vue';

import {
  listOfficeEventRemindersApi,
  listOfficeRemindersApi,
  listWorkbenchNotificationsApi,
} from '@/api/reminder-inboxes';
import type { SalesReminder } from '@/api/reminder-inboxes';
import type { CrmRequestConfig } from '@/api/request';
import { useMobileList } from '@/components/mobile/list';
import type { ListBatchAnswer, ListBatchRequest } from '@/components/mobile/list/query';
import { useIdentityKey } from '@/framework/auth/identity-key';
import { REMINDER_STATUS_LABELS } from '@/shared/reminder-items';
import type { ReminderStatus } from '@/shared/reminder-items';
import { ZERO_BASED_PAGE_CONVENTION } from '@/shared/paging';
import { matchesKeyword } from '@/shared/search-text';

import { EVENT_INBOX, SALES_INBOX, TASK_INBOX } from './reminder-rows';
import type { ReminderEntry, ReminderInboxPath } from './reminder-rows';

interface ReminderFilters {
  status?: ReminderStatus;
  unreadOnly?: boolean;
}

/** One inbox in full. The sales reminders come at once and are filtered and dealt out here. */
export function useReminderList(inbox: ReminderInboxPath) {
  const identity = useIdentityKey();
  const salesReminders = shallowRef<readonly SalesReminder[]>([]);

  const list = useMobileList<ReminderEntry, ReminderFilters>({
    chips: ({ status }) =>
      status
        ? [
            {
              key: 'status',
              label: REMINDER_STATUS_LABELS[status] ?? '状态',
              remove: ({ status: _, ...rest }) => rest,
            },
          ]
        : [],
    convention: ZERO_BASED_PAGE_CONVENTION,
    defaults: () => ({}),
    fetch: (request) => {
      const config = {
        crmOnRetry: request.onRetry,
        signal: request.signal,
      };
      return inbox === SALES_INBOX ? dealOut(request, config) : readPage(request, config);
    },
    itemKey: ({ row }) => row.id,
    memory: { identity: () => identity.value, key: `Reminders:${inbox}` },
  });

  return { list, salesReminders };

  async function dealOut(
    request: ListBatchRequest & { filters: ReminderFilters; keyword: string },
    config: CrmRequestConfig,
  ): Promise<ListBatchAnswer<ReminderEntry>> {
    const { batch, filters, keyword, pageSize, signal } = request;
    if (batch === 1) {
      const reminders = await listWorkbenchNotificationsApi(config);
      if (!signal.aborted) salesReminders.value = reminders;
    }
    const found = salesReminders.value.filter(
      ({ reference, status }) =>
        (!filters.status || status === filters.status) && matchesKeyword([reference], keyword),
    );
    return {
      hasMore: found.length > batch * pageSize,
      items: found
        .slice((batch - 1) * pageSize, batch * pageSize)
        .map((row) => ({ inbox: SALES_INBOX, row })),
      total: found.length,
    };
  }

  async function readPage(
    { batch, filters, pageSize: size }: ListBatchRequest & { filters: ReminderFilters },
    config: CrmRequestConfig,
  ): Promise<ListBatchAnswer<ReminderEntry>> {
    const query = { page: batch - 1, size, unreadOnly: filters.unreadOnly === true };
    const { items, total } = await readOfficeEntries(inbox, query, config);
    return { hasMore: batch * size < total, items, total };
  }
}

/** A page of the task or the event reminders. */
export async function readOfficeEntries(
  inbox: ReminderInboxPath,
  query: { page: number; size: number; unreadOnly: boolean },
  config?: CrmRequestConfig,
): Promise<{ items: ReminderEntry[]; total: number }> {
  if (inbox === EVENT_INBOX) {
    const { items, total } = await listOfficeEventRemindersApi(query, config);
    return { items: items.map((row) => ({ inbox, row })), total };
  }
  const { items, total } = await listOfficeRemindersApi(query, config);
  return { items: items.map((row) => ({ inbox: TASK_INBOX, row })), total };
}
