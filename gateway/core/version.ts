import type { Gateway } from './types';

/** Every change moves the version on, also two within one millisecond. */
export function moveVersion(gateway: Gateway, record: { updatedAt: string }): void {
  const next = Math.max(gateway.clock.now(), Date.parse(record.updatedAt) + 1);
  record.updatedAt = new Date(next).toISOString();
}
