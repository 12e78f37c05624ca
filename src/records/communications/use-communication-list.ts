/*
 * Shows one page of a customer's communications at a time and whether another page follows. A load
 * stores the wanted page number and then reads it; an answer and a failure both end in show, which
 * replaces the rows and passes them on to the caller. Returning to the kept page reads the current
 * page again, through renew instead of start.
 */
import { ref, shallowRef } from 'vue';

import { answered } from '@/api/failures/answered';
import { listCommunicationsApi } from '@/api/channels/communications';
import type { CommunicationPage, CommunicationRow } from '@/api/channels/communications';
import { failingWith } from '@/api/failures/failure-text';
import { onReturn } from '@/framework/kept-page';
import { useStep } from '@/records/use-step';

const describe = failingWith('沟通资料未能读取，请刷新核对客户权限。');
const isPage = ({ hasNext, items }: CommunicationPage) =>
  Array.isArray(items) && typeof hasNext === 'boolean';

/** The communications of one customer, page by page; nobody knows how many there are. */
export function useCommunicationList(
  customerId: string,
  onListing: (rows: readonly CommunicationRow[]) => void,
) {
  const rows = shallowRef<readonly CommunicationRow[]>([]);
  const hasNext = ref(false);
  /** From 0 */
  const page = ref(0);
  const { busy, failure, renew, start } = useStep({ describe });
  onReturn(() => void read(renew));

  return { failure, hasNext, load, loading: busy, page, rows };

  function load(wanted = page.value): Promise<boolean> {
    // Stored before the request goes out, because read takes the number from here; a failed load
    // still leaves it at the wanted page.
    page.value = wanted;
    return read(start);
  }

  function read(how: typeof start): Promise<boolean> {
    return how(
      async (isCurrent) => {
        const answer = await answered(listCommunicationsApi(customerId, page.value), isPage);
        if (isCurrent()) show(answer);
      },
      (error) => {
        show({ hasNext: false, items: [] });
        failure.value = describe(error);
      },
    );
  }

  function show(answer: CommunicationPage): void {
    rows.value = answer.items;
    hasNext.value = answer.hasNext;
    // The caller gets a copy, so reordering it leaves rows as they are.
    onListing([...answer.items]);
  }
}
