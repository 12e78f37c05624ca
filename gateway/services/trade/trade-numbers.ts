import type { NumberReservation } from '../../../src/api/sales/customer-records';
import type { BusinessRecordKind } from '../../../src/api/sales/trade-records';
import { TRADE_FIELD_SCHEMAS } from '../../../src/api/sales/trade-rules';
import { invalid } from '../../core/error';
import type { Gateway } from '../../core/types';
import { configurationBook } from '../configuration/configuration-book';
import { numberOf, tradeKinds } from './stored-trade';
import { tradeBook } from './trade-book';

/** Numbers are handed out before a create, if the tenant has a rule; an abandoned one stays a gap. */
export function tradeNumbers(gateway: Gateway) {
  const reservations = new Map<string, string>();
  const placeOf = (tenantId: string, kind: BusinessRecordKind) => `${tenantId} ${kind}`;

  return {
    /** Refuses a number that another record has, and a reservation that was not made for this kind. */
    check(tenantId: string, kind: BusinessRecordKind, number: string, reservationId: unknown) {
      const [field] = TRADE_FIELD_SCHEMAS[kind];
      const { key = 'number', label = '编号' } = field ?? {};
      if (reservationId && reservations.get(String(reservationId)) !== placeOf(tenantId, kind)) {
        throw invalid({ [key]: `${label}预留已失效，请重新打开。` });
      }
      const taken = gateway
        .part(tradeBook)
        .of(kind)
        .some((record) => record.tenantId === tenantId && numberOf(record) === number);
      if (taken) throw invalid({ [key]: `${label}已使用，请更换后重新保存。` });
    },
    reserve(tenantId: string, kind: BusinessRecordKind): NumberReservation {
      const number = gateway.part(configurationBook).issueNumber(tenantId, tradeKinds[kind].entity);
      if (!number) return { enabled: false };
      const reservationId = crypto.randomUUID();
      reservations.set(reservationId, placeOf(tenantId, kind));
      return { enabled: true, number, reservationId };
    },
  };
}
