import { computed, reactive, ref, shallowRef } from 'vue';

import {
  listCustomerMergeHistoryApi,
  listCustomerOwnerHistoryApi,
  listCustomerPoolHistoryApi,
  listCustomerShareHistoryApi,
  listCustomerSharesApi,
} from '@/api/sales/customer-operations';
import type {
  CustomerShare,
  MergeHistoryEntry,
  OwnerHistoryEntry,
  PoolHistoryEntry,
  ShareHistoryEntry,
} from '@/api/sales/customer-operations';
import {
  getCustomerRecordApi,
  listCustomerRecordsApi,
  runCustomerRecordActionApi,
} from '@/api/sales/customer-records';
import type { CustomerRecord } from '@/api/sales/customer-records';
import type { CustomerRecordAction } from '@/api/sales/customer-rules';
import { sendOnce } from '@/framework/request-keys';
import type { AssignmentMembers } from '@/records/sales';
import type { PageWork } from '@/records/use-page-work';

import {
  actionCommand,
  actionRoute,
  availableCustomerActions,
  emptyInputs,
  isIncomplete,
  isReading,
  isRouteAction,
  NOT_ALLOWED_TEXT,
} from './customer-actions';
import { useCustomerMerge } from './use-customer-merge';

export type CustomerAction = ReturnType<typeof useCustomerAction>;

interface CustomerHistories {
  merges: readonly MergeHistoryEntry[];
  owners: readonly OwnerHistoryEntry[];
  pools: readonly PoolHistoryEntry[];
  shares: readonly ShareHistoryEntry[];
}

const noHistories: CustomerHistories = { merges: [], owners: [], pools: [], shares: [] };

/** One action on one customer: what it needs to know, what is filled in, and the change itself. */
export function useCustomerAction(options: {
  granted: (path: string) => boolean;
  members: AssignmentMembers;
  onDone: () => void;
  openPage: (location: ReturnType<typeof actionRoute>) => Promise<unknown>;
  work: PageWork;
}) {
  const { granted, members, onDone, openPage, work } = options;
  const action = ref<CustomerRecordAction>();
  const record = shallowRef<CustomerRecord>();
  const inputs = reactive(emptyInputs());
  const shares = shallowRef<readonly CustomerShare[]>([]);
  const histories = shallowRef(noHistories);
  const merge = useCustomerMerge({ inputs, record, work });

  const incomplete = computed(
    () =>
      action.value !== undefined &&
      isIncomplete(action.value, inputs, {
        preview: merge.preview.value,
        unnamed: members.unavailable.value,
      }),
  );
  const targetUsers = computed(() =>
    members.options.value.filter(({ value }) => value !== record.value?.customer.ownerUserId),
  );

  return {
    action,
    available: (row: CustomerRecord) => availableCustomerActions(row, granted),
    clear,
    histories,
    incomplete,
    inputs,
    merge,
    record,
    reread,
    shares,
    start,
    submit,
    targetUsers,
  };

  function clear() {
    action.value = undefined;
    record.value = undefined;
    shares.value = [];
    histories.value = noHistories;
    Object.assign(inputs, emptyInputs());
    merge.clear();
  }

  /** Reads the customer anew, then opens the dialog of the action or its page. */
  function start(row: CustomerRecord, wanted: CustomerRecordAction): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      work.report('');
      let page: ReturnType<typeof actionRoute> | undefined;
      const read = await work.read(async (isCurrent) => {
        const [fresh, panelsReady] = await Promise.all([
          readFresh(row.customer.id, wanted),
          isRouteAction(wanted) || work.panelsReady(),
        ]);
        if (!isCurrent() || !panelsReady) return;
        const allowed = fresh ? availableCustomerActions(fresh, granted) : [];
        if (!fresh || !allowed.some(({ key }) => key === wanted))
          return work.report(NOT_ALLOWED_TEXT);
        if (isRouteAction(wanted)) {
          page = actionRoute(wanted, fresh.customer.id);
          return;
        }
        record.value = fresh;
        action.value = wanted;
        try {
          await readFor(wanted, fresh.customer.id, isCurrent);
        } catch (error) {
          if (isCurrent()) clear();
          throw error;
        }
      });
      if (read && page) await openPage(page);
    });
  }

  /** The inputs stay, but a merge is confirmed on a new preview. */
  async function reread(): Promise<string | undefined> {
    const before = record.value;
    if (!before || !action.value) return undefined;
    const fresh = await readFresh(before.customer.id, action.value);
    if (!fresh || record.value !== before) return undefined;
    if (inputs.mergeTargetId) merge.choose(inputs.mergeTargetId);
    if (fresh.customer.updatedAt === before.customer.updatedAt) return undefined;
    record.value = fresh;
    return '';
  }

  async function readFor(
    wanted: CustomerRecordAction,
    customerId: string,
    isCurrent: () => boolean,
  ) {
    if (wanted === 'REVOKE') {
      const held = await listCustomerSharesApi(customerId);
      if (isCurrent()) shares.value = held;
    } else if (wanted === 'HISTORY') {
      const [owners, shareChanges, pools, merges] = await Promise.all([
        listCustomerOwnerHistoryApi(customerId),
        listCustomerShareHistoryApi(customerId),
        listCustomerPoolHistoryApi(customerId),
        listCustomerMergeHistoryApi(customerId),
      ]);
      if (isCurrent()) histories.value = { merges, owners, pools, shares: shareChanges };
    } else if (wanted === 'MERGE') {
      await merge.readTargets();
    }
  }

  async function submit(): Promise<void> {
    const customer = record.value?.customer;
    const wanted = action.value;
    if (!customer || !wanted || work.busy.value || incomplete.value) return;
    if (isReading(wanted) || isRouteAction(wanted)) return work.reset();

    const scope = `corvane-crm.customer-record:${work.identity.value}`;
    const command = actionCommand(wanted, inputs, {
      expectedUpdatedAt: customer.updatedAt,
      targetUpdatedAt: merge.preview.value?.targetUpdatedAt,
    });
    const payload = { customerId: customer.id, ...command };
    const done = await work.write((isCurrent) =>
      sendOnce({ isCurrent, operation: 'customer-action', payload, scope }, (requestId) =>
        runCustomerRecordActionApi(customer.id, { ...command, requestId }),
      ),
    );
    if (!done) return;
    work.reset();
    onDone();
  }
}

/** A customer to claim is read where the claim will look for it. */
async function readFresh(
  id: string,
  action: CustomerRecordAction,
): Promise<CustomerRecord | undefined> {
  if (action !== 'CLAIM') return getCustomerRecordApi(id);
  const { items } = await listCustomerRecordsApi({ id, scope: 'POOL' }, 1, 20);
  return items.find(({ customer }) => customer.id === id);
}
