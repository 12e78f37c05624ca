import { expect, it } from 'vitest';

import type { ColleagueEntry } from '@/api/office/office-content';
import { conditionChips } from '@/records/mobile/list';

import { directoryDepartmentOptions, matchDirectoryEntry } from '../directory-entries';
import { defaultDirectoryFilters, directoryConditions } from './directory-cards';
import type { DirectoryFilters } from './directory-cards';

const entry: ColleagueEntry = {
  departmentId: 'd1',
  departmentName: 'IT支持部',
  displayName: '林若溪',
  followed: false,
  userId: '1',
};

it.each<[boolean, Partial<DirectoryFilters>, string]>([
  [true, {}, ' it支 '],
  [true, { department: 'd1' }, '若溪'],
  [false, { department: 'd2' }, ''],
  [false, { scope: 'FOLLOWED' }, ''],
  [false, {}, '陈'],
])('finds colleagues by name, department and favourites: %s %j %j', (found, change, keyword) => {
  const filters = { ...defaultDirectoryFilters(), ...change };
  expect(matchDirectoryEntry(entry, filters, keyword)).toBe(found);
});

it('offers each department once, and names one that is gone', () => {
  const entries = [entry, { ...entry, departmentName: '信息部' }, { ...entry, departmentId: ' ' }];
  const departments = directoryDepartmentOptions(entries);
  expect(departments).toEqual([{ label: 'IT支持部', value: 'd1' }]);

  const chips = (filters: DirectoryFilters) =>
    conditionChips(directoryConditions(departments, filters.department), filters, []).map(
      ({ fullLabel, label }) => [label, fullLabel],
    );
  expect(chips({ department: 'd1', scope: 'FOLLOWED' })).toEqual([
    ['我关注的', '查看范围 我关注的'],
    ['部门：IT支持部', '部门 IT支持部'],
  ]);
  expect(chips({ department: 'd2', scope: 'ALL' })[0]?.[0]).toBe('部门：部门待核实');
});
