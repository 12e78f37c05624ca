/*
 * Reads all applications and the user's tasks, then filters and pages them in the browser for the
 * chosen tab. The tenant's pending tasks come from a separate read that may fail without harm to
 * the rest. Their arrival adds a tab, and their absence removes it. A tab that is wanted before it
 * is offered is remembered and opened when it appears.
 */
import { computed, ref, shallowRef, watch } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { CRM_SILENT_CONFIG } from '@/api/request';
import {
  getApprovalTaskCapabilitiesApi,
  listApprovalsApi,
  listApprovalTasksApi,
  listTenantPendingApprovalTasksApi,
} from '@/api/workflow/approvals';
import type { ApprovalInstance, ApprovalTask } from '@/api/workflow/approvals';
import { useStep } from '@/records/use-step';
import { clampPage, slicePage } from '@/shared/paging';
import { matchesKeyword } from '@/shared/search-text';

export type ApprovalTab = 'handoff' | 'history' | 'mine' | 'pending' | 'tenant';
export type ApprovalLists = ReturnType<typeof useApprovalLists>;

const PAGE_SIZE = 10;
const describe = failingWith('审批数据读取失败，请刷新重试。');

/** The applications and tasks of the page, read whole and narrowed here. */
export function useApprovalLists(context: { administrator: () => boolean; selfId: () => string }) {
  const { administrator, selfId } = context;
  const tab = ref<ApprovalTab>('mine');
  const keyword = ref('');
  const status = ref('');
  // The page asked for; place holds it within the rows there are, so a list that shrinks doesn't
  // show an empty page.
  const turned = ref(1);
  const instances = shallowRef<readonly ApprovalInstance[]>([]);
  const tasks = shallowRef<readonly ApprovalTask[]>([]);
  /** What waits anywhere in the tenant; none for whoever may not reassign. */
  const tenantTasks = shallowRef<readonly ApprovalTask[]>();
  const retrying = ref(false);
  const { busy: loading, failure, renew: readAgain, start: read } = useStep({ describe });

  // Lets tasks show the title of their application and tells holds which applications are listed.
  const titles = computed(() => new Map(instances.value.map(({ id, title }) => [id, title])));
  const listsInstances = computed(() => tab.value === 'mine' || tab.value === 'tenant');
  // Only the tenant tab shows applications of others. An empty status lets every status through.
  const foundInstances = computed(() =>
    instances.value.filter(
      (instance) =>
        (tab.value === 'tenant' || instance.applicantUserId === selfId()) &&
        (!status.value || instance.status === status.value) &&
        matchesKeyword([`${instance.title} ${instance.businessId ?? ''}`], keyword.value),
    ),
  );
  const foundTasks = computed(() => {
    // The tenant's tasks belong to various approvers, so isOwn must not narrow them.
    const listed = tab.value === 'handoff' ? (tenantTasks.value ?? []) : tasks.value.filter(isOwn);
    return listed.filter((task) =>
      matchesKeyword([`${task.nodeName} ${titleOf(task)}`], keyword.value),
    );
  });
  const total = computed(() => (listsInstances.value ? foundInstances : foundTasks).value.length);
  const place = computed(() => clampPage(turned.value, PAGE_SIZE, total.value));
  const cut = <T>(rows: readonly T[]) =>
    slicePage(rows, { current: place.value, pageSize: PAGE_SIZE });

  // The filters of one tab would hide rows on the next without the user seeing why.
  watch(tab, () => {
    keyword.value = '';
    status.value = '';
  });
  // A new filter starts at page one. Reading the lists again is not watched, so a refresh keeps
  // the page.
  watch([tab, keyword, status], () => (turned.value = 1));
  // The last tab depends on whether the list exists, not on its length: an empty list still offers
  // it.
  const tabs = computed(() => [
    { key: 'mine' as const, title: '我的申请' },
    ...(administrator() ? [{ key: 'tenant' as const, title: '本租户申请' }] : []),
    { key: 'pending' as const, title: '待我审批' },
    { key: 'history' as const, title: '已办任务' },
    ...(tenantTasks.value ? [{ key: 'handoff' as const, title: '本租户待处理' }] : []),
  ]);
  /** Linked to, but not offered yet */
  let awaited: ApprovalTab | undefined;
  // The awaited tab is tried first. If it is still not offered it goes on waiting, since every
  // change of the tabs runs this again.
  watch(tabs, (offered) => {
    if (awaited) show(awaited);
    // Whoever lost a right is not left on its tab.
    if (!offered.some(({ key }) => key === tab.value)) tab.value = 'mine';
  });

  return {
    failure,
    holds: (id: string) => titles.value.has(id),
    instances: computed(() => cut(foundInstances.value)),
    keyword,
    listsInstances,
    load,
    loading,
    pageSize: PAGE_SIZE,
    place,
    renew,
    retrying,
    show,
    status,
    tab,
    tabs,
    tasks: computed(() => cut(foundTasks.value)),
    titleOf,
    total,
    turnTo: (wanted: number) => (turned.value = wanted),
  };

  function show(wanted: ApprovalTab): void {
    const offered = tabs.value.some(({ key }) => key === wanted);
    // A later choice that can be shown cancels the one still waiting.
    awaited = offered ? undefined : wanted;
    if (offered) tab.value = wanted;
  }

  function isOwn(task: ApprovalTask): boolean {
    const pending = task.status === 'PENDING';
    // For the pending tab both sides must be true. For a finished task on the history tab both are
    // false, so it matches too, while a pending one there gives true against false and is left
    // out.
    return task.approverUserId === selfId() && pending === (tab.value === 'pending');
  }

  function titleOf(task: ApprovalTask): string {
    // The task's own title helps when its application is not in the list; the result is an empty
    // string at worst.
    return titles.value.get(task.approvalInstanceId) ?? task.approvalTitle?.trim() ?? '';
  }

  /** True once both lists stand; the tenant's tasks may follow. */
  function load(): Promise<boolean> {
    return read(readAll, fail);
  }

  function renew(): Promise<boolean> {
    return readAgain(readAll, fail);
  }

  async function readAll(isCurrent: () => boolean) {
    // A retry of an outdated read must not raise the flag for the current one.
    const options = { crmOnRetry: () => (retrying.value = isCurrent()) };
    retrying.value = false;
    // Not awaited, so a slow or refused answer doesn't hold up the two main lists.
    void loadTenantTasks(isCurrent);
    try {
      const [applications, assigned] = await Promise.all([
        listApprovalsApi(options),
        listApprovalTasksApi(options),
      ]);
      // Both lists are replaced together and only by the latest read, so titles and tasks fit each
      // other.
      if (!isCurrent()) return;
      instances.value = applications;
      tasks.value = assigned;
    } finally {
      // An older read that ends late leaves the flag alone, as it now belongs to a newer one.
      if (isCurrent()) retrying.value = false;
    }
  }

  function fail(error: unknown) {
    // Old rows are removed, so a failed read doesn't pass for a current list. tenantTasks is set
    // by its own read.
    instances.value = [];
    tasks.value = [];
    failure.value = describe(error);
  }

  /** A refusal only takes their tab away. */
  async function loadTenantTasks(isCurrent: () => boolean) {
    let waiting: ApprovalTask[] | undefined;
    try {
      const { canReassign } = await getApprovalTaskCapabilitiesApi(CRM_SILENT_CONFIG);
      // Checked for currency between the two calls too, which spares the second one when a newer
      // read has begun.
      if (canReassign === true && isCurrent()) {
        waiting = await listTenantPendingApprovalTasksApi(CRM_SILENT_CONFIG);
      }
    } catch {
      waiting = undefined;
    }
    // Undefined, after a refusal or failure, removes the tab, and the watch on tabs then leads its
    // viewer back to their own applications.
    if (isCurrent()) tenantTasks.value = waiting;
  }
}
