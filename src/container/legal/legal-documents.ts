/*
 * Joins the four Markdown texts with their keys and titles and derives the version that a user
 * accepts. loadLegalDocuments parses them on first use and keeps the result, from which
 * currentConsentVersions takes the versions to compare with a stored consent.
 */
import type { LegalDocumentKey } from '@/shell/native-controller';

import { parseLegalMarkdown } from './legal-markdown';
import type { LegalText } from './legal-markdown';
import collect from './texts/collect.md?raw';
import privacy from './texts/privacy.md?raw';
import share from './texts/share.md?raw';
import terms from './texts/terms.md?raw';

export interface LegalDocument extends LegalText {
  /** What the user accepts; a change asks for consent again. */
  consentVersion: string;
  key: LegalDocumentKey;
}

/**
 * This order is also the order in which changed documents are reported.
 */
export const CONSENT_DOCUMENT_KEYS = ['terms', 'privacy', 'collect', 'share'] as const;

export const LEGAL_DOCUMENT_TITLES: Readonly<Record<LegalDocumentKey, string>> = {
  collect: '个人信息收集清单',
  privacy: '隐私政策',
  share: '第三方信息共享清单',
  terms: '用户协议',
};

export const LEGAL_TEXTS: Readonly<Record<LegalDocumentKey, string>> = {
  collect,
  privacy,
  share,
  terms,
};

/**
 * Stays undefined when a document is refused, so the next call tries again and throws again.
 */
let documents: Readonly<Record<LegalDocumentKey, LegalDocument>> | undefined;

/** The four documents, read once. */
export function loadLegalDocuments(): Readonly<Record<LegalDocumentKey, LegalDocument>> {
  documents ??= forEachDocument((key) => buildLegalDocument(key, LEGAL_TEXTS[key]));
  return documents;
}

export function currentConsentVersions(): Record<LegalDocumentKey, string> {
  const loaded = loadLegalDocuments();
  return forEachDocument((key) => loaded[key].consentVersion);
}

export function buildLegalDocument(key: LegalDocumentKey, text: string): LegalDocument {
  const read = parseLegalMarkdown(text);
  const consentVersion = consentVersionOf(read.version);
  // An empty version could be accepted but not read back, because parseConsentRecord rejects blank
  // versions.
  if (!consentVersion) {
    throw new Error(`${LEGAL_DOCUMENT_TITLES[key]}缺少“版本：”行，无法征求同意`);
  }
  return { ...read, consentVersion, key };
}

/**
 * Keeps what precedes the first comma of either width: 'V2，与政策配套' gives 'V2'. Rewording the
 * remainder does not ask for consent again.
 */
function consentVersionOf(version: string): string {
  return (version.split(/[，,]/, 1)[0] ?? '').trim();
}

function forEachDocument<T>(make: (key: LegalDocumentKey) => T): Record<LegalDocumentKey, T> {
  return {
    collect: make('collect'),
    privacy: make('privacy'),
    share: make('share'),
    terms: make('terms'),
  };
}
