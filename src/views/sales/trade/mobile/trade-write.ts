/*
 * Supplies the callbacks with which a mobile trade form writes, one set for a new record and one
 * for a change. A creation keeps the fields it sent, and its verification searches for a record
 * that holds them. A change is put together by recordChange, which gets the calls that read, send
 * and compare one record. Both set unknownOnUnavailable.
 */
import {
  getTradeRecordApi,
  updateTradeRecordApi,
  type BusinessRecord,
  type BusinessRecordKind,
  type TradeFields,
} from '@/api/sales/trade-records';
import { toFieldText } from '@/api/sales/trade-rules';
import type { MobileFormOptions } from '@/components/mobile/form';
import { recordChange } from '@/records/mobile/detail/record-change';

import { createTradeRecord, findCreated, holds } from '../trade-creation';

/** How a trade form writes, and how it finds out what became of a write without an answer. */
interface TradeWrite extends Pick<
  MobileFormOptions<BusinessRecord>,
  'submit' | 'unknownOnUnavailable' | 'verify'
> {
  /** The record as the verification found it */
  found: () => BusinessRecord | undefined;
}

export function tradeCreation(
  kind: BusinessRecordKind,
  options: { fields: () => TradeFields; reservationId: () => string | undefined },
): TradeWrite {
  // Shared by submit and verify: the search goes by what was sent, not by what the form holds by
  // then.
  let sent: TradeFields = {};
  let found: BusinessRecord | undefined;

  return {
    found: () => found,
    submit() {
      sent = options.fields();
      return createTradeRecord(kind, sent, options.reservationId());
    },
    unknownOnUnavailable: true,
    async verify() {
      // Set anew on each verification, so a search without a hit also clears an earlier find.
      found = await findCreated(kind, sent);
      return found ? 'saved' : 'not-saved';
    },
  };
}

export function tradeChange(
  kind: BusinessRecordKind,
  record: BusinessRecord,
  options: {
    fields: () => TradeFields;
    /** Puts the record as it is now into the form. */
    refill: (record: BusinessRecord) => void;
  },
) {
  const { id } = record;
  return {
    ...recordChange<BusinessRecord, TradeFields>({
      fields: options.fields,
      fieldsOf: ({ data }) => data,
      fill: options.refill,
      isEditable: ({ actions }) => actions.includes('EDIT'),
      async read() {
        const now = await getTradeRecordApi(kind, id);
        // An answer with another id throws, so that its data is not taken for the record being
        // edited.
        if (now.id !== id) throw new Error('记录不可读');
        return now;
      },
      record,
      resultOf: (changed) => changed,
      same: holds,
      // The version is split off from the fields and goes out as an argument of its own, as the
      // state on which the change is based.
      send: ({ expectedUpdatedAt, ...fields }) =>
        updateTradeRecordApi(kind, id, fields, toFieldText(expectedUpdatedAt)),
      versionOf: ({ data }) => toFieldText(data.updatedAt),
    }),
    unknownOnUnavailable: true,
  };
}
