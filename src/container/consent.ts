/*
 * Keeps the accepted versions of the legal documents in storage and decides whether to ask for
 * consent. Stored text passes parseConsentRecord, which answers null unless the record is whole,
 * and decideConsent turns null into a first consent. Otherwise it compares the record with the
 * current versions, and the changed keys choose the title.
 */
import type { LegalDocumentKey } from '@/shell/native-controller';

import { CONSENT_DOCUMENT_KEYS } from './legal/legal-documents';

export type ConsentVersions = Record<LegalDocumentKey, string>;

/** Which versions of the legal documents were accepted on this phone. */
export interface ConsentRecord {
  acceptedAt: string;
  schema: 1;
  versions: ConsentVersions;
}

export type ConsentRequirement =
  { changed: LegalDocumentKey[]; kind: 'update' } | { kind: 'first' } | { kind: 'none' };

/** A requirement that has to be met before anything else happens. */
export type OpenConsent = Exclude<ConsentRequirement, { kind: 'none' }>;

export const CONSENT_STORAGE_KEY = 'corvane-crm-native:consent';

export function parseConsentRecord(text: null | string): ConsentRecord | null {
  if (!text) return null;
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return null;
  }
  // JSON.parse also accepts null, numbers and lists, so the shape is checked before a field is
  // read.
  if (!isRecord(value) || value.schema !== 1 || !isRecord(value.versions)) return null;
  const { acceptedAt, versions } = value;
  if (!isText(acceptedAt) || Number.isNaN(Date.parse(acceptedAt))) return null;
  const { collect, privacy, share, terms } = versions;
  if (!isText(collect) || !isText(privacy) || !isText(share) || !isText(terms)) return null;
  return { acceptedAt, schema: 1, versions: { collect, privacy, share, terms } };
}

/**
 * Storage that throws on access counts as holding no record, which leads to a first consent.
 */
export function readConsentRecord(storage: Storage): ConsentRecord | null {
  try {
    return parseConsentRecord(storage.getItem(CONSENT_STORAGE_KEY));
  } catch {
    return null;
  }
}

/**
 * Answers false when the record was not kept, for example because the storage is full.
 */
export function writeConsentRecord(storage: Storage, record: ConsentRecord): boolean {
  try {
    storage.setItem(CONSENT_STORAGE_KEY, JSON.stringify(record));
    return true;
  } catch {
    return false;
  }
}

export function makeConsentRecord(versions: ConsentVersions, now: Date): ConsentRecord {
  return { acceptedAt: now.toISOString(), schema: 1, versions };
}

export function decideConsent(
  record: ConsentRecord | null,
  current: ConsentVersions,
): ConsentRequirement {
  if (!record) return { kind: 'first' };
  // Any difference counts, an older version too: V2 accepted and V1 current asks again.
  const changed = CONSENT_DOCUMENT_KEYS.filter((key) => record.versions[key] !== current[key]);
  return changed.length > 0 ? { changed, kind: 'update' } : { kind: 'none' };
}

export function consentUpdateTitle(changed: readonly LegalDocumentKey[]): string {
  // A change to collect or share is announced as one of the privacy policy. An empty list would
  // get this title too.
  if (!changed.includes('terms')) return '隐私政策已更新';
  return changed.length > 1 ? '用户协议和隐私政策已更新' : '用户协议已更新';
}

/** Day of the consent on this phone, empty when it is unknown. */
export function formatConsentDate(record: ConsentRecord | null): string {
  // NaN makes an invalid date, so a missing record and an unreadable time end in the same check.
  const date = new Date(record?.acceptedAt ?? NaN);
  if (Number.isNaN(date.getTime())) return '';
  const parts = [date.getFullYear(), date.getMonth() + 1, date.getDate()];
  return parts.map((part) => String(part).padStart(2, '0')).join('-');
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function isText(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '';
}
