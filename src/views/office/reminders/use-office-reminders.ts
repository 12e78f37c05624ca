import { computed, ref, watch } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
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
  /** False while the list is read again behind the user's back: what is clicked must stay there. */
  const waiting = ref(true);
  const list = usePagedList({
    fetch: async (page, size) => {
      const query = { page: page - 1, size, unreadOnly: unreadOnly.value };
      return { ...(await options.fetch(query)), page, size };
    },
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
    loading: computed(() => list.loading.value && waiting.value),
    mark,
    marking,
    place: list.place,
    refresh: () => load(),
    /** Leaves the rows as they are until the answer is there. */
    refreshQuietly: () => load(undefined, { quiet: true }),
    unreadCount,
    unreadOnly,
  };

  async function load(page?: number, { quiet = false } = {}): Promise<void> {
    waiting.value = !quiet;
    if (!quiet) failure.value = '';
    await list.load(page);
  }

  async function mark(reminder: T): Promise<void> {
    if (!canMark.value || marking.value || reminder.readAt) return;
    marking.value = reminder.id;
    failure.value = '';
    try {
      await options.read(reminder.id);
    } catch (error) {
      failure.value = failingWith(options.markFailedText)(error);
    } finally {
      marking.value = '';
    }
    await load(undefined, { quiet: true });
  }
}
