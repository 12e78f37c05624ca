import { randomBytes } from '@/shared/random';

/** Names one incident to an administrator, such as 0AFF-007B. */
export function diagnosticCode(bytes: Uint8Array = randomBytes(4)): string {
  const digits = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  return `${digits.slice(0, 4)}-${digits.slice(4)}`.toUpperCase();
}
