/*
 * Checks how colleagues are abbreviated to one character and which of them can be picked.
 */
import { expect, test } from 'vitest';

import { memberAvatarText, memberPickItems } from './member-picks';

test('a person is shown by the first whole character of the name', () => {
  // '𠮷' takes two UTF-16 units, so taking name[0] would yield half a character and fail here.
  const names = [' 林若溪', '𠮷野', '姓名暂不可用', '', undefined];
  expect(names.map(memberAvatarText)).toEqual(['林', '𠮷', '—', '—', '—']);
});

test('colleagues without an id or a name cannot be picked, nor the one left out', () => {
  const members = [
    { departmentName: ' 华东 ', displayName: ' 林若溪 ', userId: 'u1' },
    { displayName: '陈思远', userId: 'u2' },
    { displayName: ' ', userId: 'u3' },
    { displayName: '何静怡', userId: '' },
  ];
  expect(memberPickItems(members, 'u2')).toEqual([
    { avatar: '林', description: '华东', label: '林若溪', value: 'u1' },
  ]);
  // Without an exclusion u2 is the last one left, and it has no department.
  expect(memberPickItems(members).at(-1)?.description).toBe('部门暂不可用');
});
