/*
 * Loads a customer and, for its owner or an administrator, the shares and the ownership history
 * after each successful load. All reads of the customer go through read, called from outside to
 * open it or by the two watchers when a number in the props changes. A failed read either marks
 * the customer as gone, which ends all further reading, or is noted beside the record still on
 * show.
 */
import { ref, shallowRef, watch } from 'vue';

import type { MobileReadFailure } from '@/api/failures/mobile-failure';
import {
  listCustomerOwnerHistoryApi,
  listCustomerSharesApi,
} from '@/api/sales/customer-operations';
import { getCustomerRecordApi, type CustomerRecord } from '@/api/sales/customer-records';
import { useDetailRecord } from '@/records/mobile/detail/use-detail-record';
import { useBlockRead } from '@/records/mobile/detail/use-record-block';

type LoadKind = 'open' | 'refresh' | 'saved';

/** A customer with its shares and its newest change of owner, as long as the user may read it. */
export function useCollaboration(
  props: Readonly<{
    customerId: string;
    /**
     * Matters only while no record has been read; after that an unreadable customer counts as gone
     * anyway.
     */
    leaveIfUnreadable?: boolean;
    refresh?: number;
    /**
     * A changed number asks for a read after a save, as refresh does for an ordinary one; the
     * number itself is not used.
     */
    version?: number;
  }>,
) {
  const { failure, load, record, retrying, status } = useDetailRecord<CustomerRecord>({
    // The id is compared with the current prop, so a record of another customer is not accepted.
    accept: ({ access, actions, customer }) =>
      customer.id === props.customerId && actions.view && access.canRead,
    // Clears the notes of earlier failures before the check of rights, so they vanish for every
    // reader. Shares and history are declared below, which works because this runs only after a
    // load.
    onLoaded({ access }) {
      savedRefreshFailed.value = false;
      refreshFailure.value = undefined;
      if (!access.owner && !access.administrator) return;
      void shares.reload();
      void history.reload();
    },
    read: (config) => getCustomerRecordApi(props.customerId, config),
  });
  const shares = useBlockRead((config) => listCustomerSharesApi(props.customerId, config));
  const history = useBlockRead((config) => listCustomerOwnerHistoryApi(props.customerId, config));
  const savedRefreshFailed = ref(false);
  const refreshFailure = shallowRef<MobileReadFailure>();
  /** The customer cannot be read any more, or never could. */
  const gone = ref<'lost' | 'missing'>();

  watch(
    () => props.version,
    () => read('saved'),
  );
  watch(
    () => props.refresh,
    () => read('refresh'),
  );

  return {
    failure,
    gone,
    history,
    read,
    record,
    refreshFailure,
    retrying,
    savedRefreshFailed,
    shares,
    status,
  };

  async function read(kind: LoadKind): Promise<void> {
    if (gone.value) return;
    // Taken before the load, so that it tells whether a record was there before this attempt.
    const known = record.value !== undefined;
    const failed = await load({ quiet: kind !== 'open' });
    if (!failed) return;
    // With a record known the customer is lost, without one it is missing. If leaveIfUnreadable is
    // not set, an unreadable first read leaves gone unset.
    if (failed.kind === 'unreadable' && (known || props.leaveIfUnreadable)) {
      gone.value = known ? 'lost' : 'missing';
    } else if (record.value && failed.kind !== 'session-expired') {
      // A failed read after a save has its own flag, so the page can tell it from a failed
      // refresh. An expired session sets neither.
      if (kind === 'saved') savedRefreshFailed.value = true;
      else refreshFailure.value = failed;
    }
  }
}
