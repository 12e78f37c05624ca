/*
 * Checks without a page how custom fields are exported, parsed, sent and put into words. The tests
 * of the file and of sending share one record whose fields differ in one respect each, so an
 * expected result shows which rule let a field through or kept it out. The file tests export that
 * record once and vary the resulting text.
 */
import { describe, expect, test } from 'vitest';

import type { ConfiguredField, ConfiguredRecord } from '@/api/configuration/configured-records';

import { exportCustomFields, parseCustomFieldsFile } from './custom-fields-file';
import { startingInput, valuesToSend } from './field-input';
import { customFieldText } from './field-text';

const field = (key: string, rest: Partial<ConfiguredField> = {}): ConfiguredField => ({
  active: true,
  key,
  label: key,
  readMode: 'PLAIN',
  required: false,
  type: 'TEXT',
  writable: true,
  ...rest,
});
const regions = [
  { label: '华东', value: 'east' },
  { label: '华南', value: 'south' },
  { label: '100 至 499 人', value: '100,499' },
];
const dict = { options: regions, type: 'DICT' } as const;

/**
 * The key constructor is also a name that plain objects inherit, months has a default but no
 * value, and north is not among the options of old_region. The phone is masked and grade is
 * inactive.
 */
const record: ConfiguredRecord = {
  baseVersion: 7,
  configurationVersion: 2,
  entity: 'CUSTOMER',
  fields: [
    field('constructor', { value: '主营产品' }),
    field('months', { defaultValue: '12' }),
    field('region', { ...dict, value: 'east' }),
    field('old_region', { ...dict, value: 'north' }),
    field('phone', { readMode: 'MASKED', value: '138****1024' }),
    field('grade', { active: false, value: 'A' }),
  ],
  numberEnabled: true,
  recordId: 'r-1',
  revision: 3,
  writable: true,
};

describe('the file of custom fields', () => {
  const text = exportCustomFields('1001', record);
  // Swaps only the values and keeps the identity of the file, so a refusal is due to the values.
  const withValues = (values: unknown) => JSON.stringify({ ...JSON.parse(text), values });
  const parse = (given: string, onto = record) => parseCustomFieldsFile(given, '1001', onto);

  test('carries what may be maintained, out and back in', () => {
    expect(Object.keys(JSON.parse(text))).toEqual(
      ['format', 'tenantId', 'entity', 'recordId', 'configurationVersion', 'revision'].concat(
        'baseVersion',
        'values',
      ),
    );
    // months carries its default. old_region is left out for its outdated option, phone as masked
    // and grade as inactive.
    expect([...parse(text)]).toEqual([
      ['constructor', '主营产品'],
      ['months', '12'],
      ['region', 'east'],
    ]);
  });

  test('is refused whole when it belongs elsewhere or one value does not fit', () => {
    const elsewhere = '文件的租户、对象或版本与当前资料不同，请重新导出。';
    expect(() => parse(text, { ...record, revision: 4 })).toThrow(elsewhere);
    expect(() => parseCustomFieldsFile(text, '1002', record)).toThrow(elsewhere);
    expect(() => parse('[]')).toThrow(elsewhere);
    expect(() => parse(withValues([]))).toThrow('文件缺少合法字段集合。');
    // One byte above 5 × 1024 × 1024 = 5,242,880. The size is checked before parsing, otherwise
    // the blanks would fail as JSON with another text.
    expect(() => parse(' '.repeat(5_242_881))).toThrow('文件超过 5 MiB，未载入任何字段。');

    const longest = 'x'.repeat(10_000);
    // Exactly 10,000 characters still fit, and a blank is accepted although it is no option.
    expect(parse(withValues({ months: longest, region: '' })).size).toBe(2);
    for (const values of [
      { months: `${longest}x` },
      { months: 12 },
      { region: 'north' },
      { phone: '13800001024' },
      { grade: 'B' },
      { toString: 'x' },
    ]) {
      expect(() => parse(withValues(values))).toThrow('未载入任何字段。');
    }
  });
});

test('only changed fields are sent, with defaults, and never a blank over a protected value', () => {
  const inputs = new Map(record.fields.map((entry) => [entry.key, startingInput(entry)]));
  expect(inputs.get('phone')).toBe('');
  const send = (...changed: string[]) => valuesToSend(record.fields, inputs, new Set(changed));
  // months goes out unchanged because it has no stored value and takes its default.
  expect(send()).toEqual({ months: '12' });
  // The phone counts as changed, but its input is blank and it was not cleared.
  expect(send('phone', 'region')).toEqual({ months: '12', region: 'east' });
  inputs.set('phone', '13900002048');
  expect(send('phone')).toEqual({ months: '12', phone: '13900002048' });
});

test('values are read in the words of their options', () => {
  const textOf = (value: string, rest: Partial<ConfiguredField> = {}) =>
    customFieldText(field('x', { value, ...rest }));
  expect(textOf('south, north,east', dict)).toBe('华南、north、华东');
  // The whole text is looked up before it is split, otherwise this would read as 100 and 499.
  expect(textOf('100,499', dict)).toBe('100 至 499 人');
  expect(textOf('甲,乙')).toBe('甲,乙');
  expect(textOf('true', { type: 'BOOLEAN' })).toBe('是');
  expect(textOf('  ')).toBe('—');
});
