import {
  getTradeRecordApi,
  tradeRecordActionApi,
  type BusinessRecord,
  type BusinessRecordAction,
  type BusinessRecordStatus,
  type TradeFields,
} from '@/api/sales/trade-records';
import { toFieldText } from '@/api/sales/trade-rules';
import { useSheetCommand, type SheetCommandOptions } from '@/components/mobile/command';

import type { TradeMobileKind } from './trade-texts';

/** An action that takes a record to its last status: sent once, and looked up when in doubt. */
export function useTradeCommand(
  options: Pick<SheetCommandOptions, 'notSavedCopy' | 'onSaved' | 'verifyingCopy'> & {
    action: BusinessRecordAction;
    fields?: () => TradeFields;
    kind: TradeMobileKind;
    /** The record may have changed. */
    onOutdated: () => void;
    /** The status that the action leads to */
    reaches: BusinessRecordStatus;
    record: () => BusinessRecord;
  },
) {
  const { action, fields = () => ({}), kind, onOutdated, reaches, record, ...command } = options;

  return useSheetCommand({
    ...command,
    onFailure: ({ refreshList, reread }) => {
      if (refreshList || reread) onOutdated();
    },
    onOvertaken: onOutdated,
    submit(requestId) {
      const { data, id } = record();
      const seen = toFieldText(data.updatedAt);
      return tradeRecordActionApi(kind, id, action, fields(), seen, requestId);
    },
    async verify() {
      const { id } = record();
      const now = await getTradeRecordApi(kind, id);
      if (now.id !== id) throw new Error('记录不可读');
      return toFieldText(now.data.status).trim() === reaches ? 'saved' : 'not-saved';
    },
    versioned: true,
  });
}
