/*
 * Checks which fault a draft reports first, how a field's publish state is worded, and how a
 * shared dictionary's key is built. Drafts are made from a valid text field and one dictionary,
 * with a single thing changed where possible, so the expected text can be traced to one rule.
 */
import { expect, test } from 'vitest';

import type { ConfigFieldSpec } from './business-configuration';
import {
  emptyConfiguration,
  fieldPublishState,
  sharedDictionaryKey,
  validateConfiguration,
} from './configuration-rules';

const field = (rest: Partial<ConfigFieldSpec> = {}): ConfigFieldSpec => ({
  active: true,
  defaultValue: null,
  dictionaryKey: null,
  entity: 'CUSTOMER',
  key: 'region',
  label: '区域',
  maxLength: 1000,
  maximum: null,
  minimum: null,
  readMode: 'PLAIN',
  required: false,
  teamKey: null,
  type: 'TEXT',
  writable: true,
  ...rest,
});
const option = (value: string, label = '华东') => ({ label, sort: 0, value });
/**
 * The dictionary "regions" is there in each case, so a DICT field can point either at it or at a
 * missing one.
 */
const faultOf = (fields: ConfigFieldSpec[], options = [option('east')]) =>
  validateConfiguration({
    ...emptyConfiguration(),
    dictionaries: [{ key: 'regions', label: '区域', options }],
    fields,
  });

test('a draft names the first rule that it breaks, fields before dictionaries', () => {
  const badKey = '字段键须为小写字母开头的字母、数字或下划线，名称必填。';
  // One and 41 characters are just outside the allowed length; the next loop takes 2 and 40, just
  // inside.
  for (const key of ['a', 'a'.repeat(41), 'Region', 'sales-region', '1st', '_x']) {
    expect(faultOf([field({ key })])).toBe(badKey);
  }
  for (const key of ['ab', 'a'.repeat(40), 'constructor'])
    expect(faultOf([field({ key })])).toBe('');

  expect(faultOf([field({ label: ' ' })])).toBe(badKey);
  expect(faultOf([field(), field({ entity: 'LEAD' })])).toBe('');
  expect(faultOf([field(), field()])).toBe('同一业务域的字段键不能重复。');
  // This field is also hidden yet writable, so it breaks two rules; the one on required fields
  // wins.
  expect(faultOf([field({ readMode: 'HIDDEN', required: true })])).toBe(
    '必填字段须启用、可录入并完整显示。',
  );
  expect(faultOf([field({ readMode: 'HIDDEN' })])).toBe('不显示的字段不能开放录入。');
  expect(faultOf([field({ dictionaryKey: 'other', type: 'DICT' })])).toBe(
    '请先配置字段引用的字典。',
  );
  expect(faultOf([field({ dictionaryKey: 'regions', type: 'DICT' })])).toBe('');

  const twice = [option('east'), option('east')];
  expect(faultOf([field()], twice)).toBe('字典选项值不能重复。');
  expect(faultOf([field()], [option(' ')])).toBe('字典选项值与名称必填。');
  // Both the field and the dictionary are at fault, and the field is named.
  expect(faultOf([field({ key: 'a' })], twice)).toBe(badKey);
});

test('a field says how it differs from what is published', () => {
  const stateOf = (draft: ConfigFieldSpec, published?: ConfigFieldSpec, publishedVersion = 3) =>
    fieldPublishState(
      {
        effective: { ...emptyConfiguration(), fields: published ? [published] : [] },
        publishedVersion,
      },
      draft,
    );
  const off = field({ active: false });
  expect(stateOf(field())).toBe('待发布启用');
  // Version 0 counts as never published, so the short wording comes back even though an entry is
  // found.
  expect(stateOf(off, field(), 0)).toBe('待发布停用');
  // A property that is undefined on one side and null on the other is no difference.
  expect(stateOf(field(), { ...field(), teamKey: undefined } as never)).toBe('已启用');
  expect(stateOf(off, off)).toBe('已停用');
  expect(stateOf(field({ label: '大区' }), field())).toBe('待发布修改（当前已启用）');
  expect(stateOf(off, field())).toBe('待发布停用（当前已启用）');
  expect(stateOf(field(), off)).toBe('待发布启用（当前已停用）');
});

test('the copy of a shared dictionary has a key made from its type', () => {
  expect(sharedDictionaryKey('Sys.Region-Area')).toBe('shared_sys_region_area');
  // The prefix has 7 characters and the type is cut to 32, so the key stays within 40.
  expect(sharedDictionaryKey('a'.repeat(40))).toBe(`shared_${'a'.repeat(32)}`);
});
