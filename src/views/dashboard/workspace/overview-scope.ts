import { TODO_SCOPE_ORDER } from '@/api/sales/todo-rules';
import { summarizeDepartments } from '@/framework/auth/data-scope-tiers';
import type { DataScope } from '@/framework/types';

export const OVERVIEW_SCOPE_LABELS: Readonly<Record<DataScope, string>> = Object.freeze({
  SELF: '本人',
  DEPT: '本部门',
  TENANT: '本租户',
});

/** The label that a figure carries, with the departments that it counts. */
export function overviewScopeLabel(scope: DataScope, departments: readonly string[] = []): string {
  const names = scope === 'DEPT' ? summarizeDepartments(departments) : '';
  return OVERVIEW_SCOPE_LABELS[scope] + (names && `（${names}）`);
}

/** Whose figures the user may ask for. */
export function overviewScopeOptions(
  tiers: readonly DataScope[],
  departments: readonly string[] = [],
): { description: string; label: string; value: DataScope }[] {
  const names = summarizeDepartments(departments);
  const options = [
    { description: '我负责的记录', label: '本人', value: 'SELF' as const },
    {
      description: '本部门（含下级部门）成员负责的记录（部门经理及以上）',
      label: names ? `本部门：${names}` : '本部门',
      value: 'DEPT' as const,
    },
    { description: '本租户全部记录（租户管理员）', label: '本租户', value: 'TENANT' as const },
  ];
  return options.filter(({ value }) => value === 'SELF' || tiers.includes(value));
}

/** The scope that an answer holds for; none when it is wider than the one that was asked for. */
export function matchAnswerScope(chosen: DataScope, stated: unknown): DataScope | undefined {
  // Own records are picked out of whatever comes.
  if (chosen === 'SELF') return 'SELF';
  const scope = (Object.keys(TODO_SCOPE_ORDER) as DataScope[]).find((tier) => tier === stated);
  return scope && TODO_SCOPE_ORDER[scope] <= TODO_SCOPE_ORDER[chosen] ? scope : undefined;
}

export function overviewCaption(
  label: string,
  asOf: string,
  { count, kind }: { count?: number; kind?: string } = {},
): string {
  const parts = [count !== undefined && `${count} 个`, label, kind, asOf && `截至 ${asOf}`];
  return parts.filter(Boolean).join(' · ');
}
