import { expect, test } from 'vitest';

import {
  crmEnumLabels,
  crmEnumOptions,
  EMPTY_ENUM_ENTRY,
  lookupCrmEnum,
  recordLifecycleEntry,
  UNAVAILABLE_ENUM_ENTRY,
} from './crm-enum';

test('a code gives its own immutable entry', () => {
  const entry = lookupCrmEnum('leadStatus', 'NEW');
  expect(entry).toMatchObject({ label: '待跟进', semantic: 'info', known: true });
  // Entries are shared between callers, so writing to a frozen one must throw.
  expect(() => Object.assign(entry, { label: 'x' })).toThrow();
});

// Matching is exact: lower case, a leading space or a code of another dictionary is unrecognised.
// "toString" and "constructor" guard against names inherited from Object.prototype. A blank value
// gives the dash even if the dictionary is unknown.
test.each([
  ['leadStatus', undefined, EMPTY_ENUM_ENTRY],
  ['leadStatus', '  ', EMPTY_ENUM_ENTRY],
  ['somethingElse', '', EMPTY_ENUM_ENTRY],
  ['somethingElse', 'NEW', UNAVAILABLE_ENUM_ENTRY],
  ['leadStatus', 'new', UNAVAILABLE_ENUM_ENTRY],
  ['leadStatus', ' NEW', UNAVAILABLE_ENUM_ENTRY],
  ['leadStatus', 'INACTIVE', UNAVAILABLE_ENUM_ENTRY],
  ['leadStatus', 1, UNAVAILABLE_ENUM_ENTRY],
  ['leadStatus', 'toString', UNAVAILABLE_ENUM_ENTRY],
  ['constructor', 'name', UNAVAILABLE_ENUM_ENTRY],
])('%s of %j never shows the raw code', (name, value, expected) => {
  // toBe asks for the very same object, not just an equal one.
  expect(lookupCrmEnum(name, value)).toBe(expected);
});

test('options and labels keep the order of the dictionary', () => {
  expect(crmEnumOptions('leadSource').map((option) => option.value)).toEqual([
    'MANUAL',
    'CHANNEL_EVENT',
    'MARKETING_CAMPAIGN',
    'IMPORT',
    'INBOUND_SUBMISSION',
  ]);
  expect(crmEnumOptions('recordLifecycle', true).map((option) => option.label)).toEqual([
    '未删除',
    '已启用',
    '已停用',
    '已删除',
  ]);
  expect(crmEnumLabels('customerStatus')).toEqual({ ACTIVE: '合作中', INACTIVE: '已停用' });
});

// Deleted outranks enabled, and a record that only says it is not deleted has no lifecycle to
// show.
test.each([
  [{ deleted: true, enabled: true }, '已删除'],
  [{ enabled: true }, '已启用'],
  [{ enabled: false }, '已停用'],
  [{ deleted: false }, '—'],
  [undefined, '—'],
])('the lifecycle of %j is %s', (record, label) => {
  expect(recordLifecycleEntry(record).label).toBe(label);
});
