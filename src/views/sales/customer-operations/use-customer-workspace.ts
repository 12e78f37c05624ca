import { ref, shallowRef } from 'vue';

import { describeCustomerOperationFailure } from '@/api/sales/customer-operation-failure';
import type { CustomerAccess, CustomerAccount } from '@/api/sales/customer-access';
import {
  getAccountApi,
  getCustomerAccessApi,
  listAccountsApi,
  listCustomerMergeHistoryApi,
  listCustomerOwnerHistoryApi,
  listCustomerPoolApi,
  listCustomerPoolHistoryApi,
  listCustomerShareHistoryApi,
  listCustomerSharesApi,
} from '@/api/sales/customer-operations';
import type {
  CustomerShare,
  MergeHistoryEntry,
  OwnerHistoryEntry,
  PoolEntry,
  PoolHistoryEntry,
  ShareHistoryEntry,
} from '@/api/sales/customer-operations';
import type { AssignmentMembers } from '@/records/sales';
import { useStep } from '@/records/use-step';

import { readsManagement } from './operation-rules';

/** What only the owner and administrators of a customer see. */
interface Management {
  owners: readonly OwnerHistoryEntry[];
  pools: readonly PoolHistoryEntry[];
  shareChanges: readonly ShareHistoryEntry[];
  shares: readonly CustomerShare[];
}

export type CustomerWorkspace = ReturnType<typeof useCustomerWorkspace>;

const UNREADABLE_TEXT = '当前账号不能查看该客户，请选择其他客户。';

/** The customers and pool entries to choose from, and everything about the customer worked on. */
export function useCustomerWorkspace(options: {
  members: AssignmentMembers;
  /** Earlier look-ups no longer count. */
  onLoad: () => void;
  onOpened: (customer: CustomerAccount) => void;
}) {
  const { members, onLoad, onOpened } = options;
  const customers = shallowRef<readonly CustomerAccount[]>([]);
  const pool = shallowRef<readonly PoolEntry[]>([]);
  /** The lists were read, be they empty or not. */
  const listed = ref(false);
  const chosenId = ref('');
  const opened = shallowRef<{ access: CustomerAccess; customer: CustomerAccount }>();
  /** These two are missing until they were read. */
  const management = shallowRef<Management>();
  const merges = shallowRef<readonly MergeHistoryEntry[]>();
  const historyWarning = ref('');
  const {
    busy: loading,
    failure,
    start,
    stop,
    visit,
  } = useStep({ describe: describeCustomerOperationFailure });

  return {
    chosenId,
    close,
    customers,
    failure,
    historyWarning,
    listed,
    /** False once the page loaded again, shows another object or went away. */
    isCurrent: visit,
    load,
    loading,
    management,
    merges,
    opened,
    pool,
  };

  /**
   * A reload leaves the customer in sight until the new answers are there. True unless it failed or
   * another one began.
   */
  function load(): Promise<boolean> {
    const id = chosenId.value;
    if (opened.value?.customer.id !== id) forget();
    onLoad();
    return start(
      async (isCurrent) => {
        const access = id ? getCustomerAccessApi(id) : undefined;
        // Its failure counts only once the lists are there.
        access?.catch(() => undefined);
        const lists = await Promise.all([listAccountsApi(), listCustomerPoolApi()]);
        if (!isCurrent()) return;
        [customers.value, pool.value] = lists;
        listed.value = true;
        if (access) await open(id, await access, isCurrent);
      },
      (error) => fail(describeCustomerOperationFailure(error)),
    );
  }

  async function open(id: string, access: CustomerAccess, isCurrent: () => boolean) {
    if (!isCurrent()) return;
    const own = access.userId === members.selfId.value;
    if (!own || access.customerId !== id || !access.canRead) return fail(UNREADABLE_TEXT);
    const customer = await getAccountApi(id);
    if (!isCurrent()) return;
    opened.value = { access, customer };
    onOpened(customer);
    historyWarning.value = '';
    // Whoever only reads the customer sees whose it is.
    const named = members.load();
    if (readsManagement(access)) {
      void readMerges(id, isCurrent);
      await readManagement(id, isCurrent);
    } else forgetManagement();
    await named;
  }

  async function readManagement(id: string, isCurrent: () => boolean) {
    try {
      const [shares, owners, shareChanges, pools] = await Promise.all([
        listCustomerSharesApi(id),
        listCustomerOwnerHistoryApi(id),
        listCustomerShareHistoryApi(id),
        listCustomerPoolHistoryApi(id),
      ]);
      if (isCurrent()) management.value = { owners, pools, shareChanges, shares };
    } catch {
      if (!isCurrent()) return;
      management.value = undefined;
      historyWarning.value = '管理历史未加载完整，请刷新重试。';
    }
  }

  async function readMerges(id: string, isCurrent: () => boolean) {
    try {
      const found = await listCustomerMergeHistoryApi(id);
      if (isCurrent()) merges.value = found;
    } catch {
      if (!isCurrent()) return;
      merges.value = undefined;
      historyWarning.value ||= '合并历史暂不可用，请刷新重试。';
    }
  }

  function fail(text: string) {
    forget();
    failure.value = text;
  }

  /** Ends the work on the customer; the lists stay. */
  function close() {
    stop();
    chosenId.value = '';
    forget();
    onLoad();
  }

  function forget() {
    opened.value = undefined;
    historyWarning.value = '';
    members.clear();
    forgetManagement();
  }

  function forgetManagement() {
    management.value = undefined;
    merges.value = undefined;
  }
}
