/*
 * Runs a paged list of reminders with a count of the unread and a filter for them, and marks
 * single ones as read. The first page is loaded at once and again when the filter changes. `mark`
 * never changes a row itself: it sends the write, renews the list and judges by the rows that come
 * back whether a failure is worth telling.
 */
import { computed, ref, watch } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import type { ReminderPage, ReminderQuery } from '@/api/reminder-inboxes';
import { hasOfficeMenuButton } from '@/framework/access/office-menu-policy';
import { usePagedList } from '@/records/desktop/use-paged-list';

/** A page of task or event reminders; what is read is only known from the service. */
export function useOfficeReminders<T extends { id: string; readAt?: null | string }>(options: {
  failedText: string;
  fetch: (query: ReminderQuery) => Promise<ReminderPage<T>>;
  markFailedText: string;
  /** Its address, where the right to mark is granted. */
  page: string;
  read: (id: string) => Promise<unknown>;
}) {
  const unreadOnly = ref(false);
  const unreadCount = ref<number>();
  const marking = ref('');
  const failure = ref('');
  const listFailure = ref('');
  const list = usePagedList({
    fetch: async (page, size) => {
      // The list counts pages from 1, the query from 0: page 1 is asked for as 0, and the list
      // gets its own number back.
      const query = { page: page - 1, size, unreadOnly: unreadOnly.value };
      return { ...(await options.fetch(query)), page, size };
    },
    // A count from an earlier answer must not stand beside a list that failed.
    onFailure: (error) => {
      unreadCount.value = undefined;
      listFailure.value = failingWith(options.failedText)(error);
    },
    onLoaded: (answer) => (unreadCount.value = answer.unreadCount),
  });
  const canMark = computed(() => hasOfficeMenuButton(options.page, 'CRM_REMINDER_ACK'));

  watch(unreadOnly, () => load(1));
  void load(1);

  return {
    canMark,
    failed: list.failed,
    failure,
    items: list.items,
    listFailure,
    load,
    loading: list.loading,
    mark,
    marking,
    place: list.place,
    refresh: () => load(),
    /** Leaves the rows as they are until the answer is there. */
    renew: list.renew,
    unreadCount,
    unreadOnly,
  };

  function load(page?: number): Promise<boolean> {
    // A load wipes the message of a failed mark; `renew` leaves it.
    failure.value = '';
    return list.load(page);
  }

  async function mark(reminder: T): Promise<void> {
    if (!canMark.value || marking.value || reminder.readAt) return;
    marking.value = reminder.id;
    failure.value = '';
    let text = '';
    let refused = false;
    try {
      await options.read(reminder.id);
    } catch (error) {
      text = failingWith(options.markFailedText)(error);
      refused = definiteFailureStatus(error) !== undefined;
    } finally {
      marking.value = '';
    }
    const renewed = await list.renew();
    // Only the answer was lost where it is no longer unread.
    const unread = list.items.value.some(({ id, readAt }) => id === reminder.id && !readAt);
    // With unreadOnly on, a row that was read is missing and so counts as read. A definite refusal
    // is told in any case, and so is a failure after which the list could not be renewed.
    if (refused || !renewed || unread) failure.value = text;
  }
}
