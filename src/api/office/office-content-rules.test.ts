/*
 * Covers the three functions that decide whether a draft can be saved, which actions a document
 * offers and how an audit entry is worded. The tables list only what differs from a base draft or
 * record, so a row shows the one condition that it is about.
 */
import { describe, expect, it } from 'vitest';

import type { ContentDraft, ContentRecord, ContentRecordKind } from './office-content';
import {
  allowedContentActions,
  contentAuditActionLabel,
  validateContentDraft,
} from './office-content-rules';

const draft: ContentDraft = {
  businessDate: '2026-12-18',
  content: '完成回访',
  nextPlan: '',
  periodType: 'DAILY',
  recipients: [],
  references: [],
  title: '周五工作',
};

describe('a draft', () => {
  // An empty first entry means that no fault is expected. Content is measured with its spaces:
  // 9998 characters and two spaces make exactly 10,000 and pass, while 10,000 and one space do
  // not. The title is trimmed first, so 200 characters between spaces pass.
  it.each<[string, Partial<ContentDraft>, ContentRecordKind?]>([
    ['', { content: ` ${'字'.repeat(9998)} `, title: ` ${'字'.repeat(200)} ` }],
    ['标题必填且不超过200字。', { title: '字'.repeat(201) }],
    ['标题必填且不超过200字。', { content: '', title: '  ' }],
    ['正文必填且不超过10000字。', { content: ` ${'字'.repeat(10_000)}` }],
    ['下一步计划不超过4000字。', { nextPlan: '字'.repeat(4001) }],
    ['业务日期必填。', { businessDate: '2026-1-8' }],
    ['请选择报告类型。', { periodType: undefined }, 'REPORT'],
    ['', { periodType: undefined }],
    ['接收人不能重复。', { recipients: ['1', '2', '1'] }],
  ])('%s', (fault, change, kind = 'LOG') => {
    expect(validateContentDraft(kind, { ...draft, ...change } as ContentDraft)).toBe(fault);
  });
});

describe('the actions offered', () => {
  // These are the user's rights on the page; the flags in a row belong to the record, and writing
  // or reviewing needs both.
  const all = { canReview: true, canWrite: true };
  const none = { canReview: false, canWrite: false };
  const me = { name: '林若溪', userId: 'me' };
  const received = [me];
  it.each<[string, Partial<ContentRecord>, typeof all, string[]]>([
    ['a draft', { canEdit: true }, all, ['publish', 'delete']],
    ['a draft of a report', { canEdit: true, kind: 'REPORT' }, all, ['submit', 'delete']],
    ['a draft without the right to write', { canEdit: true }, none, []],
    ['an unread one, without any right', { recipients: received }, none, ['read']],
    ['one that is not published', { recipients: received, status: 'DRAFT' }, all, []],
    ['one that was read', { recipients: [{ ...me, readAt: '2026' }] }, all, []],
    ['one to review', { canReview: true, kind: 'REPORT', status: 'SUBMITTED' }, all, ['review']],
    ['one to review without the button', { canReview: true, status: 'SUBMITTED' }, none, []],
    ['one’s own, withdrawn', { ownerUserId: 'me', status: 'WITHDRAWN' }, all, ['reopen']],
    ['somebody else’s, withdrawn', { status: 'WITHDRAWN' }, all, []],
    ['a deleted one', { canRestore: true, status: 'DELETED' }, all, ['restore']],
  ])('%s', (_, change, rights, actions) => {
    // Flags that a row leaves out are undefined and count as false. The status stays `PUBLISHED`
    // unless changed, so the draft rows depend on `canEdit` alone.
    const record = { kind: 'LOG', recipients: [], status: 'PUBLISHED', ...change };
    // `toEqual` compares arrays in order, so the order of the buttons is checked too.
    expect(allowedContentActions(record as unknown as ContentRecord, 'me', rights)).toEqual(
      actions,
    );
  });
});

it.each([
  ['CREATE', '创建草稿'],
  [' review ', '批阅'],
  ['系统归档', '系统归档'],
  ['ARCHIVE', '其他操作'],
  ['归档v2', '其他操作'],
  ['', '其他操作'],
])('names what was done: %s', (action, label) => {
  expect(contentAuditActionLabel(action)).toBe(label);
});
