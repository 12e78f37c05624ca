/*
 * Loads the lead list page by page from filters, keyword and directory, and takes from the same
 * answers whether leads may be created or deleted in bulk. Conditions can also come from the query
 * of the route; `notice` reads that same entry, together with the total of the list.
 */
import { ref } from 'vue';

import { listLeadRecordsApi, type LeadRecord } from '@/api/sales/leads';
import { leadItemKey, parseSalesListEntry, type SalesDirectory } from '@/records/sales';
import { type PageTools } from '@/records/use-page-tools';
import { useEntryNotice, useRecordList } from '@/records/mobile/list';
import { shanghaiToday } from '@/shared/date-range';

import { LEAD_STATUSES } from '../lead-filters';
import {
  defaultLeadFilters,
  LEAD_CONDITIONS,
  leadFiltersFromListEntry,
  leadListQuery,
  type LeadListFilters,
} from './lead-list-filters';

/** The leads that the user may see, with what he may do with them. */
export function useLeadList(options: {
  directory: SalesDirectory;
  /** Called before the conditions of another figure are applied. */
  onAsked: () => void;
  page: PageTools;
}) {
  const { directory, page } = options;
  const entry = () => parseSalesListEntry(page.route.query, LEAD_STATUSES);
  const canCreate = ref(false);
  const canBulkDelete = ref(false);

  const list = useRecordList<LeadRecord, LeadListFilters>({
    asked: {
      keys: ['status', 'owner', 'scope', 'from', 'to', 'metric'],
      // `notice` is declared further down, so this may run only after `useRecordList` has
      // returned.
      onApply() {
        options.onAsked();
        notice.follow();
      },
      read: (tiers) => leadFiltersFromListEntry(entry(), tiers),
    },
    conditions: LEAD_CONDITIONS,
    defaults: defaultLeadFilters,
    directory,
    async fetch({ filters, keyword, tiers }, at, size, config) {
      // The day is taken anew for every fetch, so a list left open past midnight in Shanghai does
      // not filter by yesterday.
      const who = { selfId: directory.selfId, tiers, today: shanghaiToday() };
      const query = { ...leadListQuery(filters, keyword, who), page: at, size };
      const answer = await listLeadRecordsApi(query, config);
      // Later pages and aborted requests leave both permissions alone; a missing flag counts as
      // no.
      if (at === 1 && !config.signal?.aborted) {
        canCreate.value = answer.canCreate === true;
        canBulkDelete.value = answer.canBulkDelete === true;
      }
      return answer;
    },
    itemKey: leadItemKey,
    memoryKey: 'SalesLeads',
    page,
    unfiltered: '全部线索',
  });
  // Undefined rather than 0 until the list is ready, so that an unknown total is not taken for an
  // empty list.
  const total = () => (list.loader.state.status === 'ready' ? list.loader.state.total : undefined);
  const notice = useEntryNotice({
    entry,
    labels: { 'leads-new': '待跟进线索', 'leads-week': '本周新线索' },
    page,
    total,
  });

  return { canBulkDelete, canCreate, list, notice };
}
