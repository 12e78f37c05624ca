/** Bytes of the platform's cryptographic source; throws where the platform has none. */
export function randomBytes(length: number): Uint8Array<ArrayBuffer> {
  return crypto.getRandomValues(new Uint8Array(length));
}

/** A version 4 UUID. The platform's own maker exists only in secure contexts. */
export function createUuid(): string {
  if (typeof globalThis.crypto?.randomUUID === 'function') return crypto.randomUUID();
  return uuidOf(randomBytes(16));
}

/** The same UUID for the same text. Where the platform cannot digest it, a new one. */
export async function uuidFor(text: string): Promise<string> {
  return globalThis.crypto?.subtle ? uuidOf(await sha256Bytes(text)) : createUuid();
}

function uuidOf(bytes: Uint8Array): string {
  const hex = Array.from(bytes.subarray(0, 16), (byte, index) => {
    if (index === 6) byte = (byte & 0x0f) | 0x40;
    if (index === 8) byte = (byte & 0x3f) | 0x80;
    return byte.toString(16).padStart(2, '0');
  }).join('');
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

/** The value if it is a UUID; addresses and answers may hold anything. */
export function asUuid(value: unknown): null | string {
  const uuid = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/i;
  return typeof value === 'string' && uuid.test(value) ? value : null;
}

/** SHA-256 of the text's UTF-8 bytes. */
export async function sha256Bytes(text: string): Promise<Uint8Array<ArrayBuffer>> {
  return new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text)));
}
