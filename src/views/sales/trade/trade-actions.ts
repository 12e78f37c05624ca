import type {
  BusinessRecord,
  BusinessRecordAction,
  BusinessRecordKind,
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
  { actions }: Pick<BusinessRecord, 'actions'>,
  canMaintain: boolean,
): TradeMenuAction[] {
  const offered = canMaintain ? actions.filter((action) => action !== 'EDIT') : [];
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

/** Whether what was typed is what the record says; the reason of an end stands in its history. */
export function holdsActionInputs(
  action: TradeDialog,
  { data }: BusinessRecord,
  inputs: TradeActionInputs,
  reason: null | string | undefined,
): boolean {
  const stored = (key: string) => toFieldText(data[key]);
  switch (action) {
    case 'CANCEL':
    case 'VOID':
      return reason === inputs.reason.trim();
    case 'COMPLETE':
      return stored('result') === inputs.result.trim();
    case 'ISSUE':
      return stored('issuedInvoiceNumber') === inputs.invoiceNumber.trim();
    default:
      return true;
  }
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

/** What is still missing, or nothing. */
export function findActionFault(action: TradeDialog, inputs: TradeActionInputs): string {
  switch (action) {
    case 'CANCEL':
    case 'VOID':
      return inputs.reason.trim() ? '' : '请填写原因。';
    case 'COMPLETE': {
      const { completedAt, nextFollowUpAt, result } = inputs;
      if (!result.trim()) return '请填写回访结果。';
      if (!completedAt) return '请填写完成时间。';
      const later = nextFollowUpAt === '' || nextFollowUpAt > completedAt;
      return later ? '' : '下次跟进时间须晚于完成时间。';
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
