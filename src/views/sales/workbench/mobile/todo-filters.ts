/*
 * Reads to-do filters from a route query and turns filters into the request for one page of
 * to-dos. A value from a link counts only if it is a known type, an allowed scope or a listed
 * number of days; defaults fill the gaps.
 */
import type { LocationQuery } from 'vue-router';

import { isTodoType, SALES_TODO_TYPE_LABELS } from '@/api/sales/todo-rules';
import type { SalesTodoQuery, SalesTodoType } from '@/api/sales/todo-rules';
import { normalizeDataScope } from '@/framework/auth/data-scopes';
import type { DataScope } from '@/framework/types';

import { isTodoScopeAllowed, TODO_POOL_RISK_DAYS } from '../todo-scopes';

export type TodoFilters = Pick<SalesTodoQuery, 'horizonDays' | 'poolRiskDays' | 'scope' | 'type'>;

/**
 * The order of the label table is also the order in which groupTodosByType lists its groups.
 */
export const TODO_TYPE_KEYS = Object.keys(SALES_TODO_TYPE_LABELS) as SalesTodoType[];

export const TODO_HORIZON_OPTIONS: readonly { label: string; value: number }[] = Object.freeze([
  { label: '截至今日', value: 0 },
  { label: '未来 7 天', value: 7 },
  { label: '未来 30 天', value: 30 },
  { label: '未来 90 天', value: 90 },
]);

export const defaultTodoFilters = (): TodoFilters => ({
  horizonDays: 0,
  poolRiskDays: 7,
  scope: 'SELF',
  type: '',
});

export function todoHorizonLabel(days: number): string {
  // A number outside the options still gets a label: 15 becomes "未来 15 天".
  return TODO_HORIZON_OPTIONS.find(({ value }) => value === days)?.label ?? `未来 ${days} 天`;
}

/** The filters that a link asks for; nothing when it names none that the user may have. */
export function restoreTodoFilters(
  query: LocationQuery,
  tiers: readonly DataScope[],
): null | TodoFilters {
  // A repeated parameter arrives as an array and one without a value as null; both are treated as
  // absent.
  const text = (key: keyof TodoFilters) => {
    const value = query[key];
    return typeof value === 'string' ? value : '';
  };
  const days = (key: 'horizonDays' | 'poolRiskDays', known: readonly number[]) => {
    const value = text(key);
    // The empty string is ruled out first because Number('') is 0, which is a listed horizon: a
    // missing horizonDays would otherwise count as asked for.
    return value !== '' && known.includes(Number(value)) ? { [key]: Number(value) } : {};
  };
  const type = text('type');
  const scope = normalizeDataScope(text('scope'));
  const asked: Partial<TodoFilters> = {
    ...(isTodoType(type) && { type }),
    ...(isTodoScopeAllowed(scope, tiers) && { scope }),
    ...days(
      'horizonDays',
      TODO_HORIZON_OPTIONS.map(({ value }) => value),
    ),
    ...days('poolRiskDays', TODO_POOL_RISK_DAYS),
  };
  // Asking for a default still counts: horizonDays "0" gives an object, while an unlisted "15" on
  // its own gives null.
  return Object.keys(asked).length > 0 ? { ...defaultTodoFilters(), ...asked } : null;
}

export function buildTodoQuery(filters: TodoFilters, page: number, size: number): SalesTodoQuery {
  const { horizonDays, poolRiskDays, scope, type } = filters;
  return { horizonDays, keyword: '', page, poolRiskDays, scope, size, type };
}
