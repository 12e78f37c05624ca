import { watch } from 'vue';

import { listCustomerPoolPageApi, type PoolEntry } from '@/api/sales/customer-operations';
import { createTurns } from '@/shared/late-answers';
import type { PageTools } from '@/records/use-page-tools';
import { useRecordLinks } from '@/records/mobile/list';

import { isAvailableInPool } from './pool-rules';

/** The customer that a link to the page names, looked up once the pool is there. */
export function usePoolLink(options: {
  /** The first page of the pool, as far as it is read. */
  firstPage: () => readonly PoolEntry[] | undefined;
  /** With its entry when the customer waits in the pool. */
  onFound: (customerId: string, entry: PoolEntry | undefined) => void;
  page: PageTools;
}) {
  const { firstPage, page } = options;
  const turns = createTurns();
  let pending = '';

  useRecordLinks({
    keys: ['customerId'],
    onRecord(id) {
      pending = id;
      void resolve();
    },
    page,
    recordId: ({ customerId }) => customerId,
  });
  watch(firstPage, resolve);

  async function resolve() {
    const known = firstPage();
    if (!pending || !known) return;
    const customerId = pending;
    const isCurrent = turns.begin();
    const waits = (entry: PoolEntry) => entry.customerId === customerId;
    let entry = known.find(waits);
    if (!entry) {
      try {
        const { items } = await listCustomerPoolPageApi({ customerId }, 1, 10);
        if (isAvailableInPool(items, customerId)) entry = items.find(waits);
      } catch {
        // Tried again when the pool is read again.
        return;
      }
    }
    if (!isCurrent()) return;
    pending = '';
    options.onFound(customerId, entry);
  }
}
