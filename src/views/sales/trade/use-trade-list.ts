import { computed, shallowRef } from 'vue';
import { useRoute } from 'vue-router';

import type { PaymentPlanInstalment } from '@/api/sales/payment-plans';
import { getTradePaymentPlanApi } from '@/api/sales/payment-plans';
import { queryTradeRecordsApi } from '@/api/sales/trade-records';
import type { BusinessRecordKind, BusinessRecordPage } from '@/api/sales/trade-records';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useQueriedList } from '@/records/desktop/use-queried-list';
import type { PageResponse } from '@/shared/paging';

import {
  askedFilters,
  conditionTexts,
  emptyTradeQuery,
  offeredQuery,
  tradeLinkOf,
} from './trade-query';
import type { TradeCondition, TradeQuery } from './trade-query';
import type { TradeOptionsState } from './use-trade-options';

export type TradeList = ReturnType<typeof useTradeList>;

/** The records of a kind, within what a link has narrowed them to. */
export function useTradeList(context: {
  kind: BusinessRecordKind;
  options: TradeOptionsState;
  /** The inputs, shared by the tabs of the page */
  query: TradeQuery;
  work: PageWork;
}) {
  const { kind, options, query: filters, work } = context;
  /** Another link makes another page. */
  const link = tradeLinkOf(useRoute().query);
  /** The instalment that the address names */
  const plan = shallowRef<PaymentPlanInstalment>();
  Object.assign(filters, offeredQuery(kind, filters));

  const { narrowed, ...list } = useQueriedList<
    TradeQuery,
    BusinessRecordPage & PageResponse<BusinessRecordPage['items'][number]>
  >({
    emptyFilters: emptyTradeQuery,
    async fetch({ page, size, ...query }) {
      const { paymentPlanId } = link;
      if (kind === 'contracts' && paymentPlanId) {
        plan.value = await getTradePaymentPlanApi(paymentPlanId);
      }
      const id = plan.value?.contractId;
      const asked = { ...askedFilters(kind, query, link), ...(id && { id }) };
      return { ...(await queryTradeRecordsApi(kind, asked, page, size)), page, size };
    },
    filters,
    queryOf: (typed) => offeredQuery(kind, typed),
    work,
  });
  const { query } = list;

  return {
    ...list,
    conditions: computed(() => conditionTexts(kind, query.value, options.options.value.customers)),
    drop,
    linked: Object.keys(link).length > 0,
    load,
    narrowed: computed(() => narrowed.value || Object.keys(link).length > 0),
    plan,
    refresh: () =>
      work.guarded(() => {
        work.reset();
        return load();
      }),
  };

  /** Also after a write: the choices of the forms may have changed with it. */
  async function load(page?: number, size?: number): Promise<boolean> {
    const [stands, offered] = await Promise.all([list.load(page, size), options.load()]);
    return stands && offered;
  }

  /** One of the applied conditions goes, the others stay as they are. */
  function drop(condition: TradeCondition): Promise<void> {
    return work.guarded(() => {
      work.reset();
      filters[condition] = '';
      query.value = { ...query.value, [condition]: '' };
      return list.load(1);
    });
  }
}
