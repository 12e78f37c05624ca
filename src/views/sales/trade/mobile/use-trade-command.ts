import {
  getTradeRecordApi,
  tradeRecordActionApi,
  type BusinessRecord,
  type BusinessRecordAction,
  type BusinessRecordStatus,
  type TradeFields,
} from '@/api/sales/trade-records';
import { toFieldText, tradeStatusLabel } from '@/api/sales/trade-rules';
import { useSheetCommand, type SheetCommandOptions } from '@/components/mobile/command';
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';

import { isOwnAction } from '../trade-actions';
import type { TradeMobileKind } from './trade-texts';

/** What was typed stays in the sheet, to be taken elsewhere. */
const overtaken = { message: REQUEST_FAILURE_TEXTS.overtaken, type: 'warning' } as const;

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
  const {
    action,
    fields = (): TradeFields => ({}),
    kind,
    onOutdated,
    reaches,
    record,
    ...command
  } = options;

  return useSheetCommand({
    ...command,
    onFailure: ({ description, refreshList, reread }) => {
      // The page of a record that is out of sight by now would take the sheet along, and its words.
      if (description.status !== 404 && (refreshList || reread)) onOutdated();
    },
    onOvertaken: onOutdated,
    submit(requestId) {
      const { data, id } = record();
      const seen = toFieldText(data.updatedAt);
      return tradeRecordActionApi(kind, id, action, fields(), seen, requestId);
    },
    async overAfterConflict() {
      const now = await read();
      if (now.actions.includes(action)) return undefined;
      onOutdated();
      if (hasEnded(now)) return overtaken;
      const state = tradeStatusLabel(kind, now);
      const moved = state !== tradeStatusLabel(kind, record());
      const text = `记录现为“${state}”，您填写的内容没有保存。`;
      return { ...overtaken, message: moved ? text : REQUEST_FAILURE_TEXTS.noLongerEditable };
    },
    async verify() {
      const now = await read();
      if (!hasEnded(now)) return 'not-saved';
      return (await isOwnAction(kind, now, fields()))
        ? 'saved'
        : { alert: overtaken, kind: 'settled' };
    },
    versioned: true,
  });

  async function read(): Promise<BusinessRecord> {
    const { id } = record();
    const now = await getTradeRecordApi(kind, id);
    if (now.id !== id) throw new Error('记录不可读');
    return now;
  }

  function hasEnded({ data }: BusinessRecord): boolean {
    return toFieldText(data.status).trim() === reaches;
  }
}
