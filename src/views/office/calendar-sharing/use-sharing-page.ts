/*
 * Holds one month of events in one of two scopes, together with the event opened from it. Filters
 * are plain refs that the list reads when it fetches, so changing one shows nothing until a load
 * follows. Switching lists and opening linked events go through work.guarded, which knows the open
 * event's state as one of its parts. The list, the work and the shared event refer to each other,
 * partly through functions that are called later.
 */
import { computed, ref } from 'vue';

import {
  calendarQueryRange,
  describeCalendarFailure,
  describeCalendarWrite,
} from '@/api/office/calendar-rules';
import { listOfficeEventsApi, listSharedEventsApi } from '@/api/office/events';
import { hasOfficeMenuButton } from '@/framework/access/office-menu-policy';
import { useUserStore } from '@/framework/stores';
import { usePagedList } from '@/records/desktop/use-paged-list';
import { usePageWork } from '@/records/desktop/use-page-work';
import { useRecordLink } from '@/records/desktop/use-record-link';
import { usePageTools } from '@/records/use-page-tools';
import { toLocalDateTimeInput } from '@/shared/date-time-input';

import { useSharedEvent } from './use-shared-event';
import type { SharingScope } from './use-shared-event';

const PATH = '/office/calendar-sharing';

/** What the month is, and where it begins and ends: on a phone by the clocks of Shanghai */
interface Months {
  present: () => string;
  rangeOf: (month: string) => { from: string; to: string };
}

/**
 * The default runs on the clock of the device; a caller can pass other months to change both what
 * the present month is and where it ends.
 */
const deviceMonths: Months = {
  present: () => toLocalDateTimeInput(new Date()).slice(0, 7),
  rangeOf: (month) => calendarQueryRange(month),
};

export type SharingPage = ReturnType<typeof useSharingPage>;

/** A month of the events that the user shares, or that colleagues share with the user. */
export function useSharingPage(loadPanels: () => Promise<unknown>, months = deviceMonths) {
  const tools = usePageTools(PATH);
  const user = useUserStore();
  const scope = ref<SharingScope>('mine');
  let thisMonth = months.present();
  const month = ref(thisMonth);
  const includeCancelled = ref(false);
  const listFailure = ref('');
  const canWrite = computed(() => hasOfficeMenuButton(PATH, 'CRM_CALENDAR_WRITE'));

  const list = usePagedList({
    async fetch(page, size) {
      // Must come before the query is built, or the first fetch after the turn of a month would
      // still ask for the old one.
      followMonth();
      // The list counts pages from 1 and the query from 0, so page 1 is asked for as 0. The answer
      // is given the list's own number again.
      const query = {
        ...months.rangeOf(month.value),
        includeCancelled: includeCancelled.value,
        page: page - 1,
        size,
      };
      const read = scope.value === 'mine' ? listOfficeEventsApi : listSharedEventsApi;
      return { ...(await read(query)), page, size };
    },
    onFailure(error) {
      listFailure.value = describeCalendarFailure(error);
    },
  });
  const work = usePageWork({
    describeRead: describeCalendarFailure,
    describeWrite: describeCalendarWrite,
    keepsWrites: true,
    list: () => list,
    loadPanels,
    // A function, because shared is created below and needs work itself; reading it right here
    // would throw.
    parts: () => [shared],
    questions: {
      drop: ['放弃尚未保存的共享名单？'],
      leave: ['放弃尚未保存的共享名单并离开？'],
    },
    recordKeys: ['eventId'],
  });
  const shared = useSharedEvent({
    canWrite: () => canWrite.value,
    renewList: list.renew,
    scope: () => scope.value,
    selfId: () => String(user.userInfo?.userId ?? ''),
    work,
  });
  void list.load(1);
  useRecordLink({
    key: 'eventId',
    more: ['scope'],
    open: shared.open,
    page: tools,
    show: showLinked,
  });

  return { ask, includeCancelled, list, listFailure, load, month, scope, shared, work };

  /** Who looks at the present month looks at the next one once it has begun. */
  function followMonth(): void {
    // With 2026-03 on show, a fetch in April moves to 2026-04, while someone who went back to
    // 2026-01 stays there.
    const before = thisMonth;
    thisMonth = months.present();
    if (month.value === before) month.value = thisMonth;
  }

  /** Another list closes the event that was open. */
  function load(page?: number): Promise<void> {
    return work.guarded(() => {
      work.reset();
      work.report('');
      void list.load(page);
    });
  }

  /** From a notification: an invitation, or an answer to one of the user's own. */
  function showLinked(id: string): Promise<void> {
    const wanted = tools.route.query.scope === 'mine' ? 'mine' : 'received';
    return work.guarded(() => {
      // The list is loaded anew only if the scope changes; the linked event is shown by its id
      // either way, without waiting for the list.
      if (scope.value !== wanted) {
        scope.value = wanted;
        void list.load(1);
      }
      return shared.show({ id });
    });
  }

  function ask(change: () => void): Promise<void> {
    return work.guarded(() => {
      // Made inside the guard, so the filters stay as they are if the guard does not let the
      // change through.
      change();
      return load(1);
    });
  }
}
