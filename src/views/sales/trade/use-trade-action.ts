/*
 * Takes one record through one action: the dialog is opened, its inputs are checked, and the
 * change is sent with the version that the user saw. `useRecordAction` holds the action, the
 * record and the tick, while inputs, history and instalments are kept beside it and emptied
 * together by `clear`. `submit` sends nothing as long as `fault` has a text. Plan actions branch
 * off to `usePaymentPlans`, which shares the same `work`; the remaining ones go through one common
 * call.
 */
import { computed, reactive, shallowRef, watch } from 'vue';

import type { PaymentPlanInstalment } from '@/api/sales/payment-plans';
import {
  getTradeRecordApi,
  tradeRecordActionApi,
  tradeRecordHistoryApi,
} from '@/api/sales/trade-records';
import type {
  BusinessRecord,
  BusinessRecordKind,
  TradeStatusChange,
} from '@/api/sales/trade-records';
import { toFieldText, tradeStatusLabel } from '@/api/sales/trade-rules';
import { askToDrop } from '@/components/desktop/confirm';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { useRecordAction } from '@/records/desktop/use-record-action';
import { offerToCancelEvent } from '@/records/sales/visit-event';

import { findPlanFault } from './payment-plans';
import {
  actionFields,
  emptyActionInputs,
  findActionFault,
  isOwnAction,
  isTradeActionDone,
  tradeMenuActions,
} from './trade-actions';
import type { TradeDialog, TradeMenuAction } from './trade-actions';
import { isPlanAction, usePaymentPlans } from './use-payment-plans';
import type { TradeDrawer } from './use-trade-drawer';

/** One action on one record: what it asks for, the tick that confirms it, and the change itself. */
export function useTradeAction(context: {
  canMaintain: () => boolean;
  drawer: TradeDrawer;
  kind: BusinessRecordKind;
  work: PageWork;
}) {
  const { canMaintain, drawer, kind, work } = context;
  const history = shallowRef<readonly TradeStatusChange[]>([]);
  const inputs = reactive(emptyActionInputs());
  const plans = usePaymentPlans(work);
  const steps = useRecordAction<BusinessRecord, TradeDialog>({
    drawer,
    idOf: ({ id }) => id,
    // A record that could not be had again proves nothing, so it never counts as done.
    isDone: (wanted, fresh) => fresh !== undefined && isTradeActionDone(wanted, fresh),
    isOwn: (wanted, fresh) => isOwnAction(kind, fresh, actionFields(wanted, inputs)),
    offered: (record) => {
      const menu = available(record).map((key) => ({ key }));
      // These two start from an instalment, not from the menu of the record, and are open exactly
      // where `PLAN` is.
      const ofPlans = [{ key: 'PLAN_EDIT' as const }, { key: 'PLAN_VOID' as const }];
      return menu.some(({ key }) => key === 'PLAN') ? [...menu, ...ofPlans] : menu;
    },
    async onStart(wanted, { id }, isCurrent) {
      if (wanted === 'PLAN') await plans.read(id, isCurrent);
      if (wanted !== 'HISTORY') return;
      const changes = await tradeRecordHistoryApi(kind, id);
      // An answer that comes after the dialog has moved on must not show another record's history.
      if (isCurrent()) history.value = changes;
    },
    read: (id) => getTradeRecordApi(kind, id),
    refusal: '记录状态或权限已变化，请刷新后重新确认。',
    versionOf: ({ data }) => toFieldText(data.updatedAt),
    work,
  });
  const { action, confirmed, record } = steps;

  /** What is still missing before it can be sent, or nothing. */
  const fault = computed(() => {
    if (!action.value || action.value === 'HISTORY') return '';
    // New instalments are sent without a tick; only their own faults hold them back.
    if (action.value === 'PLAN') return plans.fault.value;
    const missing =
      action.value === 'PLAN_EDIT'
        ? findPlanFault(plans.draft)
        : findActionFault(action.value, inputs);
    // Missing inputs are named first, and the tick is asked for once they are complete.
    return missing || (confirmed.value ? '' : '请核对后勾选确认。');
  });

  // A confirmation is for these very inputs.
  watch([inputs, plans.draft], () => (confirmed.value = false), { flush: 'sync' });

  return {
    ...steps,
    available,
    changePlan,
    clear,
    fault,
    history,
    inputs,
    plans,
    reread,
    submit,
  };

  function available(row: BusinessRecord): TradeMenuAction[] {
    return tradeMenuActions(kind, row, canMaintain());
  }

  function clear() {
    steps.clear();
    history.value = [];
    plans.clear();
    Object.assign(inputs, emptyActionInputs());
  }

  /** On from the list of instalments to the change of one; typed new ones would be gone with it. */
  async function changePlan(plan: PaymentPlanInstalment, wanted: 'PLAN_EDIT' | 'PLAN_VOID') {
    if (plans.dirty.value && !(await askToDrop('放弃尚未保存的分期计划？'))) return;
    // Asked after the question above, since the page may have become busy or the record may have
    // gone while it stood open.
    if (work.busy.value || work.blocked.value || !record.value) return;
    // Filling the draft sets off the sync watcher, so a tick given earlier doesn't carry over to
    // this instalment.
    plans.choose(plan);
    steps.hold(record.value, wanted);
  }

  /** What was typed stays, to be confirmed anew. Instalments change without their contract. */
  async function reread(): ReturnType<Reread> {
    // Both are taken before the await, because rereading can put a newer record in place, and the
    // comparison below needs the old one.
    const before = record.value;
    const wanted = action.value;
    const changed = await steps.reread();
    if (typeof changed === 'symbol' || !before || record.value?.id !== before.id) return changed;
    // If the instalments have nothing to tell, the answer about the contract itself is passed on.
    if (isPlanAction(wanted)) return (await plans.reread(before.id, wanted)) ?? changed;
    const moved = record.value.data.status !== before.data.status;
    return moved ? `业务状态现为“${tradeStatusLabel(kind, record.value)}”。` : changed;
  }

  async function submit(): Promise<void> {
    const current = record.value;
    const wanted = action.value;
    if (!current || !wanted || fault.value) return;
    // These dialogs have nothing to send from here, so confirming just closes them.
    if (wanted === 'HISTORY' || wanted === 'APPROVAL' || wanted === 'SUBMIT') return steps.close();
    if (isPlanAction(wanted)) return plans.submit(current, wanted);
    // Built once, so the reason handed to the calendar offer below is the one that was sent, even
    // if the inputs are emptied in between.
    const fields = actionFields(wanted, inputs);
    const done = await work.complete(
      () => tradeRecordActionApi(kind, current.id, wanted, fields, current.data.updatedAt),
      wanted === 'COMPLETE' ? '回访已完成，并生成客户跟进记录。' : '操作已完成。',
    );
    // Not awaited: the action is already done, and the offer must not hold up its end.
    if (done && kind === 'visits') void offerToCancelEvent(current, toFieldText(fields.reason));
  }
}
