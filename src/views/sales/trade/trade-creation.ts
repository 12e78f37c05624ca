import { takeOver } from '@/api/client/failure-marks';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import {
  createTradeRecordApi,
  queryTradeRecordsApi,
  type BusinessRecord,
  type BusinessRecordKind,
  type TradeFields,
} from '@/api/sales/trade-records';
import { toFieldText } from '@/api/sales/trade-rules';
import { sameDecimal } from '@/shared/display-format';

/**
 * Creates a record once, though browsers repeat by themselves what a connection lost: the number
 * that is taken by then may be that of this very record.
 */
export async function createTradeRecord(
  kind: BusinessRecordKind,
  sent: TradeFields,
  reservationId?: string,
): Promise<BusinessRecord> {
  try {
    return await createTradeRecordApi(kind, sent, reservationId);
  } catch (error) {
    takeOver(error);
    if (![400, 409].includes(definiteFailureStatus(error) ?? 0)) throw error;
    const made = await findCreated(kind, sent).catch(() => undefined);
    if (!made?.actions.includes('EDIT')) throw error;
    return made;
  }
}

/** Only its number tells a new record from others, and that may have become somebody else's. */
export async function findCreated(
  kind: BusinessRecordKind,
  sent: TradeFields,
): Promise<BusinessRecord | undefined> {
  const keyword = toFieldText(sent.code ?? sent.number);
  if (!keyword) return undefined;
  const { items } = await queryTradeRecordsApi(kind, { keyword }, 1, 10);
  return items.find(({ data }) => holds(data, sent));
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
