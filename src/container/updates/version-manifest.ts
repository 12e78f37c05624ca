import { parseUrl } from '@/shared/parse-url';

import { parseVersionManifest } from './update-decision';
import type { VersionManifest } from './update-decision';

const LONGEST_TEXT = 64 * 1024;

/** The manifest at the address; null when it cannot be read or breaks a rule. */
export async function fetchVersionManifestApi(
  address: string,
  { fetch: send, timeoutMs = 5000 }: { fetch: typeof fetch; timeoutMs?: number },
): Promise<null | VersionManifest> {
  const controller = new AbortController();
  const timer = setTimeout(() => controller.abort(), timeoutMs);
  try {
    const response = await send(address, {
      cache: 'no-store',
      credentials: 'omit',
      headers: { Accept: 'application/json' },
      redirect: 'error',
      referrerPolicy: 'no-referrer',
      signal: controller.signal,
    });
    if (!response.ok) return null;
    const text = await response.text();
    return text.length > LONGEST_TEXT ? null : parseVersionManifest(JSON.parse(text));
  } catch {
    return null;
  } finally {
    clearTimeout(timer);
  }
}

/** The first address that gives a valid manifest. */
export async function findVersionManifest(
  addresses: readonly string[],
  options: { fetch: typeof fetch },
): Promise<null | { manifest: VersionManifest; url: string }> {
  for (const url of addresses) {
    const manifest = await fetchVersionManifestApi(url, options);
    if (manifest) return { manifest, url };
  }
  return null;
}

/** The directory of the manifest, where a browser finds the package. */
export function downloadPageOf(manifestUrl: string): null | string {
  return parseUrl('./', manifestUrl)?.href ?? null;
}

export function formatMegabytes(bytes: number): string {
  return `${(bytes / 1024 / 1024).toFixed(1)} MB`;
}
