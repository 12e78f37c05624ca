/*
 * Holds the form of a new customer visit: its starting values, a check for one field at a time,
 * and the conversion into the fields to send. An empty string stands for no fault in the check,
 * and for an optional link not chosen in the form.
 */
import {
  parseShanghaiDateTime,
  shanghaiLocalToIso,
  shanghaiNowLocal,
} from '@/shared/shanghai-time';

/**
 * In milliseconds; a new visit is proposed for 24 hours from now.
 */
const DAY = 24 * 60 * 60 * 1000;

/** The time is one on the clocks of Shanghai. */
export const newVisit = (customerId: string) => ({
  contactId: '',
  contractId: '',
  customerId,
  method: 'PHONE',
  number: '',
  plannedAt: shanghaiNowLocal(Date.now() + DAY),
  purpose: '',
});

type VisitPlan = ReturnType<typeof newVisit>;

/** For tenants that do not number their visits. */
export function ownVisitNumber(now = new Date()): string {
  const day = now.toISOString().slice(0, 10).replaceAll('-', '');
  // The random part runs from 1000 to 9999 and so has four digits, as in VST-20300102-4821.
  return `VST-${day}-${1000 + Math.floor(Math.random() * 9000)}`;
}

export function findVisitFault(
  { number, plannedAt, purpose }: VisitPlan,
  field: 'number' | 'plannedAt' | 'purpose',
): string {
  // Measured after trimming, as visitFields trims too: spaces alone fail, and 80 characters with a
  // space after them still fit a limit of 80.
  const fits = (text: string, max: number) => text.trim() !== '' && text.trim().length <= max;
  switch (field) {
    case 'number':
      return fits(number, 80) ? '' : '回访编号需填写 1 至 80 个字符。';
    case 'plannedAt':
      return Number.isNaN(parseShanghaiDateTime(plannedAt)) ? '请选择有效的计划回访时间。' : '';
    default:
      return fits(purpose, 1000) ? '' : '请填写回访目的（最多 1000 字）。';
  }
}

/**
 * Contact and contract are optional, so an empty choice is sent as null.
 */
export const visitFields = (plan: VisitPlan) => ({
  contactId: plan.contactId || null,
  contractId: plan.contractId || null,
  customerId: plan.customerId,
  method: plan.method,
  number: plan.number.trim(),
  plannedAt: shanghaiLocalToIso(plan.plannedAt),
  purpose: plan.purpose.trim(),
});
