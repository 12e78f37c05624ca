import type {
  BusinessRecord,
  BusinessRecordAction,
  BusinessRecordKind,
} from '@/api/sales/trade-records';
import { shanghaiToday } from '@/shared/date-range';
import { fromLocalInputValue, toLocalInputValue } from '@/shared/device-time';

/** What the menu of a record can lead to; approvals and the history are no writes of the record. */
export type TradeMenuAction = 'APPROVAL' | 'HISTORY' | Exclude<BusinessRecordAction, 'EDIT'>;

/** The dialogs over a record; those of one instalment follow on the list of all. */
export type TradeDialog = 'PLAN_EDIT' | 'PLAN_VOID' | Exclude<TradeMenuAction, 'SUBMIT'>;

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

export const emptyActionInputs = () => ({
  completedAt: toLocalInputValue(new Date().toISOString()),
  invoiceNumber: '',
  issuedDate: shanghaiToday(),
  logisticsNumber: '',
  nextFollowUpAt: '',
  reason: '',
  result: '',
  satisfaction: 'NEUTRAL',
  visibility: 'OWNER_ONLY' as 'OWNER_ONLY' | 'TEAM',
});

export type TradeActionInputs = ReturnType<typeof emptyActionInputs>;

export function isActionComplete(action: TradeDialog, inputs: TradeActionInputs): boolean {
  switch (action) {
    case 'CANCEL':
    case 'VOID':
      return inputs.reason.trim() !== '';
    case 'COMPLETE': {
      const { completedAt, nextFollowUpAt, result } = inputs;
      const later = nextFollowUpAt === '' || nextFollowUpAt > completedAt;
      return result.trim() !== '' && completedAt !== '' && later;
    }
    case 'ISSUE':
      return inputs.invoiceNumber.trim() !== '' && inputs.issuedDate !== '';
    default:
      return true;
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
        completedAt: fromLocalInputValue(inputs.completedAt),
        nextFollowUpAt: fromLocalInputValue(inputs.nextFollowUpAt),
        result: inputs.result.trim(),
        satisfaction: inputs.satisfaction,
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
