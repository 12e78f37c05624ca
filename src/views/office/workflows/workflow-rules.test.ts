/*
 * Checks the rules for drafts and for paged members as plain function calls, with no page opened.
 * The refused drafts each change one field of a sound draft, so the reported place can be traced
 * to that change.
 */
import { expect, test } from 'vitest';

import type { WorkflowDirectoryMember } from '@/api/workflow/definitions';

import { mergeMemberPage } from './use-member-directory';
import { findDraftFault, moveNode, newDraft, newNode } from './workflow-rules';

/**
 * The cases with d2 and u9 fail because those ids are absent here.
 */
const known = {
  codes: new Set(['TRAVEL']),
  departments: new Set(['d1']),
  isNew: true,
  members: new Set(['u1', 'u2']),
};
/**
 * A function, so that each case gets nodes of its own. The spaces around the code show that it is
 * trimmed before it is checked.
 */
const sound = () => ({
  definitionCode: ' SEAL-1 ',
  name: '用印审批',
  nodes: [newNode('部门审批', 'u1'), newNode('印章核对', 'u2')],
  rootDepartmentId: 'd1',
});

// 'TRAVEL ' has a valid form and fails because it equals a known code once trimmed; 121 characters
// are one more than a name may have.
test.each([
  [{ definitionCode: 'A' }, 'definitionCode'],
  [{ definitionCode: '.AB' }, 'definitionCode'],
  [{ definitionCode: '流程' }, 'definitionCode'],
  [{ definitionCode: 'TRAVEL ' }, 'definitionCode'],
  [{ name: '  ' }, 'name'],
  [{ name: '名'.repeat(121) }, 'name'],
  [{ rootDepartmentId: 'd2' }, 'rootDepartmentId'],
  [{ nodes: [] }, 'nodes'],
  [{ nodes: [newNode('审批', 'u1'), newNode(' 审批 ', 'u2')] }, 'nodeName'],
  [{ nodes: [newNode('审批', 'u9')] }, 'approver'],
])('a draft with %j is refused at its %s', (changes, at) => {
  // A node's fault starts with its key, which is made anew each time, so only the end is compared.
  expect(findDraftFault({ ...sound(), ...changes }, known)?.at).toMatch(new RegExp(`${at}$`));
});

test('a sound draft passes; a changed one keeps its code, whatever it is', () => {
  expect(findDraftFault(sound(), known)).toBeUndefined();
  const old = { ...sound(), definitionCode: 'x' };
  expect(findDraftFault(old, { ...known, isNew: false })).toBeUndefined();
  expect(findDraftFault(old, known)?.at).toBe('definitionCode');
});

test('a copy has a code to choose and a name that fits; nodes move within the list', () => {
  const { definitionCode, nodes, rootDepartmentId } = sound();
  const rest = { id: '1', revision: 1, status: 'ACTIVE' as const, updatedAt: '' };
  const copy = newDraft(
    { ...rest, definitionCode, name: '名'.repeat(118), nodes, rootDepartmentId },
    true,
  );
  // The 118 characters and the four of the suffix make 122; the cut at 120 drops the last two, 本
  // and the closing bracket.
  expect(copy.definitionCode).toBe('');
  expect(copy.name).toMatch(/名（副$/);
  expect(copy.name).toHaveLength(120);
  const names = (from: number, to: number) =>
    moveNode(nodes, from, to).map(({ nodeName }) => nodeName);
  expect(names(0, 1)).toEqual(['印章核对', '部门审批']);
  expect(names(0, -1)).toEqual(['部门审批', '印章核对']);
  expect(names(1, 2)).toEqual(['部门审批', '印章核对']);
});

test('a page of members that does not follow the last one is refused whole', () => {
  const member = (userId: string): WorkflowDirectoryMember => ({
    departmentId: 'd1',
    displayName: userId,
    userId,
  });
  const records = [member('u2'), member('u3')];
  const held = [member('u1')];
  const merge = (page: object, cursor?: string) =>
    mergeMemberPage(held, { complete: false, records, ...page }, cursor);
  expect(merge({ nextCursor: 'u3' }, 'u1')).toHaveLength(3);
  expect(merge({ complete: true })).toHaveLength(3);
  // In order: unfinished without a cursor, a cursor other than the last member's id, finished yet
  // with a cursor, a member already held, unfinished without records, and a member with an empty
  // id.
  for (const page of [
    {},
    { nextCursor: 'u2' },
    { complete: true, nextCursor: 'u3' },
    { nextCursor: 'u1', records: [member('u1')] },
    { nextCursor: '', records: [] },
    { nextCursor: 'u3', records: [member(''), member('u3')] },
  ]) {
    expect(() => merge(page, 'u1'), JSON.stringify(page)).toThrow();
  }
});
