/*
 * Lays single changes over one valid integer field, puts it in an otherwise empty draft and
 * compares the faults found, input by input.
 */
import { expect, test } from 'vitest';

import type { ConfigFieldSpec } from './business-configuration';
import { entryFaults } from './configuration-faults';
import { emptyConfiguration } from './configuration-rules';

/**
 * Valid as it stands, so each fault comes from the properties that a case overrides.
 */
const field: ConfigFieldSpec = {
  active: true,
  defaultValue: null,
  dictionaryKey: null,
  entity: 'CUSTOMER',
  key: 'lines',
  label: '产线数量',
  maxLength: null,
  maximum: null,
  minimum: null,
  readMode: 'PLAIN',
  required: false,
  teamKey: null,
  type: 'INTEGER',
  writable: true,
};

// Bounds count only for number types and the length only for text, so the same bad maxLength is
// silent on an integer and reported on a text.
test.each<[Partial<ConfigFieldSpec>, Record<string, string>]>([
  [{ defaultValue: '5', maximum: '9', minimum: '1' }, {}],
  [{ defaultValue: '十' }, { defaultValue: '“默认值”须为整数。' }],
  [{ defaultValue: '12', maximum: '9' }, { defaultValue: '“默认值”不能大于 9。' }],
  [{ maximum: '1', minimum: '9' }, { minimum: '最小值不能大于最大值。' }],
  // What was entered under an earlier type is out of sight.
  [{ maxLength: -5, minimum: '1' }, {}],
  [{ maximum: '很多', type: 'TEXT' }, {}],
  [{ maxLength: -5, type: 'TEXT' }, { maxLength: '长度上限须为正整数。' }],
])('%j is told at its input', (rest, faults) => {
  const draft = { ...emptyConfiguration(), fields: [{ ...field, ...rest }] };
  // Inputs without a fault carry an empty text and are dropped before comparing.
  const found = Object.entries(entryFaults(draft, 'fields', 0)).filter(([, text]) => text);
  expect(Object.fromEntries(found)).toEqual(faults);
});
