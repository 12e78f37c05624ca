import { computed, reactive, ref, shallowRef, watch } from 'vue';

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
import { tradeStatusLabel } from '@/api/sales/trade-records-ui';
import { TOOK_EFFECT } from '@/records/use-page-work';
import type { PageWork, Reread } from '@/records/use-page-work';

import { openFresh } from './open-fresh';
import { findPlanFault } from './payment-plans';
import {
  actionFields,
  emptyActionInputs,
  findActionFault,
  tradeMenuActions,
} from './trade-actions';
import type { TradeDialog, TradeMenuAction } from './trade-actions';
import { usePaymentPlans } from './use-payment-plans';
import type { TradeWriter } from './use-trade-writer';

/** One action on one record: what it asks for, the tick that confirms it, and the change itself. */
export function useTradeAction(context: {
  canMaintain: () => boolean;
  kind: BusinessRecordKind;
  work: PageWork;
  writer: TradeWriter;
}) {
  const { canMaintain, kind, work, writer } = context;
  const action = ref<TradeDialog>();
  const record = shallowRef<BusinessRecord>();
  const history = shallowRef<readonly TradeStatusChange[]>([]);
  const inputs = reactive(emptyActionInputs());
  const confirmed = ref(false);
  const plans = usePaymentPlans(writer);

  /** What is still missing before it can be sent, or nothing. */
  const fault = computed(() => {
    if (!action.value || action.value === 'HISTORY') return '';
    if (action.value === 'PLAN') return plans.fault.value;
    const missing =
      action.value === 'PLAN_EDIT'
        ? findPlanFault(plans.draft)
        : findActionFault(action.value, inputs);
    return missing || (confirmed.value ? '' : '请核对后勾选确认。');
  });
  const dirty = computed(() => plans.dirty.value || inputs.result.trim() !== '');

  // A confirmation is for these very inputs.
  watch([inputs, plans.draft], () => (confirmed.value = false), { flush: 'sync' });

  return {
    action,
    available,
    changePlan,
    clear,
    confirmed,
    dirty,
    fault,
    history,
    inputs,
    open: computed(() => action.value !== undefined),
    plans,
    record,
    reread,
    start,
    submit,
  };

  function available(row: BusinessRecord): TradeMenuAction[] {
    return tradeMenuActions(kind, row, canMaintain());
  }

  function clear() {
    action.value = undefined;
    record.value = undefined;
    history.value = [];
    plans.clear();
    Object.assign(inputs, emptyActionInputs());
  }

  /** Reads the record anew, then opens the dialog of the action. */
  function start(row: BusinessRecord, wanted: TradeMenuAction): Promise<void> {
    return openFresh(work, kind, row, async (fresh, isCurrent) => {
      if (!available(fresh).includes(wanted)) throw new Error('No longer offered');
      clear();
      record.value = fresh;
      action.value = wanted === 'SUBMIT' ? 'APPROVAL' : wanted;
      try {
        await readFor(wanted, fresh.id, isCurrent);
      } catch (error) {
        if (isCurrent()) clear();
        throw error;
      }
    });
  }

  async function readFor(wanted: TradeMenuAction, id: string, isCurrent: () => boolean) {
    if (wanted === 'PLAN') await plans.read(id, isCurrent);
    if (wanted !== 'HISTORY') return;
    const changes = await tradeRecordHistoryApi(kind, id);
    if (isCurrent()) history.value = changes;
  }

  /** On from the list of instalments to the change of one. */
  function changePlan(plan: PaymentPlanInstalment, wanted: 'PLAN_EDIT' | 'PLAN_VOID') {
    if (work.busy.value || work.blocked.value) return;
    plans.choose(plan);
    confirmed.value = false;
    action.value = wanted;
  }

  /** Somebody else was faster; what was typed stays, to be confirmed anew. */
  async function reread(): ReturnType<Reread> {
    const before = record.value;
    if (!before) return undefined;
    const [fresh, planned] = await Promise.all([
      getTradeRecordApi(kind, before.id),
      plans.reread(before.id),
    ]);
    if (record.value !== before) return undefined;
    record.value = fresh;
    confirmed.value = false;
    if (action.value === 'COMPLETE' && fresh.data.status === 'COMPLETED') return TOOK_EFFECT;
    const moved = fresh.data.status !== before.data.status;
    return moved ? `业务状态现为“${tradeStatusLabel(kind, fresh)}”。` : planned;
  }

  async function submit(): Promise<void> {
    const current = record.value;
    const wanted = action.value;
    if (!current || !wanted) return;
    if (wanted === 'HISTORY' || wanted === 'APPROVAL') return work.reset();
    if (fault.value) return;
    if (wanted === 'PLAN') return plans.save(current);
    if (wanted === 'PLAN_EDIT') return plans.change(current);
    if (wanted === 'PLAN_VOID') return plans.voidChosen(current);
    const fields = actionFields(wanted, inputs);
    await writer.run(
      () => tradeRecordActionApi(kind, current.id, wanted, fields, current.data.updatedAt),
      wanted === 'COMPLETE' ? '回访已完成，并生成客户跟进记录。' : '操作已完成。',
    );
  }
}
