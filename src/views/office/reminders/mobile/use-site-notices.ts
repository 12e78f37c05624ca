/*
 * Reads the first page of site notices for a segment, turns each into a row, and lets the user
 * open one or mark it, or all seen so far, as read. useNoticeBlock is given `read`, which also
 * keeps the whole answer in `page`; readAll takes its cutoff from there, so it writes nothing
 * before the first answer. Writes through `done` go one at a time by way of `marking` and end in
 * noteChange, which refreshes the badges and loads the block again.
 */
import { ref, shallowRef } from 'vue';
import type { Ref } from 'vue';
import { useRouter } from 'vue-router';

import {
  listSiteNotificationsApi,
  NOTIFICATION_CATEGORY_LABELS,
  setSiteNotificationBatchStateApi,
  setSiteNotificationStateApi,
} from '@/api/notifications';
import type { SiteNotification, SiteNotificationPage } from '@/api/notifications';
import { isSafeTargetPath } from '@/framework/access/target-path';
import { allowedDestination } from '@/framework/access/palisk-routes';
import { useAccessStore } from '@/framework/stores';
import { phoneWorkplace } from '@/shared/phone-links';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';
import { useBadgeRefresh, useMobileNavigator } from '@/shell/mobile-shell';

import type { NoticeRowModel } from './reminder-rows';
import { useNoticeBlock } from './use-notice-block';
import type { ReminderSegment } from './use-notice-block';
import { tellReminderFailure } from './use-reminder-actions';

const PAGE_SIZE = 20;

/** What colleagues and the system have told the user, as the bell of the desktop has it. */
export function useSiteNotices(segment: Readonly<Ref<ReminderSegment>>) {
  const access = useAccessStore();
  const navigator = useMobileNavigator();
  const refreshBadges = useBadgeRefresh();
  const router = useRouter();
  const marking = ref('');
  const page = shallowRef<SiteNotificationPage>();

  const block = useNoticeBlock<SiteNotification>({
    async read(unread) {
      const found = await listSiteNotificationsApi(0, PAGE_SIZE, unread);
      page.value = found;
      const { items, total, unreadCount: count } = found;
      // `more` counts what came before the filter: with a total of 45 and 20 items it is true,
      // even if the filter drops some.
      return {
        count,
        items: items.filter(({ state }) => (state === 'UNREAD') === unread),
        limited: false,
        more: total > items.length,
      };
    },
    segment,
  });

  return { block, go, mark, marking, readAll, rowOf };

  function rowOf(notice: SiteNotification): NoticeRowModel {
    const { category, id, occurredAt, state, targetPath, title } = notice;
    return {
      canGo: isSafeTargetPath(targetPath, access.accessRoutes),
      description: '',
      id,
      ignorable: false,
      meta: formatShanghaiDateTime(occurredAt),
      tags: [{ label: NOTIFICATION_CATEGORY_LABELS[category] ?? category }],
      title,
      unread: state === 'UNREAD',
    };
  }

  /** Whoever goes to the matter has read of it; nothing waits for that. */
  function go(notice: SiteNotification): void {
    // A failed mark is dropped without a word; badges and list are refreshed only when it
    // succeeded.
    if (notice.state === 'UNREAD') {
      setSiteNotificationStateApi(notice, 'READ').then(noteChange, () => undefined);
    }
    // The page's own origin is the base for a path without a host. Path and query go on to the
    // route; `?a=1&b=2` becomes `{ a: '1', b: '2' }`.
    const { pathname, searchParams } = new URL(notice.targetPath, window.location.origin);
    const asked = { path: pathname, query: Object.fromEntries(searchParams) };
    const opens = (path: string) => allowedDestination(path, access.accessRoutes);
    const location = phoneWorkplace(asked, opens) ?? asked;
    void (navigator ? navigator.open(location) : router.push(location));
  }

  function mark(notice: SiteNotification): Promise<boolean> {
    return done(() => setSiteNotificationStateApi(notice, 'READ'), notice.id);
  }

  /** Those that the user has seen; what has come since stays unread. None when it failed, which is told. */
  async function readAll(): Promise<number | undefined> {
    // The count is taken out before the write, since the reload in `done` replaces `page`.
    const { cutoff, cutoffSequence, unreadCount } = page.value ?? {};
    // 0 means there was nothing to write. A sequence of 0 passes; only undefined counts as
    // missing.
    if (!cutoff || cutoffSequence === undefined || !unreadCount) return 0;
    const write = () => setSiteNotificationBatchStateApi(cutoff, cutoffSequence, 'READ');
    return (await done(write, 'all')) ? unreadCount : undefined;
  }

  // While one write is running, a second gets false at once and without a message.
  async function done(write: () => Promise<unknown>, which: string): Promise<boolean> {
    if (marking.value) return false;
    marking.value = which;
    try {
      await write();
      return true;
    } catch (error) {
      tellReminderFailure(error);
      return false;
    } finally {
      // Runs after a failure too, so the rows then show what the service has.
      marking.value = '';
      noteChange();
    }
  }

  function noteChange(): void {
    refreshBadges();
    void block.load();
  }
}
