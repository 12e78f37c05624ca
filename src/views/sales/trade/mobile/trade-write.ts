import {
  createTradeRecordApi,
  getTradeRecordApi,
  queryTradeRecordsApi,
  updateTradeRecordApi,
  type BusinessRecord,
  type BusinessRecordKind,
  type TradeFields,
} from '@/api/sales/trade-records';
import { toFieldText } from '@/api/sales/trade-rules';
import type { MobileFormOptions } from '@/components/mobile/form';
import { recordChange } from '@/records/mobile/detail/record-change';
import { sameDecimal } from '@/shared/display-format';

/** How a trade form writes, and how it finds out what became of a write without an answer. */
interface TradeWrite extends Pick<
  MobileFormOptions<BusinessRecord>,
  'submit' | 'unknownOnUnavailable' | 'verify'
> {
  /** The record as the verification found it */
  found: () => BusinessRecord | undefined;
}

/** Only its number tells a new record from others, and that may have become somebody else's. */
export function tradeCreation(
  kind: BusinessRecordKind,
  options: { fields: () => TradeFields; reservationId: () => string | undefined },
): TradeWrite {
  let sent: TradeFields = {};
  let found: BusinessRecord | undefined;

  return {
    found: () => found,
    submit() {
      sent = options.fields();
      return createTradeRecordApi(kind, sent, options.reservationId());
    },
    unknownOnUnavailable: true,
    async verify() {
      const keyword = toFieldText(sent.code ?? sent.number);
      if (!keyword) return 'not-saved';
      const { items } = await queryTradeRecordsApi(kind, { keyword }, 1, 10);
      found = items.find(({ data }) => holds(data, sent));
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
        if (now.id !== id) throw new Error('记录不可读');
        return now;
      },
      record,
      resultOf: (changed) => changed,
      same: holds,
      send: ({ expectedUpdatedAt, ...fields }) =>
        updateTradeRecordApi(kind, id, fields, toFieldText(expectedUpdatedAt)),
      versionOf: ({ data }) => toFieldText(data.updatedAt),
    }),
    unknownOnUnavailable: true,
  };
}

const DECIMALS = new Set(['amount', 'discountRate', 'quantity', 'standardPrice', 'unitPrice']);

/** Whether a record has what was sent, however the service writes it. */
export function holds(stored: TradeFields, sent: TradeFields): boolean {
  return Object.entries(sent).every(([key, value]) => {
    const now = stored[key];
    if (Array.isArray(value)) {
      const [lines, known] = [value, now] as [TradeFields[], TradeFields[] | undefined];
      return (
        known?.length === lines.length &&
        lines.every((line) => known.some((own) => holds(own, line)))
      );
    }
    const [one, other] = [toFieldText(value), toFieldText(now)];
    if (key === 'plannedAt') return Date.parse(one) === Date.parse(other);
    return DECIMALS.has(key) ? sameDecimal(one, other) : one === other;
  });
}
