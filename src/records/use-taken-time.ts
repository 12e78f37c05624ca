import { computed, shallowRef, watch } from 'vue';

import { getOfficeAgendaApi } from '@/api/office/events';
import type { OfficeEvent } from '@/api/office/events';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { named } from '@/shared/named';

import { faceDateTime } from './face-date-time';
import { useStep } from './use-step';

/** Says which of the user's events is in the way of another one: nobody is in two at once. */
export function useTakenTime(options: {
  /** The event itself, once it is in the calendar */
  id: () => string | undefined;
  /** From one instant to another; none while there is nothing to be told */
  span: () => readonly [from: null | string, to: null | string] | undefined;
}) {
  const other = shallowRef<OfficeEvent>();
  const { start, stop } = useStep({ describe: String });

  watch(
    () => options.span() ?? [null, null],
    ([from, to], before) => {
      if (from === before?.[0] && to === before[1]) return;
      other.value = undefined;
      stop();
      if (!from || !to || from >= to) return;
      const query = { from, includeCancelled: false, page: 0, size: 2, to };
      void start(async (isCurrent) => {
        const { items } = await getOfficeAgendaApi(query, CRM_TAKEOVER_CONFIG);
        if (isCurrent()) other.value = items.find(({ id }) => id !== options.id());
      });
    },
    { immediate: true },
  );

  return computed(() => {
    if (!other.value) return '';
    const { endAt, startAt, title } = other.value;
    const [start, end] = [faceDateTime(startAt), faceDateTime(endAt)];
    const [day = '', hour] = end.split(' ');
    const until = start.startsWith(day) ? hour : end;
    return `与日程“${named(title)}”（${start} 至 ${until}）重叠，请先错开。`;
  });
}
