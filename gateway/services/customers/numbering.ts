import type { NumberReservation } from '../../../src/api/sales/customer-records';
import { conflict, invalid } from '../../core/error';
import type { Gateway } from '../../core/types';
import { configurationBook } from '../configuration/configuration-book';
import { customerBook } from './customer-book';

const numberTaken = '客户编号已使用，请更换编号后重新保存。';

/** Record numbers are handed out before a create; an abandoned one stays a gap. */
export function customerNumbering(gateway: Gateway) {
  const reservations = new Map<string, string>();

  const isUsed = (tenantId: string, number: string) =>
    gateway
      .part(customerBook)
      .ofTenant(tenantId)
      .some(({ customerNumber }) => number !== '' && customerNumber === number);

  /** The next one by the tenant's rule, if any is in force; those typed by hand are passed over. */
  function issue(tenantId: string): string | undefined {
    const number = gateway.part(configurationBook).issueNumber(tenantId, 'CUSTOMER');
    return number && isUsed(tenantId, number) ? issue(tenantId) : number;
  }

  return {
    /** The number of a new customer: the one typed, else the reserved one. */
    assign(tenantId: string, typed: unknown, reservationId: unknown): string {
      const reserved = reservations.get(String(reservationId));
      if (reservationId && !reserved)
        throw invalid({ customerNumber: '编号预留已失效，请重新打开。' });
      const number = typeof typed === 'string' ? typed.trim() : (reserved ?? '');
      if (isUsed(tenantId, number)) throw conflict(numberTaken);
      return number;
    },
    issue,
    reserve(tenantId: string): NumberReservation {
      const number = issue(tenantId);
      if (!number) return { enabled: false };
      const reservationId = crypto.randomUUID();
      reservations.set(reservationId, number);
      return { enabled: true, number, reservationId };
    },
  };
}
