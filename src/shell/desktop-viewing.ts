import { addDays, isDateText } from '@/shared/date-range';

/** Texts and helpers of phone screens that only show what the computer edits. */
export const MOBILE_READONLY_NOTE = '手机上仅供查看；新增、修改与审核请在电脑上操作。';
export const VIEW_ON_DESKTOP_LABEL = '在电脑上查看';
export const TABLE_SCROLL_HINT = '左右滑动查看更多列';

const OPENABLE_RECORD_TYPES = [
  'CONTACT',
  'CONTRACT',
  'CUSTOMER',
  'LEAD',
  'OPPORTUNITY',
  'PAYMENT',
] as const;

type OpenableRecordType = (typeof OPENABLE_RECORD_TYPES)[number];

/** Records of this type have a page on the phone. */
export function isOpenableRecordType(value: unknown): value is OpenableRecordType {
  return (OPENABLE_RECORD_TYPES as readonly unknown[]).includes(value);
}

interface ClientBatch<T> {
  hasMore: boolean;
  items: T[];
  total: number;
}

/** Serves a list that the server only gives whole in batches; the first batch reads it anew. */
export function createClientPager<T>(loadAll: () => Promise<readonly T[]>) {
  let held: readonly T[] | undefined;

  async function fetch(query: { batch: number; pageSize: number }): Promise<ClientBatch<T>> {
    const items = query.batch > 1 && held ? held : await loadAll();
    held = items;
    const start = Math.max(0, query.batch - 1) * query.pageSize;
    const end = start + query.pageSize;
    return { hasMore: end < items.length, items: items.slice(start, end), total: items.length };
  }

  function clear() {
    held = undefined;
  }

  return { clear, fetch };
}

/** A period whose end day no longer belongs to it. */
export function formatExclusiveDateRange(from: string, to: string): string {
  const start = from.trim();
  const end = to.trim();
  if (!isDateText(start) || !isDateText(end)) {
    return [start, end].filter(Boolean).join(' 至 ') || '—';
  }
  const lastDay = addDays(end, -1);
  return lastDay > start ? `${start} 至 ${lastDay}` : start;
}

const WEEKDAYS = ['星期日', '星期一', '星期二', '星期三', '星期四', '星期五', '星期六'];

export function weekdayName(date: string): string {
  if (!isDateText(date)) return '';
  return WEEKDAYS[new Date(`${date}T00:00:00Z`).getUTCDay()] ?? '';
}

export function hasHorizontalOverflow(scrollWidth: number, clientWidth: number): boolean {
  return (
    Number.isFinite(scrollWidth) && Number.isFinite(clientWidth) && scrollWidth - clientWidth > 1
  );
}
