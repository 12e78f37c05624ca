import { listActiveProductsApi } from './sales-documents';
import type { ActiveProduct } from './sales-documents';

/** Quotations are written in yuan; without a catalogue there is nothing to choose. */
export async function listQuotableProducts(): Promise<ActiveProduct[]> {
  const found = await listActiveProductsApi().catch(() => []);
  return found.filter(({ currency, status }) => status === 'ACTIVE' && currency === 'CNY');
}
