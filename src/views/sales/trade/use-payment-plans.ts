import { computed, reactive, ref, shallowRef } from 'vue';

import type { PaymentPlanInstalment, PaymentPlanSummary } from '@/api/sales/payment-plans';
import {
  createTradePaymentPlansApi,
  tradePaymentPlansApi,
  updateTradePaymentPlanApi,
  voidTradePaymentPlanApi,
} from '@/api/sales/payment-plans';
import type { BusinessRecord } from '@/api/sales/trade-records';

import { keepTyped } from '@/records/keep-typed';

import type { PlanForm } from './payment-plans';
import { findPlanFault, MOST_NEW_PLANS, planFields, planForm } from './payment-plans';
import type { TradeWriter } from './use-trade-writer';

/** The instalments of a contract, new ones, and the one that is being changed. */
export function usePaymentPlans(writer: TradeWriter) {
  const summary = shallowRef<PaymentPlanSummary>();
  const added = ref<PlanForm[]>([]);
  const chosen = shallowRef<PaymentPlanInstalment>();
  const draft = reactive(planForm());

  /** What the new ones still miss; `add` keeps their number. */
  const fault = computed(() => added.value.map(findPlanFault).find(Boolean) ?? '');
  const dirty = computed(() => {
    const untouched = JSON.stringify(planForm());
    return added.value.some((row) => JSON.stringify(row) !== untouched);
  });

  return {
    add,
    added,
    change,
    choose,
    chosen,
    clear,
    dirty,
    draft,
    fault,
    read,
    remove,
    reread,
    save,
    summary,
    voidChosen,
  };

  function clear() {
    summary.value = undefined;
    added.value = [];
    chosen.value = undefined;
    Object.assign(draft, planForm());
  }

  async function read(contractId: string, isCurrent: () => boolean) {
    const answer = await tradePaymentPlansApi(contractId);
    if (!isCurrent()) return;
    summary.value = answer;
    added.value = [planForm()];
  }

  /** Others have changed the instalments; what was typed into the open one stays. */
  async function reread(contractId: string): Promise<string> {
    if (!summary.value) return '';
    const answer = await tradePaymentPlansApi(contractId);
    const before = chosen.value;
    summary.value = answer;
    const fresh = answer.plans.find(({ id }) => id === before?.id);
    if (!before || !fresh) return '';
    chosen.value = fresh;
    return keepTyped({
      base: planForm(before),
      form: draft,
      labels: { dueDate: '到期日期', plannedAmount: '计划金额', reminderDays: '提醒天数' },
      latest: planForm(fresh),
    });
  }

  function add() {
    if (added.value.length < MOST_NEW_PLANS) added.value.push(planForm());
  }

  function remove(row: PlanForm) {
    added.value = added.value.filter((other) => other !== row);
  }

  function choose(plan: PaymentPlanInstalment) {
    chosen.value = plan;
    Object.assign(draft, planForm(plan));
  }

  async function save({ data, id }: BusinessRecord) {
    if (fault.value || added.value.length === 0) return;
    const plans = added.value.map(planFields);
    await writer.run(
      () => createTradePaymentPlansApi(id, { plans }, data.updatedAt),
      '回款计划已保存。',
    );
  }

  async function change({ id }: BusinessRecord) {
    const plan = chosen.value;
    if (!plan || findPlanFault(draft)) return;
    await writer.run(
      () => updateTradePaymentPlanApi(id, plan.id, planFields(draft), plan.updatedAt),
      '计划已更新。',
    );
  }

  async function voidChosen({ id }: BusinessRecord) {
    const plan = chosen.value;
    if (!plan) return;
    await writer.run(
      () => voidTradePaymentPlanApi(id, plan.id, plan.updatedAt),
      '计划已停用，历史保留。',
    );
  }
}
