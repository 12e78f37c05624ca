import { seedId } from './seed';
import type { Gateway } from './types';

/** Every change moves the version on, also two within one millisecond. */
export function moveVersion(gateway: Gateway, record: { updatedAt: string }): void {
  const next = Math.max(gateway.clock.now(), Date.parse(record.updatedAt) + 1);
  record.updatedAt = new Date(next).toISOString();
}

/** 64 hexadecimal digits that stand for these facts and nothing else. */
export function factVersion(...facts: readonly (null | string | undefined)[]): string {
  const text = facts.join(' ');
  return [1, 2].map((half) => seedId(text, half).replaceAll('-', '')).join('');
}
