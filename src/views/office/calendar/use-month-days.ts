/*
 * Works out a label and the event titles for each day of a month. A changed month or
 * includeCancelled drops the known events before reading; coming back to the page or the window
 * reads again but leaves the days standing meanwhile.
 */
import { computed, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import {
  calendarQueryRange,
  describeDayAgenda,
  eventOverlapsLocalDay,
  monthDays,
} from '@/api/office/calendar-rules';
import type { OfficeEvent } from '@/api/office/events';
import { readWholeAgenda } from '@/api/office/whole-agenda';
import { onReturn, onWindowReturn } from '@/framework/kept-page';
import { onSignedInAgain } from '@/framework/session/signed-in-again';
import { useStep } from '@/records/use-step';

/** The days of the month with what is on them, whichever part of it the list shows. */
export function useMonthDays(options: {
  includeCancelled: Readonly<Ref<boolean>>;
  month: Readonly<Ref<string>>;
}) {
  const { includeCancelled, month } = options;
  /** None as long as nobody knows: a day is not called empty then. */
  const events = shallowRef<readonly OfficeEvent[]>();
  const { failure, start } = useStep({ describe: failingWith('月历读取失败，请刷新日程。') });

  // A month that monthDays refuses yields no days instead of an error while rendering.
  const dates = computed(() => {
    try {
      return monthDays(month.value);
    } catch {
      return [];
    }
  });
  const days = computed(() =>
    dates.value.map((date) => {
      // Stays undefined as long as the events are unknown, and the label is made from that; an
      // empty array means a day known to be free. An event that overlaps two days appears on both.
      const own = events.value?.filter((event) => eventOverlapsLocalDay(event, date));
      const titles =
        own?.map(({ status, title }) => ({ off: status === 'CANCELLED', text: title })) ?? [];
      return { day: date, label: describeDayAgenda(date, own), titles };
    }),
  );

  watch(
    [month, includeCancelled],
    () => {
      events.value = undefined;
      void load();
    },
    { immediate: true },
  );
  onReturn(() => void load());
  onWindowReturn(() => void load());
  // Signing in again repeats the read only if the last one left a failure.
  onSignedInAgain(() => failure.value && void load());

  return { dates, days, failure, load };

  function load(): Promise<boolean> {
    return start(async (isCurrent) => {
      const query = {
        ...calendarQueryRange(month.value),
        includeCancelled: includeCancelled.value,
      };
      const found = await readWholeAgenda(query, isCurrent);
      if (isCurrent()) events.value = found.events;
    });
  }
}
