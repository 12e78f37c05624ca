/*
 * Checks the wording for deleted records, with times given in UTC and shown in Shanghai time.
 */
import { expect, test } from 'vitest';

import { deletedRecordNotice, retainedUntilText, retentionPolicyText } from './deleted-record';

test('a deleted record says until when it is kept, and by whom it was deleted', () => {
  const deleted = {
    actorName: ' 管理员 ',
    deletedAt: '2026-01-01T02:03:00Z',
    retainUntil: '2026-01-31T16:00:00Z',
    subject: '线索',
  };
  // 16:00 UTC on 31 January is already midnight of 1 February there, eight hours ahead.
  expect(deletedRecordNotice(deleted)).toBe(
    '线索已删除，可在保留期内恢复（保留至 2026-02-01）。删除时间 2026-01-01 10:03，执行人 管理员。',
  );
  // An unreadable time drops its whole part of the notice.
  expect(deletedRecordNotice({ deletedAt: '?', expired: true, subject: '线索' })).toBe(
    '线索已删除，已超过保留期，不能恢复。',
  );
  expect(retainedUntilText('2026-02-01', true)).toBe('保留至 2026-02-01（已期满）');
  expect(retainedUntilText(null, true)).toBe('');
  expect(retentionPolicyText(undefined)).toBe('保留期由系统管理员设置');
});
