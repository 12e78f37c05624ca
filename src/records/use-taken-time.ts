import { computed, shallowRef, watch } from 'vue';

import { getOfficeAgendaApi } from '@/api/office/events';
import type { OfficeEvent } from '@/api/office/events';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { named } from '@/shared/named';

import { faceDateTime } from './face-date-time';
import { useStep } from './use-step';

/** Says which of the user's events is in the way of another one: nobody is in two at once. */
export function useTakenTime(options: {
  /** The event as it stands in the calendar: its own time is free for it. */
  event?: () => OfficeEvent | undefined;
  /** From one instant to another; none while there is nothing to be told */
  span: () => readonly [from: null | string, to: null | string] | undefined;
}) {
  const other = shallowRef<OfficeEvent>();
  const { start, stop } = useStep({ describe: String });

  watch(
    [() => options.span()?.[0], () => options.span()?.[1]],
    ([from, to]) => {
      other.value = undefined;
      stop();
      const own = options.event?.();
      if (!from || !to || from >= to || (own && isSpanOf(own, from, to))) return;
      const query = { from, includeCancelled: false, page: 0, size: 2, to };
      void start(async (isCurrent) => {
        const { items } = await getOfficeAgendaApi(query, CRM_TAKEOVER_CONFIG);
        if (isCurrent()) other.value = items.find(({ id }) => id !== own?.id);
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

const isSpanOf = ({ endAt, startAt }: OfficeEvent, from: string, to: string): boolean =>
  Date.parse(startAt) === Date.parse(from) && Date.parse(endAt) === Date.parse(to);
