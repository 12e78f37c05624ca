/*
 * Keeps a contract's stored instalments, the rows typed to be added and a draft of the one being
 * changed, and sends all changes through `work.complete`. Either `read` or `choose` has to come
 * before `submit`: the first fetches the list that later answers are compared with, the second
 * sets the instalment that an edit or a void is sent for. When the outcome of a step is in doubt,
 * `reread` fetches the list again and holds it against that remembered state, so the summary must
 * not be replaced before the comparison is made.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import { takeOver } from '@/api/client/failure-marks';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { CRM_SILENT_CONFIG } from '@/api/request';
import type { PaymentPlanInstalment, PaymentPlanSummary } from '@/api/sales/payment-plans';
import {
  createTradePaymentPlansApi,
  tradePaymentPlansApi,
  updateTradePaymentPlanApi,
  voidTradePaymentPlanApi,
} from '@/api/sales/payment-plans';
import type { BusinessRecord } from '@/api/sales/trade-records';
import { keepTyped } from '@/records/writes/keep-typed';
import { TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { sameContent } from '@/shared/same-content';

import type { PlanForm } from './payment-plans';
import { findPlanFault, isSamePlan, MOST_NEW_PLANS, planFields, planForm } from './payment-plans';

type PlanAction = 'PLAN' | 'PLAN_EDIT' | 'PLAN_VOID';

export const isPlanAction = (action: string | undefined): action is PlanAction =>
  action === 'PLAN' || action === 'PLAN_EDIT' || action === 'PLAN_VOID';

/** The instalments of a contract, new ones, and the one that is being changed. */
export function usePaymentPlans(work: PageWork) {
  const summary = shallowRef<PaymentPlanSummary>();
  const added = ref<PlanForm[]>([]);
  const chosen = shallowRef<PaymentPlanInstalment>();
  // One object for as long as the composable lives, refilled with `Object.assign`: a watcher on it
  // would lose track of a replacement.
  const draft = reactive(planForm());

  /** What the new ones still miss; `add` keeps their number. */
  const fault = computed(() => added.value.map(findPlanFault).find(Boolean) ?? '');
  // Measured against an empty form, so the blank row that `read` puts there doesn't count, nor
  // does one whose text was deleted again.
  const dirty = computed(() => added.value.some((row) => !sameContent({ ...row }, planForm())));

  return {
    add,
    added,
    choose,
    clear,
    dirty,
    draft,
    fault,
    read,
    remove,
    reread,
    submit,
    summary,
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

  /** Whether the step was done after all, or what others have changed; what was typed stays. */
  async function reread(contractId: string, wanted: PlanAction): ReturnType<Reread> {
    const before = chosen.value;
    const answer = await tradePaymentPlansApi(contractId);
    // Before `summary` is replaced: afterwards all ids would be known and nothing would count as
    // new.
    const others = plannedSince(answer);
    summary.value = answer;
    if (wanted === 'PLAN') {
      if (holdsAdded(others)) return TOOK_EFFECT;
      // With 3 instalments known and 5 in the answer, the text says 2, unless those two hold all
      // that was typed.
      return others.length > 0 ? `已有 ${others.length} 期新计划。` : undefined;
    }
    const fresh = answer.plans.find(({ id }) => id === before?.id);
    if (!before || !fresh) return undefined;
    // The next attempt then sends the `updatedAt` of this version instead of the outdated one.
    chosen.value = fresh;
    const voided = fresh.status === 'VOIDED';
    if (wanted === 'PLAN_VOID') return voided ? TOOK_EFFECT : undefined;
    if (isSamePlan(planForm(fresh), draft)) return TOOK_EFFECT;
    // Nobody has touched the instalment since, so there is nothing to tell and the draft stays as
    // typed.
    if (fresh.updatedAt === before.updatedAt) return undefined;
    return keepTyped({
      base: planForm(before),
      form: draft,
      labels: { dueDate: '到期日期', plannedAmount: '计划金额', reminderDays: '提醒天数' },
      latest: planForm(fresh),
    });
  }

  /** What was planned since the list was read */
  function plannedSince({ plans }: PaymentPlanSummary): PlanForm[] {
    const known = summary.value?.plans.map(({ id }) => id) ?? [];
    return plans.filter(({ id }) => !known.includes(id)).map(planForm);
  }

  function holdsAdded(stored: readonly PlanForm[]): boolean {
    return added.value.every((row) => stored.some((plan) => isSamePlan(plan, row)));
  }

  function add() {
    if (added.value.length < MOST_NEW_PLANS) added.value.push(planForm());
  }

  function remove(row: PlanForm) {
    // By identity, so of two blank rows only the given one goes; it has to be a row taken from
    // `added`.
    added.value = added.value.filter((other) => other !== row);
  }

  function choose(plan: PaymentPlanInstalment) {
    chosen.value = plan;
    Object.assign(draft, planForm(plan));
  }

  /** Once, though browsers repeat by themselves what a connection lost: then they are there already. */
  async function create(contractId: string, seen: string): Promise<unknown> {
    try {
      return await createTradePaymentPlansApi(
        contractId,
        { plans: added.value.map(planFields) },
        seen,
      );
    } catch (error) {
      takeOver(error);
      if (definiteFailureStatus(error) !== 409) throw error;
      const answer = await tradePaymentPlansApi(contractId, CRM_SILENT_CONFIG).catch(
        () => undefined,
      );
      // `summary` still holds the list from before the write, so the rows count as new here. If
      // the second read failed, or a typed row isn't among the new ones, the first error stands.
      if (!answer || !holdsAdded(plannedSince(answer))) throw error;
      return answer;
    }
  }

  async function submit({ data, id }: BusinessRecord, wanted: PlanAction): Promise<void> {
    const plan = chosen.value;
    if (wanted === 'PLAN') {
      // New instalments go with the version of the contract, changes to one with the version of
      // that instalment.
      await work.complete(() => create(id, data.updatedAt), '回款计划已保存。');
    } else if (plan && wanted === 'PLAN_EDIT') {
      await work.complete(
        () => updateTradePaymentPlanApi(id, plan.id, planFields(draft), plan.updatedAt),
        '计划已更新。',
      );
    } else if (plan) {
      await work.complete(
        () => voidTradePaymentPlanApi(id, plan.id, plan.updatedAt),
        '计划已停用，历史保留。',
      );
    }
  }
}
