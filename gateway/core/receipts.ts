/*
 * Makes writes repeatable under a request id. `fingerprintOf` boils a call down to one digest, and
 * `once` compares it with that of the receipt kept for the same user and id. Receipts live in
 * memory, beside the writes still running.
 */
import { GatewayError } from './error';
import { hexOf } from './hex';
import type { GatewayReceipt } from './types';

/** What was asked, whatever the order of its keys; files count with their content. */
export async function fingerprintOf(
  method: string,
  url: URL,
  body: Record<string, unknown>,
  files: Map<string, File>,
) {
  const parts = [`${method} ${url.pathname}${url.search}`, JSON.stringify(sorted(body))];
  for (const [name, file] of files) {
    parts.push(`${name} ${file.name} ${await digestOf(await file.arrayBuffer())}`);
  }
  return digestOf(new TextEncoder().encode(parts.join('\n')));
}

async function digestOf(content: BufferSource) {
  return hexOf(new Uint8Array(await crypto.subtle.digest('SHA-256', content)));
}

function sorted(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(sorted);
  if (typeof value !== 'object' || value === null) return value;
  // Key order must not count, so {b, a} and {a, b} give the same text; the order of arrays does
  // count.
  const entries = Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1));
  return Object.fromEntries(entries.map(([key, inner]) => [key, sorted(inner)]));
}

export function createReceipts() {
  const receipts = new Map<string, GatewayReceipt>();
  const running = new Map<string, Promise<unknown>>();
  const keyOf = (userId: string, requestId: string) => `${userId} ${requestId}`;
  const find = (userId: string, requestId: string) => receipts.get(keyOf(userId, requestId));

  /** Does a write once: its repetition gets the first answer, the same id with other content is refused. */
  async function once(
    wanted: Pick<GatewayReceipt, 'fingerprint' | 'path' | 'requestId' | 'userId'>,
    write: () => Promise<Pick<GatewayReceipt, 'answer' | 'at' | 'status'>>,
  ) {
    const key = keyOf(wanted.userId, wanted.requestId);
    // Asks again after each wait: when the first write fails, one waiting call starts its own and
    // the others must wait for that.
    while (running.has(key)) await running.get(key);
    const known = receipts.get(key);
    if (known) {
      if (known.fingerprint === wanted.fingerprint) return known;
      throw new GatewayError(409, {
        code: 'REQUEST_ID_REUSED',
        message: '请求编号已用于另一项操作。',
        reason: 'POOL_REQUEST_REUSED',
      });
    }
    const attempt = write();
    // Set without an `await` since the check, so no second call slips in between. Waiting calls
    // get a promise that never rejects, as the failure belongs to the first caller.
    running.set(
      key,
      attempt.catch(() => undefined),
    );
    try {
      const receipt: GatewayReceipt = { ...wanted, ...(await attempt) };
      // An answer of 400 or more is not kept, so the same id may try again.
      if (receipt.status < 400) receipts.set(key, receipt);
      return receipt;
    } finally {
      running.delete(key);
    }
  }

  return { find, once };
}
