/*
 * Checks which receipts count as documents, which ids are taken from their routes, and below which
 * answer they stand. Receipts are built from one quotation template, with each case changing just
 * the properties it is about.
 */
import { expect, it } from 'vitest';

import type { DraftReceipt } from '@/api/agent/commander';

import { documentKindOf, receiptsForAnswer, requirementIds, stageIds } from './draft-documents';

const receipt = (id: string, more: Partial<DraftReceipt> = {}): DraftReceipt => ({
  entityType: 'quotation_snapshot',
  receiptId: `receipt-${id}`,
  state: 'CREATED',
  summary: '',
  targetId: `target-${id}`,
  withdrawable: false,
  ...more,
});
const answer = (reply: string) => ({ eventType: 'FINAL_ANSWER', payload: { reply }, sequence: 1 });

it('knows a document by its type or by the page that shows it', () => {
  // The type is not a document type, but the route has customerDocId, and its mere presence is
  // enough. As the parameter is empty, the document id falls back to the target id, target-1.
  const listed = receipt('1', {
    entityType: 'note',
    targetRoute: '/sales/follow-ups?subjectId=c-1&customerDocId=',
  });
  expect(documentKindOf(listed)).toBe('requirements');
  expect(requirementIds(listed)).toEqual({ customer: 'c-1', document: 'target-1' });
  expect(documentKindOf(receipt('2', { targetId: '' }))).toBeUndefined();
  expect(documentKindOf(receipt('3', { entityType: 'lead' }))).toBeUndefined();
  const stage = receipt('4', {
    entityType: 'stage_document',
    targetRoute: '/sales/opportunities?entityId=o-1&stageDocId=d-1',
  });
  // With no stageXlsxId in the route, excel stays empty, while the preview moves on to stageDocId.
  expect(stageIds(stage)).toEqual({ excel: '', opportunity: 'o-1', preview: 'd-1', word: 'd-1' });
});

it('puts documents below the answer that names them, the last one below the newest', () => {
  const [one, two, gone] = [receipt('1'), receipt('2'), receipt('3', { state: 'WITHDRAWN' })];
  const all = [one, two, gone, receipt('4', { entityType: 'lead' })];
  // The third receipt is named too, but it was withdrawn and so stays out.
  expect(receiptsForAnswer(all, answer('target-1、receipt-2、target-3'), false)).toEqual([
    one,
    two,
  ]);
  // Nothing is named, so the newest answer gets the last standing document. That is the second:
  // the third is withdrawn and the fourth, a lead, is no document.
  expect(receiptsForAnswer(all, answer('完成'), true)).toEqual([two]);
  expect(receiptsForAnswer(all, answer('完成'), false)).toEqual([]);
});
