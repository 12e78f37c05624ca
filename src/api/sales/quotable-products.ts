import { listActiveProductsApi } from './sales-documents';
import type { ActiveProduct } from './sales-documents';

export const NOTHING_TO_QUOTE = '暂无可报价的人民币产品，请联系租户管理员维护产品目录。';

/** Quotations are written in yuan. */
const isQuotable = ({ currency, status }: ActiveProduct) =>
  status === 'ACTIVE' && currency === 'CNY';

/** Without a catalogue there is nothing to choose. */
export async function listQuotableProducts(): Promise<ActiveProduct[]> {
  const found = await listActiveProductsApi().catch(() => []);
  return found.filter(isQuotable);
}

/** Whether there is really nothing, and not only no answer. */
export const isNothingToQuote = (): Promise<boolean> =>
  listActiveProductsApi().then(
    (found) => !found.some(isQuotable),
    () => false,
  );
