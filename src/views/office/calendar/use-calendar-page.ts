/*
 * Runs the desktop calendar: a paged list of the month or of one day, a grid of the whole month,
 * and the panel of the open event. Month, day and includeCancelled are the state they share: a
 * changed month resets the day and loads the list from page 1, while the grid watches month and
 * includeCancelled by itself. Saving and cancelling both go through finish, which leaves the panel
 * after a success and decides whether list and grid are read again.
 */
import { computed, ref, watch } from 'vue';
import { useRouter } from 'vue-router';

import { failingWith } from '@/api/failures/failure-text';
import {
  calendarQueryRange,
  describeCalendarFailure,
  describeCalendarWrite,
} from '@/api/office/calendar-rules';
import { getOfficeAgendaApi } from '@/api/office/events';
import type { EventLinkKind } from '@/api/office/events';
import { hasOfficeMenuButton } from '@/framework/access/office-menu-policy';
import { useUserStore } from '@/framework/stores';
import { usePagedList } from '@/records/desktop/use-paged-list';
import { usePageWork } from '@/records/desktop/use-page-work';
import { toLocalDateTimeInput } from '@/shared/date-time-input';
import type { PageLocation } from '@/shared/reminder-items';

import { findEventLink } from './event-links';
import { useEventPanel } from './use-event-panel';
import { useMonthDays } from './use-month-days';

export const CALENDAR_PATH = '/office/calendar';

export type CalendarPage = ReturnType<typeof useCalendarPage>;

/**
 * Cuts the date off a local date and time: 2026-12-12T09:30 gives 2026-12-12.
 */
const deviceToday = () => toLocalDateTimeInput(new Date()).slice(0, 10);

/** A month of the user's calendar on the device's clock, with the event that is open below it. */
export function useCalendarPage(loadPanels: () => Promise<unknown>) {
  const router = useRouter();
  const user = useUserStore();
  const today = ref(deviceToday());
  const month = ref(today.value.slice(0, 7));
  /** Empty for the whole month */
  const day = ref('');
  /** The day that comes along when the present month gives way to the next one */
  let dayOverMonths = '';
  const includeCancelled = ref(false);
  const grid = useMonthDays({ includeCancelled, month });
  const listFailure = ref('');
  const canWrite = computed(() => hasOfficeMenuButton(CALENDAR_PATH, 'CRM_CALENDAR_WRITE'));

  const list = usePagedList({
    async fetch(page, size) {
      // Comes before the range is built, so that the first read after midnight already asks for
      // the new day.
      followToday();
      const range = calendarQueryRange(month.value, day.value);
      // The list counts its pages from 1, the query from 0.
      const query = { ...range, includeCancelled: includeCancelled.value, page: page - 1, size };
      return { ...(await getOfficeAgendaApi(query)), page, size };
    },
    onFailure(error) {
      listFailure.value = failingWith('日程读取失败，请刷新重试。')(error);
    },
  });
  const work = usePageWork({
    describeRead: describeCalendarFailure,
    describeWrite: describeCalendarWrite,
    keepsWrites: true,
    list: () => list,
    loadPanels,
    // The panel is created further down and itself needs `work`. The function puts off the access
    // until both exist; naming the panel here directly would throw.
    parts: () => [panel],
    questions: {
      drop: ['放弃尚未保存的日程内容？'],
      leave: ['放弃尚未保存的日程内容并离开？'],
    },
  });
  const panel = useEventPanel({
    canWrite: () => canWrite.value,
    newDay,
    selfId: () => String(user.userInfo?.userId ?? ''),
    work,
  });

  // Takes the day that followToday left behind and uses it up. A month chosen by hand finds it
  // empty and so starts with the whole month.
  watch(month, () => {
    day.value = dayOverMonths;
    dayOverMonths = '';
    void list.load(1);
  });
  watch(includeCancelled, () => void list.load(1));
  void list.load(1);

  return {
    cancel: () => finish(panel.cancel, '日程已取消。'),
    canWrite,
    day,
    days: grid.days,
    followLink,
    gridFailure: grid.failure,
    includeCancelled,
    list,
    listFailure,
    month,
    panel,
    refresh,
    save: () => finish(panel.save, '日程已保存。'),
    showDay,
    today,
    work,
  };

  /** Who looks at the present month or day looks at the next one in the morning. */
  function followToday(): void {
    const before = today.value;
    const now = deviceToday();
    today.value = now;
    const looksAtToday = day.value === before;
    if (looksAtToday) day.value = now;
    if (month.value !== before.slice(0, 7) || now.startsWith(month.value)) return;
    if (!looksAtToday) day.value = '';
    dayOverMonths = day.value;
    month.value = now.slice(0, 7);
  }

  function showDay(wanted: string): Promise<boolean> {
    day.value = wanted;
    return list.load(1);
  }

  async function refresh(): Promise<void> {
    await Promise.all([list.load(), grid.load()]);
  }

  function newDay(): string {
    const now = deviceToday();
    const { value: dates } = grid.dates;
    // The chosen day comes first, then today if the shown month contains it, then the first of the
    // month. With March shown in February, a new event starts on March 1. Without any dates it is
    // today.
    return day.value || (dates.includes(now) ? now : (dates[0] ?? now));
  }

  async function finish<T>(write: () => Promise<T | undefined>, done: string) {
    // Read before the write, which can itself change the event and with it the fault. An
    // unsuccessful attempt made while a fault stood leaves list and grid as they are.
    const refused = panel.fault.value !== '';
    const saved = await write();
    if (saved) {
      await panel.leave();
      work.tell(done);
    }
    // A failed write may have been saved, or met an event that is not listed yet.
    if (saved || !refused) await refresh();
    return saved;
  }

  /** To the record that the open event was made from. */
  async function followLink(kind: EventLinkKind): Promise<void> {
    const event = panel.event.value;
    if (!event || !panel.own.value || work.busy.value) return;
    let location: PageLocation | undefined;
    const found = await work.read(async () => {
      location = await findEventLink(kind, event.id);
    });
    // Nothing leaves the page while it reads.
    if (found && location) void router.push(location);
  }
}
