/**
 * Writes bytes as two hex digits each, so `randomHex(8)` gives sixteen.
 */
export const hexOf = (bytes: Uint8Array) =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');

export const randomHex = (length: number) => hexOf(crypto.getRandomValues(new Uint8Array(length)));
