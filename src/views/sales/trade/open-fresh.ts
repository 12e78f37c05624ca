/*
 * Opens something on a record only after reading it again, within the guard and the read of the
 * page's work. The earlier state is reset first, then record and panels are awaited together.
 */
import { getTradeRecordApi } from '@/api/sales/trade-records';
import type { BusinessRecord, BusinessRecordKind } from '@/api/sales/trade-records';
import type { PageWork } from '@/records/use-page-work';

/** A record is read anew before anything opens on it; what does not open throws. */
export function openFresh<Kind extends BusinessRecordKind>(
  { guarded, panelsReady, read, reset }: PageWork,
  kind: Kind,
  { id }: Pick<BusinessRecord, 'id'>,
  open: (fresh: BusinessRecord<Kind>, isCurrent: () => boolean) => unknown,
): Promise<void> {
  return guarded(async () => {
    reset();
    await read(async (isCurrent) => {
      const [fresh, ready] = await Promise.all([getTradeRecordApi(kind, id), panelsReady()]);
      // A read that is no longer current, or panels that are not ready, end this quietly; only a
      // wrong record throws.
      if (!isCurrent() || !ready) return;
      if (fresh.id !== id) throw new Error('Another record was answered');
      await open(fresh, isCurrent);
    });
  });
}
