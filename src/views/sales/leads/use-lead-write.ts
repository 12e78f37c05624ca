import { isRetentionExpired, RETENTION_EXPIRED_TITLE } from '@/records/deleted-record';

import type { LeadDrawer } from './use-lead-drawer';
import type { LeadList } from './use-lead-list';
import type { LeadWork } from './use-lead-work';

export type LeadWriter = ReturnType<typeof useLeadWrite>;

/** The one way of every write on a single lead. Nothing is ever sent again by the page itself. */
export function useLeadWrite(options: {
  closeDialogs: () => void;
  drawer: LeadDrawer;
  focusId: () => string;
  list: LeadList;
  work: LeadWork;
}) {
  const { closeDialogs, drawer, focusId, list, work } = options;

  return { settle, write };

  /** The answer once list and lead stand again, or nothing when the write was not confirmed. */
  async function write<T>(
    send: () => Promise<T>,
    { done, opens }: { done: string; opens?: (answer: T) => string },
  ): Promise<undefined | { answer: T }> {
    if (!work.scope.value) return undefined;
    let expired = false;
    const isHere = work.isHere();
    const saved = await work.write(
      () =>
        send().catch((error: unknown) => {
          expired = isRetentionExpired(error);
          throw error;
        }),
      (answer) => settle(done, opens?.(answer)),
    );
    if (expired && isHere()) {
      await list.load();
      if (isHere()) work.failure.value ||= RETENTION_EXPIRED_TITLE;
    }
    return saved;
  }

  /** After a write that took effect: says so, then reads the list and the lead again. */
  async function settle(done: string, leadId = drawer.record.value?.lead.id): Promise<void> {
    const isHere = work.isHere();
    closeDialogs();
    drawer.settle();
    const stands = await work.settle(done);
    if (!isHere() || !stands) return;
    if (leadId && (list.has(leadId) || focusId() === leadId)) {
      // What was typed into a section stays in reach; the dialogs are gone by now.
      await drawer.show(leadId, { edit: work.sectionsHoldInput() });
    } else if (drawer.open.value) {
      work.reset();
    }
  }
}
