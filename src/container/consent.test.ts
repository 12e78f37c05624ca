/*
 * Follows a consent from its stored text to the question put to the user. The tests share one
 * valid record with every version at V1, and each case changes only what it is about.
 */
import { expect, it } from 'vitest';

import {
  consentUpdateTitle,
  decideConsent,
  formatConsentDate,
  parseConsentRecord,
} from './consent';

const versions = { collect: 'V1', privacy: 'V1', share: 'V1', terms: 'V1' };
const record = { acceptedAt: '2026-12-17T18:00:00.000Z', schema: 1 as const, versions };

it('reads only a whole record', () => {
  // The extra property must vanish: the parser builds a new record from the fields it knows.
  const text = JSON.stringify({ ...record, extra: true });
  expect(parseConsentRecord(text)).toEqual(record);
  for (const wrong of [
    { schema: 2 },
    { acceptedAt: 'yesterday' },
    { acceptedAt: ' ' },
    { versions: { ...versions, share: '' } },
    { versions: null },
  ]) {
    expect(parseConsentRecord(JSON.stringify({ ...record, ...wrong }))).toBeNull();
  }
  expect([null, '', '{', '[]', 'null'].map(parseConsentRecord)).toEqual(Array(5).fill(null));
  // The day is local: 18:00 UTC on the 17th is the 18th only in zones at least six hours ahead.
  expect(formatConsentDate(record)).toBe('2026-12-18');
  expect(formatConsentDate(null)).toBe('');
});

it.each([
  [['terms'], '用户协议已更新'],
  [['terms', 'share'], '用户协议和隐私政策已更新'],
  [['privacy', 'collect'], '隐私政策已更新'],
] as const)('asks again when %j changed', (keys, title) => {
  const current = { ...versions, ...Object.fromEntries(keys.map((key) => [key, 'V2'])) };
  const requirement = decideConsent(record, current);
  // The changed keys come in the order of CONSENT_DOCUMENT_KEYS, so the cases list them that way.
  expect(requirement).toEqual({ changed: keys, kind: 'update' });
  expect(consentUpdateTitle(keys)).toBe(title);
});

it('asks for the first consent, or for none', () => {
  expect(decideConsent(null, versions).kind).toBe('first');
  expect(decideConsent(record, versions).kind).toBe('none');
});
