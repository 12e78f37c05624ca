import type { ColleagueEntry } from '@/api/office/office-content';
import type { ListCondition } from '@/records/mobile/list';
import type { RecordCard } from '@/records/mobile/list/record-card';
import { textOrDash } from '@/shared/display-format';

export interface DirectoryFilters {
  /** Colleagues are not asked for by the tiers of sales records. */
  dataScope?: never;
  /** Every one while empty */
  department: string;
  scope: 'ALL' | 'FOLLOWED';
}

type Options = readonly { label: string; value: string }[];

export const defaultDirectoryFilters = (): DirectoryFilters => ({ department: '', scope: 'ALL' });

/** What the directory can be asked for; a chosen department may be gone since. */
export function directoryConditions(
  departments: Options,
  chosen: string,
): ListCondition<DirectoryFilters>[] {
  const gone = chosen !== '' && !departments.some(({ value }) => value === chosen);
  const options = gone ? [...departments, { label: '部门待核实', value: chosen }] : departments;
  return [
    {
      key: 'scope',
      label: '查看范围',
      none: 'ALL',
      options: [
        { label: '全部有权员工', value: 'ALL' },
        { label: '我关注的', value: 'FOLLOWED' },
      ],
    },
    ...(options.length > 0
      ? [{ key: 'department' as const, label: '部门', options, prefix: '部门' }]
      : []),
  ];
}

export function directoryCard(entry: ColleagueEntry): RecordCard {
  return {
    fields: [{ label: '部门', value: textOrDash(entry.departmentName?.trim()) }],
    tags: entry.followed ? [{ label: '已关注', tone: 'brand' }] : [],
    title: entry.displayName?.trim() || '姓名暂不可用',
  };
}
