import type { ListedOpportunity } from '@/api/sales/opportunity-records';
import { formatDecimal } from '@/shared/display-format';

/** With the currency's code; an amount that is not exact to the cent is not shown. */
export function opportunityAmountText({
  currency,
  expectedAmount,
  expectedAmountText,
}: Pick<ListedOpportunity, 'currency' | 'expectedAmount' | 'expectedAmountText'>): string {
  const value = expectedAmountText ?? expectedAmount;
  const exact = typeof value !== 'number' || Math.abs(value) <= Number.MAX_SAFE_INTEGER / 100;
  const readable = exact && /^-?\d+(?:\.\d{1,2})?$/.test(String(value));
  return `${currency} ${readable ? formatDecimal(value) : '金额待核对'}`;
}
