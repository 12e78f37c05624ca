import { createUuid, sha256Bytes } from '@/shared/random';

/** Keeps the id of a write under what was sent, so that a repeat of the same body is known as one. */
interface RequestKeyEntry {
  /** SHA-256 of the payload's JSON text. */
  fingerprint: string;
  key: string;
}

/**
 * The request id to send with a payload: the same one while the same body is sent again for the
 * operation, a new one as soon as the body changes. Remove the entry (`scope:operation`) after a
 * success.
 */
export async function obtainRequestKey(
  storage: Storage,
  scope: string,
  operation: string,
  payload: unknown,
): Promise<string> {
  const digest = await sha256Bytes(JSON.stringify(payload));
  const fingerprint = Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('');
  const storageKey = `${scope}:${operation}`;
  const known = readEntry(storage, storageKey);
  if (known?.fingerprint === fingerprint && /^[\da-f-]{36}$/i.test(known.key ?? '')) {
    return known.key as string;
  }
  const entry: RequestKeyEntry = { fingerprint, key: createUuid() };
  storage.setItem(storageKey, JSON.stringify(entry));
  return entry.key;
}

/**
 * Sends a write that takes effect once, however often it is asked for: the same content keeps its
 * request id until it has succeeded. Nothing is sent when the write no longer counts by then.
 */
export async function sendOnce<T>(
  write: { isCurrent?: () => boolean; operation: string; payload: unknown; scope: string },
  send: (requestId: string) => Promise<T>,
): Promise<T | undefined> {
  const { isCurrent, operation, payload, scope } = write;
  const requestId = await obtainRequestKey(sessionStorage, scope, operation, payload);
  if (isCurrent?.() === false) return undefined;
  const answer = await send(requestId);
  // Also when the page is gone by now: the next write of this kind is a new one.
  forgetRequestKey(scope, operation);
  return answer;
}

/** The write has taken effect: the same content is a new one from now on. */
export function forgetRequestKey(scope: string, operation: string): void {
  sessionStorage.removeItem(`${scope}:${operation}`);
}

function readEntry(storage: Storage, storageKey: string): null | Partial<RequestKeyEntry> {
  try {
    return JSON.parse(storage.getItem(storageKey) ?? 'null') as null | Partial<RequestKeyEntry>;
  } catch {
    return null;
  }
}
