/*
 * Checks how configuration entries travel between draft and form, and how they are listed and
 * searched. The fixtures differ by one field and one team between published and draft, so one set
 * of data covers both the published and the pending state.
 */
import { expect, test } from 'vitest';

import type { TenantConfiguration } from '@/api/configuration/tenant-configuration';
import type { ConfigFieldSpec } from '@/shared/business-configuration';
import { emptyConfiguration } from '@/shared/configuration-rules';

import { draftWithEntry, emptyEntryForm, entryFormOf, isPublishedField } from './entry-form';
import { entryRows, matchesEntry } from './entry-rows';

const phone: ConfigFieldSpec = {
  active: true,
  defaultValue: null,
  dictionaryKey: null,
  entity: 'CUSTOMER',
  key: 'phone',
  label: '财务电话',
  maxLength: 20,
  maximum: null,
  minimum: null,
  readMode: 'MASKED',
  required: false,
  teamKey: null,
  type: 'TEXT',
  writable: true,
};
const published = { ...emptyConfiguration(), fields: [phone] };
/**
 * `phone2` copies everything but entity and key from `phone`, its label included. Searches that
 * tell the two apart therefore rest on key, entity or publish state.
 */
const draft = {
  ...published,
  fields: [phone, { ...phone, entity: 'LEAD' as const, key: 'phone2' }],
  teams: [{ departmentIds: ['1', '9'], descendants: true, key: 'sales', label: '销售' }],
};
const configuration: TenantConfiguration = {
  draft,
  effective: published,
  history: [],
  limits: { dictionaryLimit: 100, fieldLimit: 200 },
  publishedVersion: 1,
  revision: 2,
  tenantId: '1',
};

// Numbers and nulls must survive the way through text: `maxLength` 20 becomes "20" and then 20
// again, and a null `minimum` becomes an empty text and then null.
test('a form that nobody touched gives back the same entry', () => {
  for (const [kind, index] of [
    ['fields', 0],
    ['fields', 1],
    ['teams', 0],
  ] as const) {
    const form = entryFormOf(draft, kind, index);
    expect(draftWithEntry(draft, kind, index, form)).toEqual(draft);
  }
});

test('a new entry is trimmed, an emptied number means no limit, and the draft stays as it was', () => {
  const form = { ...emptyEntryForm(), key: ' grade ', label: ' 等级 ', maxLength: '' };
  const next = draftWithEntry(draft, 'fields', -1, form);
  expect(next.fields.at(-1)).toMatchObject({ key: 'grade', label: '等级', maxLength: null });
  // Still two fields: the new one was added to a copy.
  expect(draft.fields).toHaveLength(2);
});

test('a new numbering rule is for records that have none yet', () => {
  const rule = { ...emptyEntryForm(), entity: 'LEAD' as const };
  const numbered = draftWithEntry(draft, 'numbering', -1, rule);
  // `LEAD` now has a rule, so the form for another new one proposes the first kind of record
  // without a rule.
  expect(entryFormOf(numbered, 'numbering', -1).entity).toBe('CAMPAIGN');
  expect(entryFormOf(numbered, 'numbering', 0).entity).toBe('LEAD');
});

test('only a field that was published as it stands keeps its key', () => {
  expect(isPublishedField(published, draft.fields[0])).toBe(true);
  expect(isPublishedField(published, draft.fields[1])).toBe(false);
  // An index of no entry gives undefined, which must not count as published.
  expect(isPublishedField(published, undefined)).toBe(false);
});

test('rows are found by kind of record and by any part of key, name and rule', () => {
  const fields = entryRows('fields', configuration, []);
  expect(fields.map(({ rule }) => rule)).toEqual([
    '文本 · 掩码显示 · 可录入 · 已启用',
    '文本 · 掩码显示 · 可录入 · 待发布启用',
  ]);
  const found = (text: string, entity: '' | 'LEAD' = '') =>
    fields.filter((row) => matchesEntry(row, { entity, text })).map(({ key }) => key);
  expect(found('PHONE')).toEqual(['phone', 'phone2']);
  // The text is matched as one piece across the joined key and label: "phone 财务" occurs in "phone
  // 财务电话" but not in "phone2 财务电话", though both labels are equal.
  expect(found('phone 财务')).toEqual(['phone']);
  expect(found('待发布')).toEqual(['phone2']);
  expect(found('', 'LEAD')).toEqual(['phone2']);
  const [team] = entryRows('teams', configuration, [{ id: '1', name: '华东销售部' }]);
  // The team names departments 1 and 9, but only 1 is known; 9 still shows up, as an unknown
  // department.
  expect(team?.rule).toBe('华东销售部、未知部门 · 含子部门');
});
