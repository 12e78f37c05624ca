/*
 * Keeps the four approval lists of the phone page, the count of waiting tasks and the notice about
 * tasks that disappeared. The first batch of a list reads everything, and later batches, search
 * and filter work on that copy. Each reading of the pending list also updates the count and
 * remembers the tasks; when the user returns, the remembered ones are compared with the new
 * reading and those gone are explained from their hand-offs. Answers that arrive late are dropped
 * by turns, one set for explanations and one for the capability check.
 */
import { computed, ref, shallowRef, watch } from 'vue';

import { CRM_SILENT_CONFIG, type CrmRequestConfig } from '@/api/request';
import { normalizeRequestError } from '@/api/failures/request-error';
import {
  getApprovalTaskCapabilitiesApi,
  listApprovalHandoffsApi,
  listApprovalsApi,
  listApprovalTasksApi,
  listTenantPendingApprovalTasksApi,
} from '@/api/workflow/approvals';
import type { ApprovalInstance, ApprovalTask } from '@/api/workflow/approvals';
import { refreshKeepingScroll, useFocusRefresh, useMobileList } from '@/components/mobile/list';
import { useIdentityKey } from '@/framework/auth/identity-key';
import { conditionChips, type ListCondition } from '@/records/mobile/list';
import { createTurns } from '@/shared/late-answers';
import { APPROVAL_INSTANCE_STATUS_LABELS } from '@/shared/approval-states';
import { matchesKeyword } from '@/shared/search-text';

import {
  newestSubmittedFirst,
  oldestSubmittedFirst,
  recentlyHandledFirst,
} from '../approval-model';
import { explainVanishedTasks } from '../approval-notices';
import type { ApprovalNotice } from '../approval-notices';

export type ApprovalScope = 'done' | 'mine' | 'pending' | 'tenant';

/**
 * Limits the requests for hand-offs. The notice explains no more than it was given hand-offs for
 * in any detail, so the two limits belong together.
 */
const EXPLAINED = 3;
const noFilters = (): Filters => ({ status: '' });

interface Filters {
  dataScope?: undefined;
  status: string;
}

const statusCondition: ListCondition<Filters> = {
  key: 'status',
  label: '状态',
  options: Object.entries(APPROVAL_INSTANCE_STATUS_LABELS).map(([value, label]) => ({
    label,
    value,
  })),
};

/** The lists of the phone page, each read whole and cut into batches here. */
export function useApprovalScopes(context: {
  /** Nothing covers the lists. */
  inView: () => boolean;
  root: () => HTMLElement | null;
  /**
   * A function and not a value, so that every comparison uses the user of that moment.
   */
  selfId: () => string;
}) {
  const { inView, root, selfId } = context;
  const identity = useIdentityKey();
  const scope = ref<ApprovalScope>('pending');
  const tenantAllowed = ref(false);
  const pendingCount = ref<number>();
  const notice = shallowRef<ApprovalNotice>();
  /** The pending tasks as the user saw them last; not after own work, which needs no explanation. */
  let seen: readonly ApprovalTask[] | undefined;
  /** Seen before the user went away; what is gone from them by now is explained. */
  let before: readonly ApprovalTask[] | undefined;
  const explanations = createTurns();
  const capabilities = createTurns();

  const lists = {
    done: scopeList('done', {
      // Read without a status, so the pending ones have to be dropped below.
      read: (config) => listApprovalTasksApi(config),
      select: (tasks: ApprovalTask[]) =>
        recentlyHandledFirst(tasks.filter((task) => isOwn(task) && task.status !== 'PENDING')),
      texts: taskTexts,
    }),
    mine: scopeList('mine', {
      read: listApprovalsApi,
      select: (instances: ApprovalInstance[]) =>
        newestSubmittedFirst(
          instances.filter(({ applicantUserId }) => applicantUserId === selfId()),
        ),
      texts: ({ businessId, title }) => [title, businessId],
    }),
    pending: scopeList('pending', {
      onRead: takePending,
      // Asks for pending tasks only and still filters, so the count covers just the user's own.
      read: (config) => listApprovalTasksApi('PENDING', config),
      select: (tasks: ApprovalTask[]) =>
        oldestSubmittedFirst(tasks.filter((task) => isOwn(task) && task.status === 'PENDING')),
      texts: taskTexts,
    }),
    tenant: scopeList('tenant', {
      read: listTenantPendingApprovalTasksApi,
      select: (tasks: ApprovalTask[]) => tasks,
      texts: taskTexts,
    }),
  };

  // Only an unknown count is left out: before the first reading the label is bare, and a count of
  // 0 is shown as 0.
  const segments = computed(() => [
    {
      label: ['待我审批', pendingCount.value].filter((part) => part !== undefined).join(' '),
      value: 'pending' as const,
    },
    { label: '我发起的', value: 'mine' as const },
    { label: '已办', value: 'done' as const },
    ...(tenantAllowed.value ? [{ label: '本租户', value: 'tenant' as const }] : []),
  ]);

  // The notice speaks about the pending list and would make no sense above another one.
  watch(scope, forgetNotice);
  useFocusRefresh(refresh, { enabled: inView });
  void checkCapability();

  return { forgetNotice, lists, notice, noteOwnWork, scope, segments };

  function scopeList<T extends ApprovalInstance | ApprovalTask>(
    key: ApprovalScope,
    source: {
      onRead?: (items: readonly T[]) => void;
      read: (config: CrmRequestConfig) => Promise<T[]>;
      select: (items: T[]) => readonly T[];
      texts: (item: T) => (null | string | undefined)[];
    },
  ) {
    // The whole selection of the last reading, kept per list and shared by its batches.
    let known: readonly T[] = [];
    // The options are the statuses of applications, and the other lists hold tasks.
    const conditions = key === 'mine' ? [statusCondition] : [];
    const chips = (filters: Filters) => conditionChips(conditions, filters, []);
    const list = useMobileList<T, Filters>({
      chips,
      defaults: noFilters,
      async fetch({ batch, filters, keyword, onRetry, pageSize, signal }) {
        // Only the first batch asks the service. Later ones are cut from the same reading, so no
        // item is repeated or skipped between them.
        if (batch <= 1) {
          const config = { crmOnRetry: onRetry, signal };
          known = source.select((await source.read(config)) ?? []);
          // An aborted reading must not set the count or use up the remembered tasks.
          if (!signal.aborted) source.onRead?.(known);
        }
        const found = known.filter(
          (item) =>
            matchesKeyword(source.texts(item), keyword) &&
            (!filters.status || item.status === filters.status),
        );
        // With 45 found and a page size of 20, batch 2 is items 20 to 39 with more to come, and
        // batch 3 ends at 60, holds the last five and reports no more.
        const end = batch * pageSize;
        return {
          hasMore: found.length > end,
          items: found.slice(end - pageSize, end),
          total: found.length,
        };
      },
      itemKey: ({ id }) => id,
      memory: { identity: () => identity.value, key: `OfficeApprovals:${key}` },
    });
    // There is at most one condition, so the first chip says it all.
    const summary = (filters: Filters) => chips(filters)[0]?.label ?? '全部申请';
    return { ...list, conditions, summary };
  }

  function isOwn({ approverUserId }: ApprovalTask): boolean {
    return approverUserId === selfId();
  }

  function takePending(tasks: readonly ApprovalTask[]) {
    pendingCount.value = tasks.length;
    seen = tasks;
    // Compared by id. Without remembered tasks, as on the first reading, nothing counts as
    // vanished.
    const vanished = before?.filter((task) => !tasks.some(({ id }) => id === task.id));
    // Used for one comparison only, or the next reload would explain the same tasks again.
    before = undefined;
    if (vanished?.length) void explain(vanished);
  }

  async function explain(vanished: readonly ApprovalTask[]) {
    const isCurrent = explanations.begin();
    // Promise.all keeps the order, which the notice relies on to match hand-offs to tasks. A
    // failed request yields an empty list, so that one task gets the general wording and the rest
    // keep theirs.
    const handoffs = await Promise.all(
      vanished
        .slice(0, EXPLAINED)
        .map((task) =>
          listApprovalHandoffsApi(task.approvalInstanceId, CRM_SILENT_CONFIG).catch(() => []),
        ),
    );
    // The user may have changed lists or dismissed the notice while the hand-offs were being read.
    if (isCurrent() && scope.value === 'pending') {
      notice.value = explainVanishedTasks(vanished, handoffs, selfId());
    }
  }

  function forgetNotice() {
    // Ends the turn as well, or an explanation still on its way would bring the notice back.
    explanations.end();
    notice.value = undefined;
  }

  /** After the user came back from another page, app or window. */
  async function refresh() {
    void checkCapability();
    // Has to be set before the reload, whose reading makes the comparison.
    if (scope.value === 'pending') before = seen;
    await refreshKeepingScroll(root(), lists[scope.value].reload);
  }

  /** A panel changed something. The list in view reads itself again, the count needs its own. */
  function noteOwnWork() {
    // With both cleared, the next reading finds nothing to compare, so tasks the user finished
    // don't come up as vanished.
    seen = undefined;
    before = undefined;
    if (scope.value !== 'pending') void lists.pending.reload({ keepsPlace: true });
  }

  /** Whether the user may see and reassign what waits anywhere in the tenant. */
  async function checkCapability() {
    const isCurrent = capabilities.begin();
    try {
      const { canReassign } = await getApprovalTaskCapabilitiesApi(CRM_SILENT_CONFIG);
      if (isCurrent()) tenantAllowed.value = canReassign === true;
    } catch (error) {
      // Only a clear refusal takes the tenant list away. After any other failure the last known
      // answer stands, so a lost connection doesn't hide the segment.
      if (isCurrent() && normalizeRequestError(error).status === 403) tenantAllowed.value = false;
    }
    // The segment is gone, so its list can't stay selected. Changing the scope also clears the
    // notice through the watcher.
    if (isCurrent() && !tenantAllowed.value && scope.value === 'tenant') scope.value = 'pending';
  }
}

const taskTexts = ({ approvalTitle, nodeName }: ApprovalTask) => [approvalTitle, nodeName];
