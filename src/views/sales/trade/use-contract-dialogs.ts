/*
 * Holds which contract's documents or scans, or which tool, is open beside the list. A contractId
 * in the address opens the documents too, through the same showDocuments as a click. Each opening
 * first waits for work.panelsReady() and does nothing when that declines. Closing the documents
 * also rewrites the address, whereas close() leaves it alone.
 */
import { computed, onDeactivated, ref, shallowRef, watch } from 'vue';
import { useRoute, useRouter } from 'vue-router';

import type { BusinessRecord, BusinessRecordKind } from '@/api/sales/trade-records';
import { navigateForAgent } from '@/records/page-bridge';
import type { PageWork } from '@/records/desktop/use-page-work';

import { tradeRowTitle } from './trade-kinds';
import { tradeLinkOf } from './trade-query';
import type { TradeList } from './use-trade-list';

interface OpenContract {
  id: string;
  title: string;
}

/** What opens beside the records of contracts: their documents, their scans and two tools. */
export function useContractDialogs(context: {
  kind: BusinessRecordKind;
  list: TradeList;
  work: PageWork;
}) {
  const { kind, list, work } = context;
  const route = useRoute();
  const router = useRouter();
  const documents = shallowRef<OpenContract>();
  const scans = shallowRef<OpenContract>();
  const tool = ref<'' | 'mall' | 'masters'>('');

  // A link to a contract opens its documents.
  watch(
    () => (kind === 'contracts' ? tradeLinkOf(route.query).contractId : undefined),
    (id) => id && void showDocuments({ id, title: '' }),
    { immediate: true },
  );
  onDeactivated(close);

  return {
    close,
    closeDocuments,
    documents: computed(() => documents.value && titled(documents.value)),
    scans: computed(() => scans.value),
    showDocuments,
    showRecord: (record: BusinessRecord, wanted: 'documents' | 'scans') =>
      (wanted === 'scans' ? showScans : showDocuments)({
        id: record.id,
        title: tradeRowTitle(record),
      }),
    showScans,
    showTool,
    tool,
  };

  /** A link brings only the id; the list has the name. */
  function titled({ id, title }: OpenContract): OpenContract {
    // Looked up inside a computed, so a panel opened by a link shows the id until the list has
    // loaded and then the title.
    const record = list.items.value.find((listed) => listed.id === id);
    return { id, title: title || (record ? tradeRowTitle(record) : id) };
  }

  function close() {
    documents.value = undefined;
    scans.value = undefined;
    tool.value = '';
  }

  async function showDocuments(contract: OpenContract): Promise<void> {
    // Asked before anything closes, so that a refusal leaves the open panels as they are.
    if (!(await work.panelsReady())) return;
    close();
    documents.value = contract;
  }

  async function showScans(contract: OpenContract): Promise<void> {
    if (!(await work.panelsReady())) return;
    // Has to come before the scans are set, because it clears them along with the documents.
    await closeDocuments();
    scans.value = contract;
  }

  async function showTool(wanted: 'mall' | 'masters'): Promise<void> {
    if (await work.panelsReady()) tool.value = wanted;
  }

  /** The list stays with the contract, and the same link opens it again. */
  async function closeDocuments(): Promise<void> {
    close();
    // Turns contractId=c1 into entityId=c1 and keeps the other keys. With contractId gone the
    // watcher sees undefined, so a later link to c1 is a change again.
    const { contractId, ...query } = route.query;
    if (!contractId) return;
    await navigateForAgent(() =>
      router.replace({ hash: route.hash, query: { ...query, entityId: contractId } }),
    );
  }
}
