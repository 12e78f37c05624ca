import { onScopeDispose, shallowReactive } from 'vue';
import type { Ref } from 'vue';

import { listWorkbenchNotificationsApi } from '@/api/reminder-inboxes';
import { describeRequestFailure } from '@/api/failures/request-failure';
import { eventReminderUnread, officeReminderUnread, workbenchUnread } from '@/api/unread-counts';
import { createTurns } from '@/shared/late-answers';

import { EVENT_INBOX, SALES_INBOX, TASK_INBOX } from './reminder-rows';
import type { ReminderEntry, ReminderInboxPath } from './reminder-rows';
import { readOfficeEntries } from './use-reminder-list';

export type ReminderSegment = 'read' | 'unread';

export interface InboxBlockState {
  /** Unread reminders; none while that is not known. */
  count?: number;
  /** The sign-in expired before the reminders came. */
  expired: boolean;
  failure?: { message: string; traceId?: string };
  items: readonly ReminderEntry[];
  /** There may be more than the service sends. */
  limited: boolean;
  loaded: boolean;
  loading: boolean;
  /** The first page did not hold all reminders. */
  more: boolean;
}

export type InboxBlock = ReturnType<typeof useInboxBlock>;

const SALES_LIMIT = 500;
const PAGE_SIZE = 20;
const counters = {
  [EVENT_INBOX]: eventReminderUnread,
  [SALES_INBOX]: workbenchUnread,
  [TASK_INBOX]: officeReminderUnread,
};

/** The first reminders of one inbox; it fails alone. */
export function useInboxBlock(inbox: ReminderInboxPath, segment: Readonly<Ref<ReminderSegment>>) {
  const turns = createTurns();
  const state = shallowReactive<InboxBlockState>({
    expired: false,
    items: [],
    limited: false,
    loaded: false,
    loading: true,
    more: false,
  });
  onScopeDispose(turns.end);

  return { clear, inbox, load, state };

  function clear() {
    Object.assign(state, { items: [], loaded: false });
  }

  async function load(): Promise<void> {
    const isCurrent = turns.begin();
    Object.assign(state, { expired: false, failure: undefined, loading: true });
    try {
      const [count, found] = await Promise.all([readCount(), read(segment.value === 'unread')]);
      if (isCurrent()) Object.assign(state, found, { count, loaded: true });
    } catch (error) {
      if (isCurrent()) fail(error);
    } finally {
      if (isCurrent()) state.loading = false;
    }
  }

  function fail(error: unknown) {
    const context = { action: 'read-block', surface: 'mobile-page' } as const;
    const { message, situation, traceId } = describeRequestFailure(error, context);
    if (situation === 'session-expired') state.expired = true;
    else state.failure = { message, traceId };
  }

  /** Without a count the reminders are shown all the same. */
  async function readCount(): Promise<number | undefined> {
    const answer = await counters[inbox]().catch(() => undefined);
    const count = answer?.count;
    return Number.isSafeInteger(count) && Number(count) >= 0 ? count : undefined;
  }

  async function read(
    unread: boolean,
  ): Promise<Pick<InboxBlockState, 'items' | 'limited' | 'more'>> {
    if (inbox === SALES_INBOX) {
      const reminders = await listWorkbenchNotificationsApi();
      return {
        items: reminders
          .filter(({ status }) => (status === 'UNREAD') === unread)
          .map((row) => ({ inbox: SALES_INBOX, row })),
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
