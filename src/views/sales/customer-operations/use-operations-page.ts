import { computed, ref, watch } from 'vue';

import { plainRecordId } from '@/api/path-segment';
import { askToDrop } from '@/components/desktop/confirm';
import { askBeforeUnload } from '@/framework/before-unload';
import { beforeTabCloses, onReturn, useLastingPage } from '@/framework/kept-page';
import { useAssignmentMembers } from '@/records/sales';
import { useListLink } from '@/records/desktop/use-list-link';
import { usePageTools } from '@/records/use-page-tools';

import { operationRights } from './operation-rules';
import { useCustomerCommands } from './use-customer-commands';
import { useOperationMerge } from './use-operation-merge';
import { useCustomerWorkspace } from './use-customer-workspace';
import { useOperationRunner } from './use-operation-runner';

export type OperationsPage = ReturnType<typeof useOperationsPage>;

const PAGE = '/sales/customer-operations';

/** One customer or one pool entry at a time, and everything that can be done with it. */
export function useOperationsPage() {
  const { granted, maintain, open, route, single } = usePageTools(PAGE);
  const members = useAssignmentMembers();
  const maintains = () => maintain(PAGE);

  const workspace = useCustomerWorkspace({
    members,
    onLoad() {
      merge.dropPreview();
      runner.release();
    },
    onOpened: (customer) => commands.fill(customer),
  });
  const runner = useOperationRunner({ workspace });
  const rights = computed(() =>
    operationRights({
      access: workspace.opened.value?.access,
      customer: workspace.opened.value?.customer,
      maintains: maintains(),
      pool: workspace.pool.value,
    }),
  );
  const commands = useCustomerCommands({
    maintains,
    members,
    rights: () => rights.value,
    runner,
    workspace,
  });
  const merge = useOperationMerge({ rights: () => rights.value, runner, workspace });

  const poolCustomerId = ref('');
  const poolEntry = computed(() =>
    workspace.pool.value.find(({ customerId }) => customerId === poolCustomerId.value),
  );

  const linked = () => plainRecordId(single(route.query.customerId)) ?? '';
  const link = useListLink({ follow: () => void follow(), keys: ['customerId'] });
  choose(linked());
  // A claimed customer is worked on as one's own.
  watch([workspace.chosenId, poolCustomerId], ([id]) => {
    if (id) poolCustomerId.value = '';
    // The address names no other customer than the one in view, so that its link works again.
    if (id !== linked()) void link.leave();
  });

  // Typed input waits for the user's return; the customer is read anew.
  useLastingPage();
  beforeTabCloses(() => mayDrop('放弃尚未保存的客户修改并关闭“客户协作与公海”？'));
  askBeforeUnload(() => commands.dirty.value);
  onReturn(renew);

  return {
    chooseCustomer,
    choosePoolEntry,
    commands,
    granted,
    maintains,
    members,
    merge,
    open,
    poolCustomerId,
    poolEntry,
    refresh,
    rights,
    runner,
    workspace,
  };

  /** A tab that is seen again still shows its customer. */
  async function follow() {
    const id = linked();
    if (!id || id === workspace.opened.value?.customer.id) return;
    if (await mayDrop('放弃尚未保存的客户修改并切换对象？')) choose(id);
    else void link.leave();
  }

  function choose(customerId: string) {
    poolCustomerId.value = '';
    workspace.chosenId.value = customerId;
    resetInputs();
    void renew();
  }

  function resetInputs() {
    commands.reset();
    merge.reset();
  }

  function refresh() {
    if (!runner.busy.value) void load();
  }

  function load(): Promise<boolean> {
    runner.success.value = '';
    return workspace.load();
  }

  /** What was chosen or comes into view again may wait in the pool by now: it is shown there. */
  async function renew() {
    const read = await load();
    const id = workspace.chosenId.value;
    const waits = workspace.pool.value.some(({ customerId }) => customerId === id);
    if (read && waits && !workspace.opened.value) showInPool(id);
  }

  async function chooseCustomer(id: string) {
    if (runner.running.value || id === workspace.chosenId.value) return;
    if (await mayDrop('放弃尚未保存的客户修改并切换对象？')) choose(id);
  }

  async function choosePoolEntry(customerId: string) {
    if (runner.busy.value || customerId === poolCustomerId.value) return;
    if (await mayDrop('放弃尚未保存的客户修改？')) showInPool(customerId);
  }

  function showInPool(customerId: string) {
    workspace.close();
    resetInputs();
    runner.success.value = '';
    poolCustomerId.value = customerId;
  }

  async function mayDrop(question: string): Promise<boolean> {
    return !commands.dirty.value || askToDrop(question);
  }
}
