/*
 * Checks the pure functions that prepare cards, with partial records cast to the full types.
 */
import { expect, it } from 'vitest';

import type {
  InboundSource,
  LeadImportBatch,
  LeadImportRow,
} from '@/api/sales/acquisition-records';

import {
  importBatchFields,
  importBatchProgress,
  importPrecheckSummary,
  inboundSourceCard,
} from './import-cards';

/**
 * Answers with the same name for any id, or for none.
 */
const name = () => '林若溪';

// 100 of 240 is 41.67 percent and rounds to 42; 260 of 240 is cut to 240, so the bar ends at 100;
// 0 of 0 must not divide by zero.
it.each([
  [{ processed: 0, total: 0 }, '已处理 0 / 0 行', 0],
  [{ processed: 100, total: 240 }, '已处理 100 / 240 行', 42],
  [{ processed: 260, total: 240 }, '已处理 240 / 240 行', 100],
])('tells how far %j is', (batch, label, percentage) => {
  expect(importBatchProgress(batch)).toEqual({ label, percentage });
});

it('shows of a batch what matters in its state', () => {
  const labels = (state: string) =>
    importBatchFields({ state } as LeadImportBatch, name).map(({ label }) => label);
  expect(labels('PREVIEW')).toEqual(['总行数', '负责人', '输入到期']);
  expect(labels('DONE')).toEqual(['成功 / 失败 / 跳过', '负责人', '创建时间']);
});

it('counts rows by what was found, unknown findings last', () => {
  // CANDIDATES comes first here but second in the result: the order is fixed and does not follow
  // the rows.
  const rows = ['CANDIDATES', '', 'VALID', 'VALID'].map((validation) => ({ validation }));
  expect(importPrecheckSummary(rows as LeadImportRow[])).toMatchObject([
    { label: '校验通过', value: '2 行' },
    { label: '存在疑似线索', value: '1 行' },
    { label: '其他校验结果', value: '1 行' },
  ]);
});

it('has a dash for what a source lacks', () => {
  // The name is a blank, the code is missing and the switch is neither true nor false.
  const source = { dailyLimit: 100, enabled: undefined, formCodes: [], name: ' ' };
  expect(inboundSourceCard(source as unknown as InboundSource, name)).toMatchObject({
    fields: [{ value: '—' }, { value: '林若溪' }, { value: '—' }, { value: '100 条' }],
    status: { label: '状态待核实' },
    title: '—',
  });
});
