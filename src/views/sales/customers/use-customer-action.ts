/*
 * Carries one action on one customer from opening it to submitting it. The shared record-action
 * steps hold the chosen action and the record, and get callbacks here for reading, versions and
 * permissions. Starting an action loads the extra data it needs: current shares, the four
 * histories or the merge targets. The form inputs are one reactive object that the merge part also
 * writes to. Submitting turns these inputs and the version that was read into a command, and
 * clearing empties all of this together.
 */
import { computed, reactive, shallowRef } from 'vue';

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
import type { CustomerActionCommand, CustomerRecord } from '@/api/sales/customer-records';
import type { CustomerRecordAction } from '@/api/sales/customer-rules';
import type { AssignmentMembers } from '@/records/sales';
import { KnownReason } from '@/records/desktop/use-page-work';
import type { PageWork } from '@/records/desktop/use-page-work';
import { usePageWrite } from '@/records/writes/use-page-write';
import { useRecordAction } from '@/records/desktop/use-record-action';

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

/** One action on one customer: what it needs to know, what is filled in, and the change itself. */
export function useCustomerAction(options: {
  granted: (path: string) => boolean;
  members: AssignmentMembers;
  openPage: (location: ReturnType<typeof actionRoute>) => Promise<unknown>;
  work: PageWork;
}) {
  const { granted, members, openPage, work } = options;
  const inputs = reactive(emptyInputs());
  const shares = shallowRef<readonly CustomerShare[]>([]);
  const histories = shallowRef<CustomerHistories>();
  const available = (row: CustomerRecord) => availableCustomerActions(row, granted);
  // The customer's id travels with the command as one value but is split off here, because the API
  // takes it as an argument of its own.
  const command = usePageWrite({
    send: ({ customerId, ...change }: CustomerActionCommand & { customerId: string }) =>
      runCustomerRecordActionApi(customerId, change),
    work,
  });
  const { action, record, ...steps } = useRecordAction<CustomerRecord, CustomerRecordAction>({
    idOf: ({ customer }) => customer.id,
    isDone: command.tookEffect,
    offered: available,
    onStart: readFor,
    // A function comes back for route actions alone; undefined tells the steps that there is no
    // page to open.
    openPage: (wanted, { customer }) =>
      isRouteAction(wanted) ? () => openPage(actionRoute(wanted, customer.id)) : undefined,
    read: getCustomerRecordApi,
    readFor: (id, wanted) => (wanted === 'CLAIM' ? readPooled(id) : getCustomerRecordApi(id)),
    refusal: NOT_ALLOWED_TEXT,
    versionOf: ({ customer }) => customer.updatedAt,
    work,
  });
  const merge = useCustomerMerge({ inputs, record, work });

  // This is false while no action is chosen, so submit has to test for the action itself.
  const incomplete = computed(
    () =>
      action.value !== undefined &&
      isIncomplete(action.value, inputs, {
        preview: merge.preview.value,
        unnamed: members.unavailable.value,
      }),
  );
  // The present owner is no target: with owner u1 and members u1 and u2, only u2 is offered.
  const targetUsers = computed(() =>
    members.options.value.filter(({ value }) => value !== record.value?.customer.ownerUserId),
  );

  return {
    action,
    available,
    clear,
    histories,
    incomplete,
    inputs,
    merge,
    open: steps.open,
    record,
    reread,
    shares,
    start: ({ customer }: CustomerRecord, wanted: CustomerRecordAction) =>
      steps.start(customer.id, wanted),
    submit,
    targetUsers,
  };

  function clear() {
    steps.clear();
    shares.value = [];
    histories.value = undefined;
    // The inputs are overwritten in place, since the merge part holds the same reactive object; a
    // new object would cut that link.
    Object.assign(inputs, emptyInputs());
    merge.clear();
  }

  /** The inputs stay, but a merge is confirmed on a new preview. */
  function reread() {
    // Choosing the same target again keeps it and drops its preview and confirmation, so the merge
    // is checked against what is read now.
    if (inputs.mergeTargetId) merge.choose(inputs.mergeTargetId);
    return steps.reread();
  }

  // The checks with isCurrent come after the awaits, so a late answer for an action that was left
  // is dropped. Merge targets are guarded by a turn of their own in readTargets.
  async function readFor(
    wanted: CustomerRecordAction,
    { customer: { id: customerId } }: CustomerRecord,
    isCurrent: () => boolean,
  ) {
    if (wanted === 'REVOKE') {
      const held = await listCustomerSharesApi(customerId);
      if (isCurrent()) shares.value = held;
    } else if (wanted === 'HISTORY') {
      // The four lists are requested side by side and stored as one value: if one request fails,
      // none of them is stored.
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
    // Reading and route actions have nothing to send, so for them submit ends with a reset of the
    // page work.
    if (isReading(wanted) || isRouteAction(wanted)) return work.reset();

    // The version of the customer as it was read goes along, and for the target the one in its
    // preview; without a preview that is undefined.
    const change = actionCommand(wanted, inputs, {
      expectedUpdatedAt: customer.updatedAt,
      targetUpdatedAt: merge.preview.value?.targetUpdatedAt,
    });
    await work.complete(
      () => command.send({ ...change, customerId: customer.id }),
      '客户操作已完成。',
    );
  }
}

/** A customer to claim is read where the claim will look for it. */
async function readPooled(id: string): Promise<CustomerRecord> {
  const { items } = await listCustomerRecordsApi({ id, scope: 'POOL' }, 1, 20);
  // The answer is searched for the id once more, and an empty one ends in the refusal text as a
  // known reason, not in an undefined record.
  const found = items.find(({ customer }) => customer.id === id);
  if (!found) throw new KnownReason(NOT_ALLOWED_TEXT);
  return found;
}
