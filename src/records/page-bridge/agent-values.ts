/*
 * Filters the values that pass between a page and the assistant, in both directions. Reading for a
 * description and writing to a page go through the same `keepValues`, which drops hidden keys and
 * nested objects; the two differ only in how they treat keys, texts and lists. A description gets
 * shortened texts, while a write gets them whole, since a cut text would end up in a record. The
 * path check stands apart and looks at the address alone.
 */
import { cutText } from '@/shared/cut-text';

/** Never told to the assistant and never written by it. */
const AGENT_HIDDEN_FIELD_KEYS: readonly string[] = Object.freeze([
  'accessToken',
  'apiKey',
  'approvalStatus',
  'appSecret',
  'auditStatus',
  'bearer',
  'bonus',
  'commission',
  'complianceStatus',
  'contractAmount',
  'createdAt',
  'createdBy',
  'credential',
  'expectedProjectVersion',
  'expectedRevision',
  'expectedStage',
  'expectedUpdatedAt',
  'expectedVersion',
  'id',
  'idCard',
  'ownerId',
  'password',
  'performanceScore',
  'privateKey',
  'revision',
  'salary',
  'secret',
  'socialSecurity',
  'tenantId',
  'token',
  'totalAmount',
  'updatedAt',
  'updatedBy',
  'version',
  'webhookSecret',
]);

const hiddenFragment = /secret|password|token|apikey|salary|credential/i;

/**
 * Listed names must match exactly, while the pattern ignores case and matches anywhere:
 * `customerToken` is hidden although the list lacks it.
 */
function isAgentHiddenFieldKey(key: string): boolean {
  return AGENT_HIDDEN_FIELD_KEYS.includes(key) || hiddenFragment.test(key);
}

/** Staff, settings and security pages, on which the assistant may only navigate. */
export function isRestrictedWritePath(routePath: string): boolean {
  // `/hr` and `/hr/staff` match but `/hrm` does not, because a slash or the end must follow.
  const path = routePath.trim().toLowerCase();
  return (
    /^\/(?:hr|settings)(?:\/|$)/.test(path) ||
    path.startsWith('/channels/accounts') ||
    path.includes('/password') ||
    path.includes('/security')
  );
}

/** Short plain values, for the description of a page. */
export function sanitizeContextValues(
  values: Readonly<Record<string, unknown>> | undefined,
): Record<string, unknown> {
  return keepValues(values, (key) => key, {
    list: (items) => items.slice(0, 12).map((item) => shorten(asText(item), 80)),
    text: (text) => shorten(text, 240),
  });
}

/** Plain values, whole, for a page to write. */
export function sanitizeWriteValues(
  values: Readonly<Record<string, unknown>> | undefined,
): Record<string, unknown> {
  // Keys are trimmed before the hidden check, so ` token ` is dropped like `token`.
  return keepValues(values, (key) => key.trim(), {
    list: (items) => items.slice(0, 20).map(asText),
    text: (text) => text,
  });
}

export function keepTextErrors(
  errors: Readonly<Record<string, unknown>> | undefined,
): Record<string, string> {
  return Object.fromEntries(
    Object.entries(errors ?? {}).filter(
      (entry): entry is [string, string] => typeof entry[1] === 'string' && entry[1].trim() !== '',
    ),
  );
}

function keepValues(
  values: Readonly<Record<string, unknown>> | undefined,
  keyOf: (key: string) => string,
  shape: { list: (items: unknown[]) => string[]; text: (text: string) => string },
): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(values ?? {}).flatMap(([name, value]): [string, unknown][] => {
      const key = keyOf(name);
      if (key === '' || isAgentHiddenFieldKey(key)) return [];
      if (typeof value === 'string') return [[key, shape.text(value)]];
      if (Array.isArray(value)) return [[key, shape.list(value)]];
      // What is left, such as `undefined` or a nested object, is dropped; `null` stays, as a field
      // may be empty.
      const plain = value === null || typeof value === 'number' || typeof value === 'boolean';
      return plain ? [[key, value]] : [];
    }),
  );
}

function asText(item: unknown): string {
  return item === null || item === undefined ? '' : String(item);
}

/**
 * The ellipsis comes on top of the length: 241 characters with a limit of 240 become 240 and `…`.
 */
function shorten(text: string, length: number): string {
  return text.length > length ? `${cutText(text, length)}…` : text;
}
