/*
 * Gathers a calendar range page by page until the reported total is reached.
 */
import type { CrmRequestConfig } from '../request';
import { getOfficeAgendaApi } from './events';
import type { OfficeEvent, OfficeEventQuery } from './events';

const PAGE_SIZE = 100;
const MOST_PAGES = 5;

/** Everything in the calendar between two moments, not only the first page of it. */
export async function readWholeAgenda(
  query: Omit<OfficeEventQuery, 'page' | 'size'>,
  isCurrent: () => boolean,
  config?: CrmRequestConfig,
): Promise<{ events: OfficeEvent[]; truncated: boolean }> {
  const events: OfficeEvent[] = [];
  for (let page = 0; page < MOST_PAGES && isCurrent(); page += 1) {
    const { items, total } = await getOfficeAgendaApi({ ...query, page, size: PAGE_SIZE }, config);
    events.push(...items);
    // An empty page also ends the reading, so a total that is too high cannot keep it going.
    if (items.length === 0 || events.length >= total) return { events, truncated: false };
  }
  // Reached after five full pages with more to come, or once isCurrent turns false.
  return { events, truncated: true };
}
