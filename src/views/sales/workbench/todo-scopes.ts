/*
 * Names the data scopes for to-dos, offers those the user may choose, and decides whether a given
 * scope is allowed. The options are filtered by that same check, so menu and check cannot
 * disagree.
 */
import type { DataScope } from '@/framework/types';

export const TODO_SCOPE_LABELS: Readonly<Record<DataScope, string>> = Object.freeze({
  SELF: '本人负责',
  DEPT: '本部门',
  TENANT: '本租户',
});

export const TODO_POOL_RISK_DAYS: readonly number[] = Object.freeze([1, 7, 14, 30, 90]);

interface TodoScopeOption {
  description: string;
  title: string;
  value: DataScope;
}

/** Whose to-dos the user may ask for. */
export function todoScopeOptions(
  tiers: readonly DataScope[],
  administrator: boolean,
): TodoScopeOption[] {
  const options: TodoScopeOption[] = [
    { description: '负责人是我的记录', title: '本人负责', value: 'SELF' },
    {
      description: '本部门（含下级部门）成员负责的销售待办，卡片显示负责人',
      title: '本部门（含下级）',
      value: 'DEPT',
    },
    {
      description: '本租户全部销售待办，卡片显示负责人',
      title: administrator ? '本租户（管理员）' : '本租户',
      value: 'TENANT',
    },
  ];
  return options.filter(({ value }) => isTodoScopeAllowed(value, tiers));
}

export function isTodoScopeAllowed(
  scope: null | string | undefined,
  tiers: readonly DataScope[],
): scope is DataScope {
  // SELF needs no tier. With tiers of just DEPT, DEPT passes and TENANT does not; null, undefined
  // and unknown text fail.
  return scope === 'SELF' || ((scope === 'DEPT' || scope === 'TENANT') && tiers.includes(scope));
}
