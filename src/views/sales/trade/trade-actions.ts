import { tradeRecordHistoryApi } from '@/api/sales/trade-records';
import type {
  BusinessRecord,
  BusinessRecordAction,
  BusinessRecordKind,
  TradeFields,
} from '@/api/sales/trade-records';
import { toFieldText } from '@/api/sales/trade-rules';
import { shanghaiToday } from '@/shared/date-range';
import { localInputToIso, toLocalDateTimeInput } from '@/shared/date-time-input';

/** What the menu of a record can lead to; approvals and the history are no writes of the record. */
export type TradeMenuAction = 'APPROVAL' | 'HISTORY' | Exclude<BusinessRecordAction, 'EDIT'>;

/** The dialogs over a record; those of one instalment follow on the list of all. */
export type TradeDialog = 'PLAN_EDIT' | 'PLAN_VOID' | TradeMenuAction;

export const DANGEROUS_ACTIONS: readonly string[] = ['CANCEL', 'DEACTIVATE', 'PLAN_VOID', 'VOID'];

export function tradeMenuActions(
  kind: BusinessRecordKind,
  { actions, inUse }: Pick<BusinessRecord, 'actions' | 'inUse'>,
  canMaintain: boolean,
): TradeMenuAction[] {
  const own = actions.filter((action) => action !== 'EDIT');
  const offered = canMaintain ? [...own, ...(inUse ? ['VOID' as const] : [])] : [];
  if (kind === 'products') return offered;
  return [...offered, 'HISTORY', ...(kind === 'visits' ? [] : ['APPROVAL' as const])];
}

const REACHED: Readonly<Partial<Record<TradeDialog, string>>> = {
  CANCEL: 'CANCELLED',
  COMPLETE: 'COMPLETED',
  DEACTIVATE: 'INACTIVE',
  VOID: 'VOIDED',
};

/** Whether the record as it is now shows that the action was done. */
export function isTradeActionDone(action: TradeDialog, { data }: BusinessRecord): boolean {
  if (action === 'ISSUE') return data.issueStatus === 'ISSUED';
  return REACHED[action] !== undefined && data.status === REACHED[action];
}

/** Whether it was done by what was sent here: somebody else may have done it, in other words. */
export async function isOwnAction(
  kind: BusinessRecordKind,
  { data, id }: BusinessRecord,
  sent: TradeFields,
): Promise<boolean> {
  if ('result' in sent) return toFieldText(data.result) === sent.result;
  if ('invoiceNumber' in sent) return toFieldText(data.issuedInvoiceNumber) === sent.invoiceNumber;
  if (!('reason' in sent)) return true;
  // The reason of an end stands in its history.
  const [latest] = await tradeRecordHistoryApi(kind, id);
  return latest?.reason === sent.reason;
}

export const emptyActionInputs = () => ({
  completedAt: toLocalDateTimeInput(new Date()),
  invoiceNumber: '',
  issuedDate: shanghaiToday(),
  logisticsNumber: '',
  nextFollowUpAt: '',
  reason: '',
  result: '',
  satisfaction: '',
  visibility: 'OWNER_ONLY' as 'OWNER_ONLY' | 'TEAM',
});

type TradeActionInputs = ReturnType<typeof emptyActionInputs>;

/** What is wrong with the times of a visit that was made, by field */
export function findVisitTimeFaults(
  times: Pick<TradeActionInputs, 'completedAt' | 'nextFollowUpAt'>,
): Pick<TradeActionInputs, 'completedAt' | 'nextFollowUpAt'> {
  const { completedAt, nextFollowUpAt } = times;
  const isAhead = completedAt > toLocalDateTimeInput(new Date());
  const isEarly = nextFollowUpAt !== '' && nextFollowUpAt <= completedAt;
  return {
    completedAt: isAhead ? '完成时间不能晚于当前时间。' : '',
    nextFollowUpAt: isEarly ? '下次跟进时间须晚于完成时间。' : '',
  };
}

/** What is still missing, or nothing. */
export function findActionFault(action: TradeDialog, inputs: TradeActionInputs): string {
  switch (action) {
    case 'CANCEL':
    case 'VOID':
      return inputs.reason.trim() ? '' : '请填写原因。';
    case 'COMPLETE': {
      if (!inputs.result.trim()) return '请填写回访结果。';
      if (!inputs.completedAt) return '请填写完成时间。';
      const { completedAt, nextFollowUpAt } = findVisitTimeFaults(inputs);
      return completedAt || nextFollowUpAt;
    }
    case 'ISSUE':
      if (!inputs.invoiceNumber.trim()) return '请填写实际票号。';
      return inputs.issuedDate ? '' : '请填写开票日期。';
    default:
      return '';
  }
}

export function actionFields(
  action: TradeDialog,
  inputs: TradeActionInputs,
): Record<string, unknown> {
  switch (action) {
    case 'CANCEL':
    case 'VOID':
      return { reason: inputs.reason.trim() };
    case 'COMPLETE':
      return {
        attachmentKeys: [],
        completedAt: localInputToIso(inputs.completedAt),
        nextFollowUpAt: localInputToIso(inputs.nextFollowUpAt),
        result: inputs.result.trim(),
        satisfaction: inputs.satisfaction || null,
        visibility: inputs.visibility,
      };
    case 'ISSUE':
      return {
        invoiceNumber: inputs.invoiceNumber.trim(),
        issuedDate: inputs.issuedDate,
        logisticsNumber: inputs.logisticsNumber || null,
      };
    default:
      return {};
  }
}
