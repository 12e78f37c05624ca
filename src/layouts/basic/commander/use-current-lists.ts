/*
 * Watches the log of the session on show and refreshes the open page once a newly arrived event is
 * a write receipt.
 */
import { watch } from 'vue';
import { useRoute } from 'vue-router';

import { refreshOpenPage } from '@/records/page-bridge';

import { lastSequence } from './event-log';
import { isWriteReceipt } from './tools';
import type { CommanderWork } from './use-commander-session';

/** What the agent has written itself shows in the open list, too. */
export function useCurrentLists({ events, visit }: CommanderWork): void {
  const route = useRoute();
  watch([events, visit], ([log, now], [known, before]) => {
    const end = lastSequence(known);
    const written = log.some((event) => event.sequence > end && isWriteReceipt(event));
    // Another visit brings another log, whose old receipts are no news.
    if (written && now === before) void refreshOpenPage(route.path);
  });
}
