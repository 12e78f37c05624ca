import { computed, shallowRef } from 'vue';
import { useRoute } from 'vue-router';

import { describeRecordReadFailure } from '@/api/record-failure';
import type { PaymentPlanInstalment } from '@/api/sales/payment-plans';
import { getTradePaymentPlanApi } from '@/api/sales/payment-plans';
import { queryTradeRecordsApi } from '@/api/sales/trade-records';
import type { BusinessRecordKind, BusinessRecordPage } from '@/api/sales/trade-records';
import { usePagedList } from '@/records/use-paged-list';
import type { PageWork } from '@/records/use-page-work';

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

/** What has happened, told above the list. */
interface TradeNotice {
  text: string;
  type: 'info' | 'success' | 'warning';
}

interface TradePage extends BusinessRecordPage {
  page: number;
  /** The instalment that the address names */
  plan?: PaymentPlanInstalment;
  size: number;
}

/** The records of a kind, within what a link has narrowed them to. */
export function useTradeList(context: {
  kind: BusinessRecordKind;
  options: TradeOptionsState;
  /** The inputs, shared by the tabs of the page */
  query: TradeQuery;
  work: PageWork;
}) {
  const { kind, options, query, work } = context;
  /** Another link makes another page. */
  const link = tradeLinkOf(useRoute().query);
  const applied = shallowRef(emptyTradeQuery());
  const notice = shallowRef<TradeNotice>();
  Object.assign(query, offeredQuery(kind, query));

  const page = usePagedList<TradePage>({
    fetch: readPage,
    onFailure: (error) => work.report(describeRecordReadFailure(error)),
    onLoaded: settle,
  });
  const conditions = computed(() =>
    conditionTexts(kind, applied.value, options.options.value.customers),
  );

  return {
    ...page,
    applied,
    apply,
    conditions,
    drop,
    link,
    load,
    narrowed: computed(() => conditions.value.length > 0 || Object.keys(link).length > 0),
    notice,
    query,
    refresh,
    resetQuery,
    turnTo,
  };

  async function readPage(page: number, size: number): Promise<TradePage> {
    const asked = askedFilters(kind, applied.value, link);
    const { paymentPlanId } = link;
    const plan =
      kind === 'contracts' && paymentPlanId
        ? await getTradePaymentPlanApi(paymentPlanId)
        : undefined;
    const within = plan ? { ...asked, id: plan.contractId } : asked;
    return { ...(await queryTradeRecordsApi(kind, within, page, size)), page, plan, size };
  }

  function settle({ plan }: TradePage) {
    work.blocked.value = false;
    if (notice.value?.type === 'warning') {
      notice.value = { text: '记录已刷新，请核对最新资料。', type: 'success' };
    } else if (plan) {
      const { dueDate, plannedAmount, sequenceNumber } = plan;
      const text = `已定位回款计划第${sequenceNumber}期所属合同，到期${dueDate}，计划金额${plannedAmount}。`;
      notice.value = { text, type: 'info' };
    }
  }

  /** Also after a write: the choices of the forms may have changed with it. */
  async function load(): Promise<boolean> {
    const [stands, offered] = await Promise.all([read(), options.load()]);
    return stands && offered;
  }

  function read(at?: number, size?: number): Promise<boolean> {
    work.report('');
    if (notice.value?.type === 'success') notice.value = undefined;
    return page.load(at, size);
  }

  /** Every step of the user on the list closes the open record. */
  function step(change: () => unknown): Promise<void> {
    return work.guarded(() => {
      work.reset();
      return change();
    });
  }

  function turnTo(at: number, size?: number): Promise<void> {
    return step(() => read(at, size));
  }

  function refresh(): Promise<void> {
    return step(load);
  }

  function apply(): Promise<void> {
    return step(() => {
      applied.value = offeredQuery(kind, query);
      return read(1);
    });
  }

  function resetQuery(): Promise<void> {
    return step(() => {
      Object.assign(query, emptyTradeQuery());
      applied.value = emptyTradeQuery();
      return read(1);
    });
  }

  function drop(condition: TradeCondition): Promise<void> {
    return step(() => {
      query[condition] = '';
      applied.value = { ...applied.value, [condition]: '' };
      return read(1);
    });
  }
}
