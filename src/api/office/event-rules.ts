/*
 * Checks the fields of an event together and returns the faults by field, an empty object when
 * there are none.
 */
import { readLocalDateTime } from '@/shared/date-time-input';

import type { OfficeEventFields } from './events';

export const LONGEST_EVENT_MS = 31 * 24 * 60 * 60 * 1000;

/** What is wrong with an event, by field; its times are as `read` takes them. */
export function eventFaults(
  { description, endAt, location, startAt, title }: OfficeEventFields,
  read: (time: string) => number = readLocalDateTime,
): Partial<Record<keyof OfficeEventFields, string>> {
  // Only the title is measured trimmed; location and description count their outer spaces.
  const name = title.trim();
  const [start, end] = [read(startAt), read(endAt)];
  // NaN when either time is unreadable; both comparisons below are then false, so the
  // unreadable-time text for `endAt` is not overwritten.
  const lasts = end - start;
  return {
    ...((!name || name.length > 200) && { title: '日程标题须为 1–200 个字符' }),
    ...(location.length > 300 && { location: '地点最多 300 字' }),
    ...(description.length > 4000 && { description: '说明最多 4000 字' }),
    ...(Number.isNaN(start) && { startAt: '请选择有效开始时间' }),
    ...(Number.isNaN(end) && { endAt: '请选择有效结束时间' }),
    ...((lasts <= 0 || lasts > LONGEST_EVENT_MS) && {
      endAt: '结束须晚于开始，日程最长 31 天。',
    }),
  };
}
