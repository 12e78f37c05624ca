/*
 * Runs the directory's functions on one small list of accounts and staff: who is listed and in
 * which order, who shares a name, and what the filters leave over.
 */
import { expect, it } from 'vitest';

import {
  directoryDepartmentOptions,
  directoryEntries,
  emptyDirectoryQuery,
  hasNamesake,
  matchDirectoryEntry,
} from './directory-entries';

const at = (departmentId: string, departmentName: string) => ({ departmentId, departmentName });
const office = at('d1', 'IT支持部');
const member = (userId: string, displayName: string, followed = false) => ({
  ...office,
  displayName,
  followed,
  userId,
});

/**
 * The second member is named by the own id and the third by a blank, so both fall out. The staff
 * entry shares name and department with the first.
 */
const entries = directoryEntries(
  [member('1', '周明'), member('2', '2'), member('3', ' '), member('4', '陈思远', true)],
  [{ ...office, displayName: '周明', staffId: '1' }],
);
const found = (query: Partial<ReturnType<typeof emptyDirectoryQuery>>) =>
  entries
    .filter((entry) =>
      matchDirectoryEntry(entry, { ...emptyDirectoryQuery(), ...query }, query.keyword ?? ''),
    )
    .map(({ key }) => key);

it('lists named colleagues and staff without an account by name, an account first', () => {
  // 陈 sorts before 周. The two equal names keep the order in which they were joined, accounts
  // before staff, because sorting is stable.
  expect(found({})).toEqual(['account 4', 'account 1', 'staff 1']);
  expect(entries.map((entry) => hasNamesake(entry, entries))).toEqual([false, true, true]);
  expect(directoryDepartmentOptions(entries)).toEqual([{ label: 'IT支持部', value: 'd1' }]);
});

// The first keyword matches all three by department, in spite of its blanks and small letters.
it.each([
  [{ keyword: ' it支 ' }, 3],
  [{ keyword: '思远' }, 1],
  [{ scope: 'FOLLOWED' }, 1],
  [{ department: 'd2' }, 0],
])('finds by name, department and favourites: %j', (query, count) => {
  expect(found(query)).toHaveLength(count);
});
