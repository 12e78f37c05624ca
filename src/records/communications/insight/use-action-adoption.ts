/*
 * Lets the user turn one proposed action of the shown analysis into a task, and follows that
 * request until a task exists. The dialog fills the form, `submit` hands it to the pending write,
 * and each answer is kept as the receipt. The list of adoptions, shared with the insight panel,
 * decides which actions may still be taken, so it is read again after a write is saved, found or
 * refused.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import {
  adoptInsightActionApi,
  getActionAdoptionApi,
  reconcileActionAdoptionApi,
} from '@/api/agent/intelligence';
import type { ActionAdoption, ActionAdoptionWrite } from '@/api/agent/intelligence';
import { failingWith } from '@/api/failures/failure-text';
import { definiteFailureStatus, openOr } from '@/api/failures/write-outcome';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { readLocalDateTime } from '@/shared/date-time-input';

import type { InsightPanel } from './use-communication-insight';

export type ActionAdoptionForm = ReturnType<typeof useActionAdoption>;

const RECEIPT_MISSING_TEXT = '原待办请求未登记，请用原编号恢复。';

/** An action that the analysis proposes becomes the user's own task, once. */
export function useActionAdoption(panel: InsightPanel) {
  const { adoptions, insight, notice, readAdoptions, step } = panel;
  const { busy, failure } = step;
  /** Position of the action that is taken over */
  const index = ref(0);
  const open = ref(false);
  const form = reactive({ dueAt: '', title: '' });
  /** What the service answered last about one of the tasks */
  const receipt = shallowRef<ActionAdoption>();

  // An answer without a task id means that the request is registered but its task is not there
  // yet, so the write stays under way.
  const isTask = ({ taskId }: ActionAdoption) => (taskId ? 'done' : 'running');
  const hold = (answer: ActionAdoption) => {
    receipt.value = answer;
    return isTask(answer);
  };
  const write = usePendingWrite<
    Omit<ActionAdoptionWrite, 'humanConfirmed'>,
    ActionAdoption,
    ActionAdoption | undefined
  >({
    describe: openOr('待办结果待核对，请保留当前行动及原操作编号。', '待办未建立。'),
    // Only a definite 404 counts as not registered and becomes 'absent' below. Other errors are
    // thrown on, since treating them as absent would suggest that nothing had been sent.
    lookUp: ({ requestId }) =>
      getActionAdoptionApi(requestId).catch((error: unknown) => {
        if (definiteFailureStatus(error) === 404) return undefined;
        throw error;
      }),
    onFound: finish,
    onRefused: renew,
    onSaved: finish,
    progressOfAnswer: hold,
    progressOfReceipt: (answer) => (answer ? hold(answer) : 'absent'),
    runningText: '',
    send: (wanted) => adoptInsightActionApi({ ...wanted, humanConfirmed: true }),
    step,
  });
  const { pending } = write;
  useUnsavedSection(() => pending.value !== undefined);

  return {
    adoptable,
    close,
    form,
    locked: computed(() => busy.value || pending.value !== undefined),
    open,
    pending,
    query,
    receipt,
    reconcile,
    start,
    submit,
  };

  /** While one is open, only that one can be gone on with. */
  function adoptable(action: number): boolean {
    // Unknown adoptions block every action, whereas an empty list blocks none. With actions 0 and
    // 1 proposed and 0 in the list, only 1 can be taken; while a request for 1 is pending, just 1
    // is allowed.
    const { value: known } = adoptions;
    if (!insight.value?.canAdopt || !known) return false;
    if (pending.value) return pending.value.actionIndex === action;
    return !known.some(({ actionIndex }) => actionIndex === action);
  }

  function start(action: number): void {
    const proposed = insight.value?.analysis?.actions[action];
    if (!proposed || !adoptable(action) || busy.value) return;
    // Reopening the dialog for a pending request leaves form and index as they were sent;
    // refilling them would show something other than the request being followed.
    if (!pending.value) {
      index.value = action;
      Object.assign(form, { dueAt: '', title: proposed.title });
    }
    open.value = true;
  }

  /** What was sent stays, and can be asked for behind the dialog. */
  function close(): void {
    if (!busy.value) open.value = false;
  }

  async function submit(): Promise<void> {
    const { value: shown } = insight;
    const due = readLocalDateTime(form.dueAt);
    // An unreadable due time has to stop here, because toISOString throws a RangeError for an
    // invalid date.
    if (!shown || busy.value || !form.title.trim() || Number.isNaN(due)) return;
    await write.submit({
      actionIndex: index.value,
      dueAt: new Date(due).toISOString(),
      insightId: shown.id,
      title: form.title,
    });
    // It may be known by now, though its task is not there yet.
    if (pending.value && receipt.value) await renew();
  }

  async function finish(): Promise<void> {
    open.value = false;
    await renew();
  }

  // When the list cannot be read it is emptied to undefined, which makes `adoptable` refuse every
  // action until a later read succeeds.
  async function renew(): Promise<void> {
    await readAdoptions().catch(() => {
      adoptions.value = undefined;
      notice.value = '已采纳行动暂未读到，请核对当前分析后再采纳。';
    });
  }

  /** Asks what has become of the open request, or else of the last one. */
  async function query(): Promise<void> {
    const { value: last } = receipt;
    // A pending request goes through the write, which can settle it. Without one, the last receipt
    // is merely refreshed by its request id.
    if (pending.value) {
      await write.check();
      if (write.receiptMissing.value) failure.value = RECEIPT_MISSING_TEXT;
    } else if (last && !busy.value) {
      await step.run(async (isCurrent) => {
        const answer = await getActionAdoptionApi(last.requestId);
        if (isCurrent()) receipt.value = answer;
      }, failed('原待办回执暂不可读取，请勿重复创建。'));
    }
  }

  async function reconcile({ requestId }: ActionAdoption): Promise<void> {
    if (busy.value) return;
    await step.run(async (isCurrent) => {
      const answer = await reconcileActionAdoptionApi(requestId);
      // The list is read before the receipt is replaced, so if that read fails the old receipt
      // stays and the step reports the failure.
      await readAdoptions(isCurrent);
      if (!isCurrent()) return;
      receipt.value = answer;
      // The pending write is dropped only when a task now exists and the reconciled record is that
      // same request; another open request must stay recoverable.
      if (answer.taskId && pending.value?.requestId === requestId) write.discard();
    }, failed('原行动尚未核对，请稍后重试原记录，不重复采纳。'));
  }

  function failed(text: string) {
    return (error: unknown) => {
      failure.value = failingWith(text)(error);
    };
  }
}
