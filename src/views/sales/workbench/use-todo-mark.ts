/*
 * Lets a user judge one to-do with an action, a number of days and a reason. `choose` opens a
 * fresh form, `mark` turns form, row and query into one request, and the kept request then sends
 * it or looks up its receipt. Both ways go through `ownReceipt`, so an answer counts only if it
 * carries the same request id. While `kept` holds a request, marking and confirming are both
 * blocked.
 */
import { computed, ref } from 'vue';

import { todoMarkExpiresAt, todoMarkScope } from '@/api/sales/todo-mark-rules';
import { submitTodoMarkApi, todoMarkReceiptApi } from '@/api/sales/todo-marks';
import type { TodoMark, TodoMarkAction, TodoMarkReceipt } from '@/api/sales/todo-mark-rules';
import type { SalesTodo, SalesTodoQuery } from '@/api/sales/todo-rules';
import { isReceiptMissing } from '@/api/failures/write-outcome';
import { useKeptRequest } from '@/records/writes/use-kept-request';
import { useStep } from '@/records/use-step';

export interface TodoMarkProps {
  administrator: boolean;
  query: SalesTodoQuery;
  /** The mark that the to-do has. */
  receipt?: TodoMarkReceipt;
  row: SalesTodo;
}

const UNCONFIRMED = '标记未确认，请核对原请求或刷新最新业务事实。';

/** The user's own judgement of a to-do. */
export function useTodoMark(
  props: Readonly<TodoMarkProps>,
  { onChanged, onRefused }: { onChanged: () => void; onRefused: () => void },
) {
  const step = useStep({ describe: () => UNCONFIRMED });
  const choosing = ref(false);
  const action = ref<TodoMarkAction>('SNOOZE');
  const days = ref(7);
  const reason = ref('');

  const request = useKeptRequest<TodoMark, TodoMarkReceipt>({
    key: 'todo-feedback',
    lookUp,
    // The form closes before the caller hears of the change, so a refresh it starts does not meet
    // an open form.
    onDone: () => {
      choosing.value = false;
      onChanged();
    },
    onRefused,
    replayed: () => '已核对：这次标记已生效。',
    send,
    step,
    texts: {
      checkFailed: UNCONFIRMED,
      discarded: '已放弃核对上次的标记。请刷新待办核对标记状态后再操作。',
      missing: '尚未找到原请求的回执。可以按原请求再核对一次；不会自动重新发送。',
      notStored: UNCONFIRMED,
      refused: '待办或业务事实已变化，请刷新后重新判断。',
      seeAlso: '上次标记是否已生效，请刷新待办核对标记状态。',
      unconfirmed: UNCONFIRMED,
    },
  });
  const { busy, kept, notice } = request;

  // A row without `factVersion` cannot be marked, because `mark` sends that version along and
  // returns early when there is none.
  const markable = computed(() => !busy.value && !kept.value && Boolean(props.row.factVersion));
  const resettable = computed(
    () => markable.value && Boolean(props.receipt) && props.receipt?.action !== 'RESET',
  );
  // A reason of blanks counts as none; the same trimmed text is what gets sent.
  const confirmable = computed(() => !kept.value && reason.value.trim() !== '');

  return {
    action,
    choose,
    choosing,
    confirmable,
    days,
    markable,
    mark,
    reason,
    request,
    resettable,
  };

  // Input from the previous choice is dropped: days return to 7, the reason is emptied and an old
  // notice disappears before the form opens.
  function choose(chosen: TodoMarkAction) {
    action.value = chosen;
    days.value = 7;
    reason.value = '';
    notice.value = undefined;
    choosing.value = true;
  }

  async function mark() {
    const { entityId, factVersion, type } = props.row;
    const { horizonDays, poolRiskDays, scope } = props.query;
    if (!confirmable.value || !factVersion) return;
    await request.submit({
      action: action.value,
      expiresAt: todoMarkExpiresAt(action.value, days.value),
      factVersion,
      horizonDays,
      key: { entityId, type },
      poolRiskDays,
      reason: reason.value.trim(),
      scope: todoMarkScope(scope, props.administrator),
    });
    // What is open is settled beside the to-do, where it is kept.
    if (kept.value) choosing.value = false;
  }
}

async function send(mark: TodoMark): Promise<TodoMarkReceipt> {
  return ownReceipt(mark, await submitTodoMarkApi(mark));
}

/**
 * False stands for a missing receipt alone. Other failures, including a receipt with another id,
 * are thrown on, so that they do not read as "not found".
 */
async function lookUp(mark: TodoMark): Promise<boolean> {
  try {
    ownReceipt(mark, await todoMarkReceiptApi(mark.requestId));
    return true;
  } catch (error) {
    if (isReceiptMissing(error)) return false;
    throw error;
  }
}

function ownReceipt({ requestId }: TodoMark, receipt: TodoMarkReceipt): TodoMarkReceipt {
  if (receipt?.requestId === requestId) return receipt;
  throw new Error('The receipt is of another request');
}
