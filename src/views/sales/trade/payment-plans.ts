import type {
  PaymentPlanDraft,
  PaymentPlanInstalment,
  PaymentPlanStatus,
} from '@/api/sales/trade-records';
import { checkMoneyText } from '@/api/sales/trade-records-ui';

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

export function isPlanComplete({ dueDate, plannedAmount, reminderDays }: PlanForm): boolean {
  const days = /^\d{1,3}$/.test(reminderDays) && Number(reminderDays) <= 365;
  return days && dueDate !== '' && checkMoneyText(plannedAmount) === '';
}

export const planFields = (form: PlanForm): PaymentPlanDraft => ({
  ...form,
  reminderDays: Number(form.reminderDays),
});
