/*
 * Holds the form of the customer page and turns it into writes. Each command checks the rights and
 * the input first and returns silently if they do not suffice; otherwise it hands the write to the
 * runner, which reloads the workspace after a success. That reload comes back through fill, which
 * merges the fresh customer into the form. Changes of ownership go through runner.change with a
 * mark of the state they start from, while edits and shares go through runner.single.
 */
import { computed, reactive, ref } from 'vue';

import type { CustomerAccount, CustomerRights, ShareAccess } from '@/api/sales/customer-access';
import { grantCustomerShareApi, revokeCustomerShareApi } from '@/api/sales/customer-operations';
import type { OwnerAction, PoolAction, PoolEntry } from '@/api/sales/customer-operations';
import { getCustomerRecordApi, updateCustomerRecordApi } from '@/api/sales/customer-records';
import type { CustomerStatus } from '@/api/sales/customer-records';
import { keepTyped } from '@/records/writes/keep-typed';
import type { AssignmentMembers } from '@/records/sales';

import { isClaimable, isReasonGiven, ownershipMark } from './operation-rules';
import type { CustomerWorkspace } from './use-customer-workspace';
import type { OperationRunner } from './use-operation-runner';

/** What is filled in on the cards of the customer, and the changes that it leads to. */
export function useCustomerCommands(options: {
  maintains: () => boolean;
  members: AssignmentMembers;
  rights: () => CustomerRights;
  runner: OperationRunner;
  workspace: CustomerWorkspace;
}) {
  const { maintains, members, rights, runner, workspace } = options;
  const inputs = reactive({
    name: '',
    ownerId: '',
    reason: '',
    shareAccess: 'READ' as ShareAccess,
    shareUserId: '',
    status: 'ACTIVE' as CustomerStatus,
  });
  const customer = computed(() => workspace.opened.value?.customer);
  /** The customer that the form was filled with. */
  let filled: CustomerAccount | undefined;
  /** Changes that others made to a field that is typed here. */
  const contested = ref('');
  // Compares the text as typed, without trimming: a space added to the name already counts as a
  // change. Without an opened customer nothing is dirty.
  const dirty = computed(
    () =>
      customer.value !== undefined &&
      (inputs.name !== customer.value.name || inputs.status !== customer.value.status),
  );
  const owners = computed(() => members.options.value);
  /** An owner needs no share. */
  const shareMembers = computed(() =>
    owners.value.filter(({ value }) => value !== customer.value?.ownerUserId),
  );

  return {
    changeOwner,
    claim,
    contested,
    dirty,
    fill,
    inputs,
    moveToPool,
    owners,
    reset,
    revoke,
    save,
    share,
    shareMembers,
  };

  /** For another customer; the access of a share keeps its last choice. */
  function reset() {
    // Name and status may stay in the form: with filled unset, the next fill takes the form itself
    // as its base, so the leftovers do not differ from it.
    filled = undefined;
    contested.value = '';
    clearChange();
  }

  // Name and status are left out because fill looks after them.
  function clearChange() {
    Object.assign(inputs, { ownerId: '', reason: '', shareUserId: '' });
  }

  /** Typed input for the same customer stays. */
  function fill(latest: CustomerAccount) {
    // The base is what the form was last filled with, if that was the same customer. For another
    // one it is a copy of the current input, so form and base agree and nothing stands out as
    // typed.
    contested.value = keepTyped({
      base: basicsOf(filled?.id === latest.id ? filled : inputs),
      form: inputs,
      labels: { name: '客户名称' },
      latest: basicsOf(latest),
    });
    filled = latest;
  }

  /** Refused when a colleague has changed what the user saw. */
  async function save() {
    const seen = customer.value;
    const name = inputs.name.trim();
    if (!seen || !rights().edit || !name) return;
    const body = { name, status: inputs.status };
    const send = async (isCurrent: () => boolean) => {
      const { customer: latest } = await getCustomerRecordApi(seen.id);
      // The user may have moved on during the read; then the update is not sent.
      if (!isCurrent()) return;
      // Only the two fields of this form are compared. If a colleague changed something else, the
      // save goes on with the updatedAt of this fresh read.
      if (latest.name !== seen.name || latest.status !== seen.status) throw changedMeanwhile();
      await updateCustomerRecordApi(seen.id, { ...body, expectedUpdatedAt: latest.updatedAt });
    };
    // The runner calls this before it reloads, so the following fill treats the saved input as its
    // base and not as typed text.
    await runner.single('edit', send, () => (filled = undefined));
  }

  async function changeOwner(action: OwnerAction) {
    const id = customer.value?.id;
    const { ownerId } = inputs;
    const reason = inputs.reason.trim();
    if (!id || !rights()[action] || !isAmong(owners.value, ownerId)) return;
    // Only a transfer needs a reason of at least two characters after trimming; an assignment may
    // go without one.
    if (action === 'transfer' && !isReasonGiven(reason)) return;
    const change = { customerId: id, kind: action, ownerUserId: ownerId, reason, since: since() };
    await runner.change(change, clearChange);
  }

  async function moveToPool(action: Exclude<PoolAction, 'claim'>) {
    const id = customer.value?.id;
    const reason = inputs.reason.trim();
    if (!id || !rights()[action] || !isReasonGiven(reason)) return;
    await runner.change({ customerId: id, kind: action, reason, since: since() }, clearChange);
  }

  /** The first claim that the service takes wins; a later stay in the pool is another claim. */
  async function claim(entry: PoolEntry) {
    const id = entry.customerId;
    // The rights describe the opened customer, which a pool entry is not, so the page's write
    // permission and the status of the entry decide here.
    if (!maintains() || !isClaimable(entry)) return;
    const change = { customerId: id, kind: 'claim' as const, since: entry.id };
    // Set before the runner reloads, so that the reload opens the claimed customer.
    await runner.change(change, () => (workspace.chosenId.value = id));
  }

  async function share() {
    const id = customer.value?.id;
    const body = { access: inputs.shareAccess, userId: inputs.shareUserId };
    // The choices leave out the present owner, so a share to that user stops here.
    if (!id || !rights().manage || !isAmong(shareMembers.value, body.userId)) return;
    await runner.single('share', () => grantCustomerShareApi(id, body), clearShare);
  }

  function clearShare() {
    inputs.shareUserId = '';
  }

  async function revoke(userId: string) {
    const id = customer.value?.id;
    if (!id || !rights().manage) return;
    await runner.single('revoke', () => revokeCustomerShareApi(id, userId));
  }

  // Gives the latest changedAt among the owner entries, or an empty string while the management
  // data is not there.
  function since() {
    return ownershipMark(workspace.management.value?.owners ?? []);
  }
}

const basicsOf = ({ name, status }: Pick<CustomerAccount, 'name' | 'status'>) => ({ name, status });

/**
 * Thrown inside the job of save, so this local refusal takes the same way as a failed call, with
 * the HTTP status for a conflict.
 */
const changedMeanwhile = () =>
  Object.assign(new Error('The customer was changed'), { code: 'CONFLICT', status: 409 });

function isAmong(choices: readonly { value: string }[], id: string): boolean {
  return choices.some(({ value }) => value === id);
}
