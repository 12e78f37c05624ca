/*
 * Runs the mobile list of opportunities, whose conditions come from the filters, the keyword or
 * the query of the link that led to it. useRecordList asks read for the filters of such a link and
 * fetch for the records, while the notice describes the entry and takes its total from the list.
 * The two refer to each other: applying a link makes the notice follow, and the notice reads the
 * loader state.
 */
import {
  queryOpportunityRecordsApi,
  type OpportunityRecord,
} from '@/api/sales/opportunity-records';
import { opportunityItemKey, parseSalesListEntry, type SalesDirectory } from '@/records/sales';
import { type PageTools } from '@/records/use-page-tools';
import { useEntryNotice, useRecordList } from '@/records/mobile/list';

import { OPPORTUNITY_ENTRY_TITLES } from '../opportunity-entry';
import {
  emptyOpportunityFilters,
  OPPORTUNITY_CONDITIONS,
  OPPORTUNITY_STAGE_FILTER_VALUES,
  opportunityFiltersFromEntry,
  opportunityListQuery,
  type OpportunityFilters,
} from './opportunity-list-filters';

/** The opportunities that the user may see, and the figure or customer that led to them. */
export function useOpportunityList(options: {
  directory: SalesDirectory;
  /** Called before the conditions of another link are applied. */
  onAsked: () => void;
  page: PageTools;
}) {
  const { directory, page } = options;
  const entry = () => parseSalesListEntry(page.route.query, OPPORTUNITY_STAGE_FILTER_VALUES);

  const list = useRecordList<OpportunityRecord, OpportunityFilters>({
    asked: {
      keys: ['status', 'pipeline', 'owner', 'scope', 'metric', 'customerId'],
      // notice is declared further down, so this may run only after useRecordList has returned.
      onApply() {
        options.onAsked();
        notice.follow();
      },
      read(tiers) {
        const { customerId, customerName } = page.route.query;
        const customer = { id: page.single(customerId), name: page.single(customerName) };
        return opportunityFiltersFromEntry(entry(), customer, tiers);
      },
    },
    conditions: OPPORTUNITY_CONDITIONS,
    defaults: emptyOpportunityFilters,
    directory,
    // The filters become a query here; the remaining arguments go on to the request unchanged.
    fetch: ({ filters, keyword, tiers }, ...rest) => {
      const query = opportunityListQuery(filters, keyword, { selfId: directory.selfId, tiers });
      return queryOpportunityRecordsApi(query, ...rest);
    },
    itemKey: opportunityItemKey,
    memoryKey: 'SalesOpportunities',
    page,
    unfiltered: '全部商机',
  });
  const notice = useEntryNotice({
    entry,
    labels: OPPORTUNITY_ENTRY_TITLES,
    page,
    // Undefined until the list is ready, so that the notice does not take a figure from an
    // unfinished load.
    total: () => (list.loader.state.status === 'ready' ? list.loader.state.total : undefined),
    unit: '个',
  });

  return { list, notice };
}
