/*
 * Checks the rules for attachments without a page: the buttons of a row, the text of its state,
 * what may be uploaded and the type of a download. `file` and `buttonsOf` supply an ordinary
 * active file and a user with common rights, so each case names only what differs.
 */
import { expect, test } from 'vitest';

import type { RecordFile } from '@/api/record-files';

import { mimeTypeForFilename } from './download-record-attachment';
import { recordFileActions, recordFileStateText, uploadRefusal } from './record-file-rules';

/**
 * A fixed moment keeps the retention cases independent of the day the tests run.
 */
const now = Date.parse('2026-12-18T02:00:00Z');
const file = (rest: Partial<RecordFile> = {}): RecordFile => ({
  createdAt: '2026-12-01T02:00:00Z',
  filename: '报价.csv',
  id: '1',
  purgeAfter: null,
  restorable: false,
  revision: 1,
  sensitive: false,
  size: 12_000,
  state: 'ACTIVE',
  uploadedBy: '2001',
  ...rest,
});

/** The buttons of a row; those that cannot be used stand in brackets. */
function buttonsOf(rest: Partial<RecordFile>, section = {}) {
  const rights = { mayWrite: true, readsSensitive: false, selectsForAnalysis: true };
  // `section` is spread last, so a case can override the lock, the time or a right.
  return recordFileActions(file(rest), { locked: false, now, ...rights, ...section })
    .map(({ disabled, label }) => (disabled ? `(${label})` : label))
    .join(' ');
}

test('a file offers what its state, its kind and the user allow', () => {
  const past = '2026-12-18T01:59:00Z';
  const future = '2027-12-18T02:00:00Z';
  expect(buttonsOf({})).toBe('下载 选作分析依据 删除');
  // The default size of 12,000 bytes is just allowed for analysis; one byte more disables the
  // button but leaves it in the row.
  expect(buttonsOf({ size: 12_001 })).toBe('下载 (选作分析依据) 删除');
  expect(buttonsOf({ filename: '报价.pdf' })).toBe('下载 删除');
  expect(buttonsOf({ sensitive: true })).toBe('(下载) (选作分析依据) 删除');
  expect(buttonsOf({ sensitive: true }, { readsSensitive: true })).toBe('下载 选作分析依据 删除');
  expect(buttonsOf({}, { mayWrite: false })).toBe('下载 选作分析依据');
  expect(buttonsOf({ purgeAfter: future, restorable: true, state: 'DELETED' })).toBe('恢复 (清理)');
  expect(buttonsOf({ purgeAfter: past, state: 'DELETED' })).toBe('清理');
  // `purgeAfter` is null here, and a file without a date counts as still retained.
  expect(buttonsOf({ state: 'PURGING' })).toBe('(清理)');
  expect(buttonsOf({ purgeAfter: past, state: 'PURGED' })).toBe('');
});

test('the state of a deleted file names the end of its retention', () => {
  // 16:00 UTC on 31 January is midnight of 1 February in Shanghai, so that is the day expected.
  const deleted = { purgeAfter: '2027-01-31T16:00:00Z', state: 'DELETED' } as const;
  expect(recordFileStateText(file({ ...deleted, restorable: true, sensitive: true }))).toBe(
    '已删除 · 保留至 2027-02-01（敏感）',
  );
  expect(recordFileStateText(file(deleted))).toBe('已删除 · 保留至 2027-02-01（已期满）');
  expect(recordFileStateText(file({ state: 'DELETED' }))).toBe('已删除/保留中');
});

test('the name decides what may be uploaded and how a download is typed', () => {
  expect(uploadRefusal({ name: '资料.ZIP', size: 1 })).toMatch(/^附件支持 PDF/);
  // 10 MiB is 10 × 1024 × 1024 = 10,485,760 bytes, still accepted; the next byte is refused.
  expect(uploadRefusal({ name: '照片.JPEG', size: 10_485_760 })).toBe('');
  expect(uploadRefusal({ name: '照片.jpg', size: 10_485_761 })).toBe(
    '附件必须为 1 字节至 10 MiB。',
  );
  for (const name of ['报告.PDF ', '.pdf'])
    expect(mimeTypeForFilename(name)).toBe('application/pdf');
  // An empty ending, no ending, and one that names an inherited member of objects.
  for (const name of ['报告.', '报告', '报告.constructor']) {
    expect(mimeTypeForFilename(name)).toBe('application/octet-stream');
  }
});
