const SWITCHED = '当前账号已切换';

const TYPE_BY_EXTENSION: Readonly<Record<string, string>> = {
  gif: 'image/gif',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  png: 'image/png',
  webp: 'image/webp',
};

let generation = 0;
let heldUrl: string | undefined;

function dropUrl(): void {
  if (heldUrl !== undefined) URL.revokeObjectURL(heldUrl);
  heldUrl = undefined;
}

const isCurrent = (expected: number): boolean => expected === generation;

function assertCurrent(expected: number): void {
  if (!isCurrent(expected)) throw new Error(SWITCHED);
}

/** Holds at most one object URL: the avatar of the user who was read last. */
export const avatarUrlHolder = {
  assertCurrent,
  begin(): number {
    generation += 1;
    return generation;
  },
  clear(): void {
    generation += 1;
    dropUrl();
  },
  isCurrent,
  release(expected: number): void {
    assertCurrent(expected);
    dropUrl();
  },
  retain(expected: number, blob: Blob): string {
    assertCurrent(expected);
    dropUrl();
    heldUrl = URL.createObjectURL(blob);
    return heldUrl;
  },
};

/** The platform's file path behind an avatar address, or none for an address of another kind. */
export function safeAvatarPath(
  value: unknown,
  pageOrigin: string,
  otherOrigins: readonly string[] = [],
): null | string {
  if (typeof value !== 'string' || value.trim() === '') return null;
  try {
    const url = new URL(value.trim(), pageOrigin);
    const known = url.origin === pageOrigin || otherOrigins.includes(url.origin);
    if (!known || url.search || url.hash) return null;
    const path = decodeURIComponent(url.pathname).replace(/^\/(?:crm|foundation-api)(?=\/)/, '');
    return /^\/admin\/sys-file\/[\w-]+\/[\w.-]+$/.test(path) ? path : null;
  } catch {
    return null;
  }
}

/** The blob under its true image type, or none when it is no picture that browsers show safely. */
export function normalizeAvatarBlob(blob: unknown, path: string): Blob | null {
  if (!(blob instanceof Blob) || blob.size === 0) return null;
  const type = (blob.type.split(';')[0] ?? '').trim().toLowerCase();
  if (Object.values(TYPE_BY_EXTENSION).includes(type)) return blob;
  if (type === 'image/jpg') return new Blob([blob], { type: 'image/jpeg' });
  if (type !== '' && type !== 'application/octet-stream') return null;
  const extension = /\.([a-z]+)$/i.exec(path)?.[1]?.toLowerCase() ?? '';
  const known = Object.hasOwn(TYPE_BY_EXTENSION, extension) && TYPE_BY_EXTENSION[extension];
  return known ? new Blob([blob], { type: known }) : null;
}
