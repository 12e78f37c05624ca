import type { CrmRequestConfig } from '@/api/request';
import { getTradeRecordApi } from '@/api/sales/trade-records';
import type { BusinessRecord } from '@/api/sales/trade-records';
import { CONTRACT_PAGES } from '@/api/sales/trade-rules';
import { canAccessPath } from '@/framework/access/crm-visibility';

/** The contract that another record names, where the user can see it; nobody else asks for it. */
export async function readLinkedContract(
  id: string,
  config: CrmRequestConfig,
): Promise<BusinessRecord<'contracts'> | undefined> {
  if (!id || !CONTRACT_PAGES.some(canAccessPath)) return undefined;
  const contract = await getTradeRecordApi('contracts', id, config).catch(() => undefined);
  return contract?.id === id ? contract : undefined;
}
