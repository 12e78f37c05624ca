import { createUuid, sha256Bytes } from '@/shared/random';

/** Keeps the id of a write under what was sent, so that a repeat of the same body is known as one. */
interface RequestKeyEntry {
  /** SHA-256 of the payload's JSON text. */
  fingerprint: string;
  key: string;
}

/**
 * For what is one thing by its content, also after it succeeded: an imported file, an answered
 * public form, the lead of a consultation. The same body keeps its key in this tab, another one gets
 * a new key. Any other write with a request id uses `usePendingWrite`.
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

function readEntry(storage: Storage, storageKey: string): null | Partial<RequestKeyEntry> {
  try {
    return JSON.parse(storage.getItem(storageKey) ?? 'null') as null | Partial<RequestKeyEntry>;
  } catch {
    return null;
  }
}
