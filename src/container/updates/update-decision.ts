/*
 * Turns an unknown JSON value into a `VersionManifest` and weighs it against the installed
 * package. `parseVersionManifest` rejects the whole value when one field breaks its rule, so
 * `decideUpdate` need not check the fields again. A forced decision goes before an optional one,
 * and a missing manifest or unusable installed code gives `none` instead of an error.
 */
import { parseUrl } from '@/shared/parse-url';

/** What the gateway publishes about the newest package. */
export interface VersionManifest {
  apkUrl: string;
  /** Versions below it must update. */
  minSupportedVersionCode: number;
  publishedAt: string;
  releaseNotes: string[];
  /** 64 lower-case hexadecimal digits. */
  sha256: string;
  /** Bytes of the package. */
  size: number;
  versionCode: number;
  versionName: string;
}

export interface OptionalUpdate {
  kind: 'optional';
  manifest: VersionManifest;
}

export interface ForcedUpdate {
  kind: 'forced';
  manifest: VersionManifest;
  minVersionName: string;
}

export type UpdateDecision = ForcedUpdate | OptionalUpdate | { kind: 'none' };

const MAX_NOTES = 5;

/** The manifest, when every field keeps its rule. */
export function parseVersionManifest(value: unknown): null | VersionManifest {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return null;
  const fields = value as Partial<Record<keyof VersionManifest, unknown>>;
  const { minSupportedVersionCode, releaseNotes, size, versionCode, versionName } = fields;
  const { apkUrl, publishedAt, sha256 } = fields;
  if (!isWhole(versionCode, 1) || !isWhole(size, 1) || !isWhole(minSupportedVersionCode, 0)) {
    return null;
  }
  // Name and code must agree: 2.0.10 beside 20011 is rejected.
  if (typeof versionName !== 'string' || versionCodeOf(versionName) !== versionCode) return null;
  if (typeof apkUrl !== 'string' || !isPackageAddress(apkUrl)) return null;
  if (typeof sha256 !== 'string' || !/^[\da-f]{64}$/i.test(sha256)) return null;
  if (typeof publishedAt !== 'string' || Number.isNaN(Date.parse(publishedAt))) return null;
  if (!Array.isArray(releaseNotes) || !releaseNotes.every((note) => typeof note === 'string')) {
    return null;
  }
  // Notes are trimmed and blank ones dropped before the cut, so blanks take none of the five
  // places.
  return {
    apkUrl,
    minSupportedVersionCode,
    publishedAt,
    releaseNotes: releaseNotes
      .map((note) => note.trim())
      .filter(Boolean)
      .slice(0, MAX_NOTES),
    sha256: sha256.toLowerCase(),
    size,
    versionCode,
    versionName,
  };
}

/** 2.0.10 gives 20010; nothing for any other form. */
export function versionCodeOf(versionName: string): number | undefined {
  // Minor and patch stop at 99 to keep codes unique; otherwise 2.100.0 would give 30000, the same
  // as 3.0.0.
  const parts = /^(0|[1-9]\d*)\.(0|[1-9]\d?)\.(0|[1-9]\d?)$/.exec(versionName);
  if (!parts) return undefined;
  const [, major, minor, patch] = parts.map(Number) as [number, number, number, number];
  const code = major * 10_000 + minor * 100 + patch;
  // Turns away 0.0.0, whose code is 0, and a major number too large for a safe integer.
  return isWhole(code, 1) ? code : undefined;
}

/**
 * Reverses `versionCodeOf`: 20011 splits into 2, 0 and 11 and gives 2.0.11.
 */
function versionNameOf(versionCode: number): string {
  const major = Math.floor(versionCode / 10_000);
  const minor = Math.floor((versionCode % 10_000) / 100);
  return `${major}.${minor}.${versionCode % 100}`;
}

export function decideUpdate(
  manifest: null | VersionManifest,
  currentCode: number,
  buildNumber: string,
): UpdateDecision {
  if (!manifest || !isWhole(currentCode, 1)) return { kind: 'none' };
  const { minSupportedVersionCode, publishedAt, versionCode } = manifest;
  // Even the published package would fall short of such a minimum, so nothing is demanded.
  if (minSupportedVersionCode > versionCode) return { kind: 'none' };
  if (minSupportedVersionCode > currentCode) {
    return { kind: 'forced', manifest, minVersionName: versionNameOf(minSupportedVersionCode) };
  }
  // The same version counts as newer when it was published in a later hour than the build. Both
  // sides have ten digits, so comparing strings gives the order of time: 2026121809 is above
  // 2026121808. A build number of any other form skips this rule.
  const newerBuild =
    versionCode === currentCode &&
    /^\d{10}$/.test(buildNumber) &&
    shanghaiHour(publishedAt) > buildNumber;
  return versionCode > currentCode || newerBuild
    ? { kind: 'optional', manifest }
    : { kind: 'none' };
}

/** YYYYMMDDHH, the form of a build number that names its hour. */
function shanghaiHour(time: string): string {
  // Adding eight hours and reading the result as UTC keeps the device's time zone out: 01:30Z
  // gives hour 09. An unreadable time would make `toISOString` throw, but `parseVersionManifest`
  // has already refused it.
  const shifted = new Date(Date.parse(time) + 8 * 3_600_000);
  return shifted.toISOString().replace(/\D/g, '').slice(0, 10);
}

function isWhole(value: unknown, least: number): value is number {
  // Converts nothing, so the string "20011" fails, as do fractions and NaN.
  return Number.isSafeInteger(value) && (value as number) >= least;
}

function isPackageAddress(address: string): boolean {
  const url = parseUrl(address);
  return url !== undefined && /^https?:$/.test(url.protocol) && !url.username && !url.password;
}
