/*
 * Builds the state and actions of one trade page around a single work object, which is created
 * first and handed to the parts that read or write records. That object refers back to the list,
 * action, drawer, lines and profile through functions, because those constants come later and some
 * of them need the work object themselves. Setup ends by starting the first list load and
 * registering the navigation and return hooks, so it has to run inside a component's setup.
 */
import { computed } from 'vue';
import { onBeforeRouteUpdate } from 'vue-router';

import { describeRecordWriteFailure } from '@/api/failures/record-failure';
import type { BusinessRecordKind } from '@/api/sales/trade-records';
import { tradeCreateUnavailableNotice } from '@/api/sales/trade-rules';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { canWriteSalesRoute } from '@/framework/access/sales-menu-policy';
import { onReturn } from '@/framework/kept-page';
import { usePageWork } from '@/records/desktop/use-page-work';
import type { PageFeedback } from '@/shared/empty-state';

import { TRADE_KINDS } from './trade-kinds';
import type { TradeQuery } from './trade-query';
import { useContractDialogs } from './use-contract-dialogs';
import { useContractLines } from './use-contract-lines';
import { useInvoiceProfile } from './use-invoice-profile';
import { useTradeAction } from './use-trade-action';
import { useTradeDrawer } from './use-trade-drawer';
import { useTradeList } from './use-trade-list';
import { useTradeOptions } from './use-trade-options';

export type TradePage = ReturnType<typeof useTradePage>;

/** Everything on the page of one kind: the list, the open record, and what can be done with both. */
export function useTradePage(context: {
  kind: BusinessRecordKind;
  loadPanels: () => Promise<unknown>;
  query: TradeQuery;
}) {
  const { kind, loadPanels, query } = context;
  const canMaintain = () => canWriteSalesRoute(TRADE_KINDS[kind].path);
  // options is declared further down, so a call before that line would throw a ReferenceError. It
  // is read only when the function runs, which the computed notice puts off until it is needed.
  const canCreate = () => canMaintain() && options.canCreate();

  const work = usePageWork({
    describeWrite(error) {
      const text = describeRecordWriteFailure(error);
      // Without a definite status the write may have taken effect, so the text first asks the user
      // to refresh and check before acting again. A definite failure shows its own description
      // alone.
      const open = definiteFailureStatus(error) === undefined;
      return open ? `操作结果未确认，请刷新核对后再操作。${text}` : text;
    },
    list: () => list,
    loadPanels,
    // The wrappers give the close function of lines and the clear function of profile the same
    // shape, so both can be cleared like the other parts.
    parts: () => [action, drawer, { clear: lines.close }, { clear: profile.clear }],
  });
  const options = useTradeOptions(kind, work.failure);
  const list = useTradeList({ kind, options, query, work });
  const drawer = useTradeDrawer({ canMaintain, kind, options, work });
  const action = useTradeAction({ canMaintain, drawer, kind, work });
  const lines = useContractLines({ drawer, kind, work });
  const profile = useInvoiceProfile({ drawer, options });
  const contracts = useContractDialogs({ kind, list, work });

  /** Why there is nothing to create. */
  const createNotice = computed(() => {
    const state = {
      canCreate: canCreate(),
      canMaintain: canMaintain(),
      error: work.failure.value !== '',
      loading: list.loading.value,
      optionsLoaded: options.loaded.value,
    };
    // Products have their own wording and condition. Until the options are loaded, the list is
    // idle and no failure is shown, the notice stays empty, so missing rights are not reported
    // while they are still unknown.
    if (kind !== 'products') return tradeCreateUnavailableNotice(kind, state);
    const settled = state.optionsLoaded && !state.loading && !state.error;
    return settled && !state.canCreate
      ? '当前账号没有产品目录维护权限。产品新增和修改仅对具备销售维护权限的租户管理员开放，请联系租户管理员。'
      : '';
  });
  const planNotice = computed(() => {
    if (!list.plan.value) return '';
    const { dueDate, plannedAmount, sequenceNumber } = list.plan.value;
    return `已定位回款计划第${sequenceNumber}期所属合同，到期${dueDate}，计划金额${plannedAmount}。`;
  });
  const notices = computed((): PageFeedback[] => [
    { key: 'plan', message: planNotice.value, top: true, type: 'info' },
    { key: 'create', message: createNotice.value, top: true, type: 'info' },
  ]);

  // Another link narrows the list anew and closes what is open.
  onBeforeRouteUpdate(() => work.mayFollow());
  // Not awaited: setup goes on and returns while the list is still loading.
  void list.load();
  // The list reads itself again when the page is seen again; customers may be new by then, too.
  onReturn(() => void options.load());

  return {
    action,
    canCreate,
    canMaintain,
    contracts,
    createNotice,
    drawer,
    kind,
    lines,
    list,
    notices,
    options,
    profile,
    work,
  };
}
