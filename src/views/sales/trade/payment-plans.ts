import type {
  PaymentPlanDraft,
  PaymentPlanInstalment,
  PaymentPlanStatus,
  PaymentPlanSummary,
} from '@/api/sales/payment-plans';
import { checkMoneyText } from '@/api/sales/trade-form-rules';
import { toFieldText } from '@/api/sales/trade-rules';
import { sameDecimal } from '@/shared/display-format';
import { formatAmount } from '@/shared/money';
import { sameContent } from '@/shared/same-content';

export const MOST_NEW_PLANS = 50;

export const PLAN_STATUS_LABELS: Readonly<Record<PaymentPlanStatus, string>> = {
  OVERDUE: '已逾期',
  PAID: '已收齐',
  PARTIALLY_PAID: '部分收款',
  PENDING: '待收款',
  VOIDED: '已停用',
};

export const planStatusLabel = (status: PaymentPlanStatus): string =>
  PLAN_STATUS_LABELS[status] ?? '未知';

/** Beside the instalment that a payment names: paid ones are offered, too. */
export const paidNote = (
  plans: readonly PaymentPlanInstalment[] | undefined,
  chosenId: string | undefined,
): string =>
  plans?.some(({ id, status }) => id === chosenId && status === 'PAID') ? '这一期已收齐。' : '';

/** Beside the amount of a payment: it cannot be more. */
export function outstandingNote(planned: PaymentPlanSummary | undefined): string {
  if (!planned) return '';
  const { outstandingAmount } = planned.summary;
  return Number(outstandingAmount) === 0
    ? '合同已收齐，不能再登记回款。'
    : `合同未收 ${formatAmount(outstandingAmount)}，未扣除审批中的回款。`;
}

/**
 * What stands in the amount of a new payment once an instalment is chosen, or none: mostly it is
 * paid in full. One that is paid already offers nothing. What was typed stays.
 */
export function createAmountOffer() {
  let offered = '';
  return (typed: string, plan: PaymentPlanInstalment | undefined): string => {
    if (typed.trim() !== offered) return typed;
    const open = plan ? toFieldText(plan.outstandingAmount) || plan.plannedAmount : '';
    offered = Number(open) === 0 ? '' : open;
    return offered;
  };
}

/** An instalment as it is typed. */
export interface PlanForm {
  dueDate: string;
  paymentMethod: string;
  plannedAmount: string;
  reminderDays: string;
  remark: string;
}

export function planForm(plan?: PaymentPlanInstalment): PlanForm {
  return {
    dueDate: plan?.dueDate ?? '',
    paymentMethod: plan?.paymentMethod ?? '',
    plannedAmount: plan?.plannedAmount ?? '',
    reminderDays: String(plan?.reminderDays ?? 0),
    remark: plan?.remark ?? '',
  };
}

/** Whether a stored instalment says what was typed, however the amount is written. */
export function isSamePlan(
  { plannedAmount: amount, ...plan }: PlanForm,
  { plannedAmount, ...typed }: PlanForm,
): boolean {
  return sameDecimal(amount, plannedAmount) && sameContent(plan, typed);
}

export const findDaysFault = ({ reminderDays }: PlanForm): string =>
  /^\d{1,3}$/.test(reminderDays) && Number(reminderDays) <= 365 ? '' : '请填写0至365。';

/** What is still missing, or nothing. */
export function findPlanFault(plan: PlanForm): string {
  if (checkMoneyText(plan.plannedAmount)) return '请填写有效的计划金额。';
  if (!plan.dueDate) return '请填写到期日期。';
  return findDaysFault(plan) && '提前提醒天数须为0至365。';
}

export const planFields = (form: PlanForm): PaymentPlanDraft => ({
  ...form,
  reminderDays: Number(form.reminderDays),
});
