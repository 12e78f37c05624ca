import type { NumberReservation } from '../../../src/api/sales/customer-records';
import { conflict, invalid } from '../../core/error';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { customerBook } from './customer-book';

const numberTaken = '客户编号已使用，请更换编号后重新保存。';

/** Record numbers are handed out before a create; an abandoned one stays a gap. */
export function customerNumbering(gateway: Gateway) {
  const reservations = new Map<string, string>();
  const next = new Map<string, number>();
  const switchedOff = new Set<string>();

  return {
    /** The number of a new customer: the one typed, else the reserved one. */
    assign(tenantId: string, typed: unknown, reservationId: unknown): string {
      const reserved = reservations.get(String(reservationId));
      if (reservationId && !reserved)
        throw invalid({ customerNumber: '编号预留已失效，请重新打开。' });
      const number = typeof typed === 'string' ? typed.trim() : (reserved ?? '');
      const used = gateway
        .part(customerBook)
        .ofTenant(tenantId)
        .some(({ customerNumber }) => number !== '' && customerNumber === number);
      if (used) throw conflict(numberTaken);
      return number;
    },
    reserve(tenantId: string): NumberReservation {
      if (switchedOff.has(tenantId)) return { enabled: false };
      const serial = (next.get(tenantId) ?? 1000) + 1;
      next.set(tenantId, serial);
      const month = gateway.clock.iso().slice(0, 7).replace('-', '');
      const reservationId = seedId(`reservation-${tenantId}`, serial);
      const number = `KH-${month}-${serial}`;
      reservations.set(reservationId, number);
      return { enabled: true, number, reservationId };
    },
    /** The tenant's numbering rule for customers. */
    setEnabled(tenantId: string, enabled: boolean) {
      if (enabled) switchedOff.delete(tenantId);
      else switchedOff.add(tenantId);
    },
  };
}
