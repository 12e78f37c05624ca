/*
 * Finds the approval that belongs to one sales record and reads its tasks or, where there is none
 * and the record can be started, the workflows to start it with. A watch on record, kind and user
 * runs this at once and after each change. `start` reports itself busy, sends, and on success
 * loads again before it tells the caller. A failure without a definite status sets `unconfirmed`,
 * which blocks another start until a load has run through.
 */
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue';

import { takeOver } from '@/api/client/failure-marks';
import { failingWith } from '@/api/failures/failure-text';
import {
  definiteFailureStatus,
  describeWriteFailure,
  localErrorMessage,
} from '@/api/failures/write-outcome';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import type { BusinessRecord } from '@/api/sales/trade-records';
import {
  getApprovalDefinitionOptionsApi,
  listApprovalInstanceTasksApi,
  listApprovalsApi,
} from '@/api/workflow/approvals';
import type {
  ApprovalInstance,
  ApprovalTask,
  SalesApprovalKind,
  WorkflowDefinitionOption,
} from '@/api/workflow/approvals';
import {
  awaitsApprovalStart,
  findSalesApproval,
  startSalesApproval,
} from '@/api/workflow/sales-approvals';
import { canWriteSalesRoute } from '@/framework/access/sales-menu-policy';
import { useUserStore } from '@/framework/stores';
import { useStep } from '@/records/use-step';

import { chosenWorkflow } from './approval-model';

const STARTED_TEXT = '审批已发起，请由流程指定审批人处理；审批结果通过可靠事件回写业务状态。';
const UNCONFIRMED_TEXT = '发起结果未确认，请先刷新核对。业务可能已待审批，刷新后可继续关联流程。';

/** The approval of one business record: the one that runs, or the start of it. */
export function useSalesApproval(options: {
  kind: () => SalesApprovalKind;
  onBusy: (busy: boolean) => void;
  /** The record may have another status than the page shows. */
  onEnded: () => void;
  onStarted: () => void;
  record: () => BusinessRecord;
}) {
  const { kind, record } = options;
  const user = useUserStore();
  const instance = shallowRef<ApprovalInstance>();
  const tasks = shallowRef<readonly ApprovalTask[]>([]);
  const definitions = shallowRef<readonly WorkflowDefinitionOption[]>([]);
  const chosen = ref('');
  const starting = ref(false);
  const success = ref('');
  /** Nobody knows what became of the last start; only a look at the service tells. */
  const unconfirmed = ref(false);
  const {
    busy: loading,
    failure,
    start: read,
    visit,
  } = useStep({ describe: failingWith('审批资料未加载完整，请刷新；不会自动提交或重复发起。') });

  const selfId = computed(() => String(user.userInfo?.userId ?? ''));
  // This can also be true while a load has emptied `instance` and not yet found the approval,
  // which is why `start` checks `loading` as well.
  const startable = computed(() => {
    const writes = canWriteSalesRoute(
      kind() === 'invoices' ? '/sales/invoices' : '/sales/commercial',
    );
    return writes && !instance.value && awaitsApprovalStart(record(), selfId.value);
  });

  // Joined into one string, the three are compared by value: a new record object with the same id
  // does not cause another load.
  watch(() => [record().id, kind(), selfId.value].join(' '), load, { immediate: true });
  onScopeDispose(() => options.onBusy(false));

  return {
    chosen,
    definitions,
    failure,
    instance,
    load,
    loading,
    selfId,
    start,
    startable,
    starting,
    success,
    tasks,
    unconfirmed,
  };

  function load(): Promise<boolean> {
    // Emptied before the read, so the approval of the previous record is not shown under the next
    // one, and `startable` below is judged by what this read finds.
    instance.value = undefined;
    tasks.value = [];
    return read(async (isCurrent) => {
      const found = findSalesApproval(await listApprovalsApi(), kind(), record().id);
      if (!isCurrent()) return;
      instance.value = found;
      // The record still waits although its approval is no longer pending, so the record on the
      // page is behind and the caller is told.
      const waits = record().data.status === 'PENDING_APPROVAL';
      if (found && found.status !== 'PENDING' && waits) options.onEnded();
      if (found) {
        const generated = await listApprovalInstanceTasksApi(found.id);
        if (isCurrent()) tasks.value = generated;
      } else if (startable.value) {
        const offered = await getApprovalDefinitionOptionsApi();
        if (isCurrent()) offer(offered);
      }
      // Reached only when none of the reads above threw. After a failed load the doubt remains,
      // and `start` stays blocked.
      if (isCurrent()) unconfirmed.value = false;
    });
  }

  function offer(offered: readonly WorkflowDefinitionOption[]) {
    definitions.value = offered;
    chosen.value = chosenWorkflow(offered, chosen.value);
  }

  async function start(): Promise<void> {
    const definitionCode = chosen.value;
    // The choice must be among the workflows last offered; an empty or outdated code ends the
    // start without a request.
    const offered = definitions.value.some((option) => option.definitionCode === definitionCode);
    if (starting.value || loading.value || unconfirmed.value || !startable.value || !offered)
      return;
    // Taken before the request, so that the answer can later be told apart from one that came
    // after the page moved on.
    const isCurrent = visit();
    starting.value = true;
    failure.value = '';
    options.onBusy(true);
    try {
      const recordId = record().id;
      await startSalesApproval({ definitionCode, kind: kind(), recordId, selfId: selfId.value });
      // With another record on show by now, neither text nor state may change; `finally` still
      // lifts the busy state.
      if (!isCurrent()) return;
      success.value = STARTED_TEXT;
      await load();
      options.onStarted();
    } catch (error) {
      takeOver(error);
      if (!isCurrent()) return;
      // Without a definite status the start may have gone through, so it counts as unconfirmed and
      // not as refused.
      const refused = definiteFailureStatus(error) !== undefined;
      unconfirmed.value = !refused;
      const changed = localErrorMessage(error);
      const refusal = changed ? `审批没有发起：${changed}。` : '审批没有发起。';
      failure.value = refused ? describeWriteFailure(error, refusal) : UNCONFIRMED_TEXT;
      // A draft may be submitted by now, and waits for another workflow.
      options.onEnded();
      if (!refused) return;
      // A failure of this extra read becomes null, which keeps the refusal on show and the earlier
      // offer in place.
      const offered = await getApprovalDefinitionOptionsApi(CRM_TAKEOVER_CONFIG).catch(() => null);
      if (offered && isCurrent()) offer(offered);
    } finally {
      starting.value = false;
      options.onBusy(false);
    }
  }
}
