import { listActiveProductsApi } from './sales-documents';
import type { ActiveProduct } from './sales-documents';

export const NOTHING_TO_QUOTE = '暂无可报价的人民币产品，请联系租户管理员维护产品目录。';

/** Quotations are written in yuan. Nothing when the catalogue could not be read. */
export async function listQuotableProducts(): Promise<ActiveProduct[] | undefined> {
  const found = await listActiveProductsApi().catch(() => undefined);
  return found?.filter(({ currency, status }) => status === 'ACTIVE' && currency === 'CNY');
}
