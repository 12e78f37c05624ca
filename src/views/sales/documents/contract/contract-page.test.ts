/*
 * Checks how a contract preview is split into head and body, how cells spread over columns, and
 * which buyer facts count as missing. Both tests use one preview with stray spaces, a repeated
 * header row and placeholders.
 */
import { expect, test } from 'vitest';

import { columnsCovered } from '@/api/document-preview';
import type { DocumentPreview } from '@/api/document-preview';
import { labelledValue, missingFactsOf } from '@/api/sales/buyer-facts';

import { bodySectionsOf, numberLineOf } from './contract-page';

/**
 * The line stands at index 1, where it belongs to the head and is dropped, and at index 3, where
 * it stays as the one paragraph of the body.
 */
const number = { kind: 'PARAGRAPH', text: ' 合同编号：HT-1 ' } as const;
const facts: DocumentPreview = {
  contractNo: 'HT-2',
  sections: [
    { heading: '采购合同 ', kind: 'HEADING' },
    number,
    {
      kind: 'TABLE',
      rows: [
        ['纳税人识别号', '待补充'],
        [' 注册地址', ' 滨江区 '],
        ['对公账号', '—'],
      ],
    },
    number,
    {
      headers: ['品名', '数量'],
      kind: 'TABLE',
      rows: [
        ['品名 ', '数量'],
        ['泵', '2'],
      ],
    },
    { kind: 'TABLE', rows: [['开户银行', '工商银行']] },
  ],
  title: '采购合同',
};

test('the page tells its title, its number and each header row once', () => {
  const body = bodySectionsOf(facts);
  expect(body.map(({ kind }) => kind)).toEqual(['TABLE', 'PARAGRAPH', 'TABLE', 'TABLE']);
  expect(body[2]?.rows).toEqual([['泵', '2']]);
  expect(numberLineOf(facts)).toBe('合同编号：HT-1');
  expect(numberLineOf({ contractNo: 'HT-2' })).toBe('合同编号：HT-2');
  // Over eight columns the two cells take 5 + 3 = 8; over seven they keep one column each.
  expect(columnsCovered(['总价', '1'], Array.from({ length: 8 }))).toEqual([5, 3]);
  expect(columnsCovered(['总价', '1'], Array.from({ length: 7 }))).toEqual([1, 1]);
});

test('placeholders, and facts that stand elsewhere, are missing', () => {
  expect(labelledValue(facts, '注册地址')).toBe('滨江区');
  // The bank has a value, but in a later table than the other facts, and is still expected as
  // missing.
  expect(missingFactsOf(facts)).toEqual(['纳税人识别号', '开户银行', '对公账号']);
  expect(missingFactsOf(undefined)).toEqual([]);
});
