/*
 * Checks how an approval gate is turned into words and when it may be decided. One sample gate,
 * with its operation, summary, entity type and fields inside the prepared mutation, is normalized,
 * and the result goes on to the decidable check.
 */
import { expect, it } from 'vitest';

import {
  domainLabel,
  isDecidable,
  normalizeWriteApprovalGate,
  operationLabel,
} from './approval-gate';

/**
 * Of the thirteen fields, customerId is hidden, and the blank name and the null value are dropped.
 * That leaves ten, and the limit of eight then cuts x5 and x6.
 */
const gate = {
  actionFingerprint: 'f',
  domain: 'Sales',
  gateId: 'g',
  mutation: {
    entityType: 'opportunity',
    fields: {
      amount: 1200.5,
      customerId: 'c-1',
      name: ' ',
      primary: true,
      remark: '长'.repeat(200),
      tags: { a: 1 },
      value: null,
      x1: 1,
      x2: 2,
      x3: 3,
      x4: 4,
      x5: 5,
      x6: 6,
    },
    operation: 'create_draft',
    summary: '新建商机',
  },
};

it('takes from the prepared write what the gate lacks, in words', () => {
  const normalized = normalizeWriteApprovalGate(gate);
  expect(normalized).toMatchObject({ entityType: 'opportunity', summary: '新建商机' });
  const entries = normalized?.fieldEntries ?? [];
  expect(entries.slice(0, 4)).toEqual([
    { label: '金额', value: '1200.5' },
    { label: '设为主项', value: '是' },
    { label: '备注', value: '长'.repeat(160) },
    { label: 'tags', value: '{"a":1}' },
  ]);
  expect(entries).toHaveLength(8);
  expect([domainLabel('Sales'), domainLabel(''), domainLabel('hr')]).toEqual([
    '销售管理',
    '未指定模块',
    'hr',
  ]);
  expect(operationLabel('create_draft')).toBe('新建业务草稿');
  expect(normalizeWriteApprovalGate(null)).toBeUndefined();
});

it('is decided only while the service waits for it, and only when it says what it is', () => {
  const known = normalizeWriteApprovalGate(gate);
  expect(isDecidable(known, 'WAITING_WRITE_APPROVAL')).toBe(true);
  expect(isDecidable(known, 'RUNNING')).toBe(false);
  // A fingerprint of one space is trimmed to an empty text, so the gate counts as unidentified
  // even in the waiting status.
  const nameless = normalizeWriteApprovalGate({ ...gate, actionFingerprint: ' ' });
  expect(isDecidable(nameless, 'WAITING_WRITE_APPROVAL')).toBe(false);
});
