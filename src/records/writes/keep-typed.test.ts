/*
 * Checks, case by case, which fields of an open form survive newer stored values and what the user
 * is told about them. Each row gives the form before, the stored values, and the form and words
 * expected after.
 */
import { expect, it } from 'vitest';

import { keepTyped } from './keep-typed';

const base = { name: '旧名称', reason: '', value: '100.00' };
const labels = { name: '名称', value: '金额' };

// With 250.5 typed and 250.50 stored, the amount counts as saved and the reason is dropped with
// it. With 300.00 stored, the amount is still unsaved, so both stay.
it.each([
  {
    form: { ...base, name: '我的名称' },
    left: { name: '我的名称', reason: '', value: '7.00' },
    stored: { name: '旧名称', value: '7.00' },
    told: '',
    what: 'another field that somebody else changed',
  },
  {
    form: { ...base, name: '我的名称' },
    left: { name: '我的名称', reason: '', value: '100.00' },
    stored: { name: '他的名称', value: '100.00' },
    told: '他人已改：名称“他的名称”。',
    what: 'the same field',
  },
  {
    form: { ...base, reason: '调整', value: '250.5' },
    left: { name: '旧名称', reason: '', value: '250.50' },
    stored: { name: '旧名称', value: '250.50' },
    told: '',
    what: 'nothing but the own change, whose reason is not stored',
  },
  {
    form: { ...base, name: '\u202a我的名称\u202c ' },
    left: { name: '我的名称', reason: '', value: '100.00' },
    stored: { name: '我的名称', value: '100.00' },
    told: '',
    what: 'the own text, pasted with what nobody sees',
  },
  {
    form: { ...base, reason: '调整', value: '250.5' },
    left: { name: '旧名称', reason: '调整', value: '250.5' },
    stored: { name: '旧名称', value: '300.00' },
    told: '他人已改：金额“300.00”。',
    what: "a colleague's amount: the own reason is still to be sent",
  },
])('puts what is stored below what was typed: $what', ({ form, left, stored, told }) => {
  const latest = { ...stored, reason: '' };
  // `keepTyped` writes into the form it is given, so a copy is passed and then compared.
  const typed = { ...form };
  expect(keepTyped({ base, form: typed, labels, latest, unstored: ['reason'] })).toBe(told);
  expect(typed).toEqual(left);
});
