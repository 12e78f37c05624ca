import type { BusinessRecordKind, TradeOptions } from '@/api/sales/trade-records';

/** Whether there is anybody or anything to create such a record for. */
export function canCreateTrade(
  kind: BusinessRecordKind,
  { canManageProducts, contracts, customers }: TradeOptions,
): boolean {
  if (kind === 'products') return canManageProducts;
  if (kind === 'contracts' || kind === 'visits')
    return customers.some(({ canCreate }) => canCreate);
  return payableContracts({ contracts, customers }).length > 0;
}

/** Approved contracts of customers with whom business may be done. */
export function payableContracts({
  contracts,
  customers,
}: Pick<TradeOptions, 'contracts' | 'customers'>) {
  const open = new Set(customers.filter(({ canCreate }) => canCreate).map(({ id }) => id));
  return contracts.filter(({ data }) => data.status === 'APPROVED' && open.has(data.customerId));
}
