/*
 * Works out which data scope applies from the tiers a user holds and the one selected, and puts it
 * into queries, filter chips, options and hint texts. Most functions take the list from
 * userDataScopes, which runs from narrow to wide and always holds SELF; the widest tier is simply
 * its last entry, so that order must be kept. A selection goes through effectiveDataScope first,
 * and narrowedDataScope then drops it when it equals the widest tier and so restricts nothing.
 */
import type { DataScope } from '@/framework/types';

import { normalizeDataScope, normalizeDataScopes, normalizeScopeDepartments } from './data-scopes';

export type { DataScope } from '@/framework/types';

/** How the cockpit and overview services write a tier. */
export type ServerDataScope = 'DEPARTMENT' | 'SELF' | 'TENANT';

export interface DataScopeQuery {
  dataScope?: DataScope;
}

export interface DataScopeChip<F> {
  fullLabel: string;
  key: 'dataScope';
  label: string;
  remove: (filters: F) => F;
}

/**
 * The fields are unknown because they are normalized on every read; a missing user still gets SELF
 * and no departments.
 */
interface ScopedUser {
  dataScopes?: unknown;
  scopeDepartments?: unknown;
}

const DATA_SCOPE_LABELS: Readonly<Record<DataScope, string>> = Object.freeze({
  DEPT: '本部门（含下级）',
  SELF: '本人',
  TENANT: '本租户',
});

/** The tiers a user holds, from narrow to wide. */
export function userDataScopes(user: null | ScopedUser | undefined): DataScope[] {
  return normalizeDataScopes(user?.dataScopes);
}

export function userScopeDepartments(user: null | ScopedUser | undefined): string[] {
  return normalizeScopeDepartments(user?.scopeDepartments);
}

export function widestDataScope(tiers: readonly DataScope[]): DataScope {
  // An empty list falls back to the narrowest tier, never to a wider one.
  return tiers.at(-1) ?? 'SELF';
}

export function canChooseDataScope(tiers: readonly DataScope[]): boolean {
  return tiers.length > 1;
}

/** The chosen tier when the user holds it, else the widest. */
export function effectiveDataScope(selected: unknown, tiers: readonly DataScope[]): DataScope {
  // With SELF and DEPT held, "department" gives DEPT, and so does TENANT, which is not held and
  // yields to the widest.
  const tier = normalizeDataScope(selected);
  return tier && tiers.includes(tier) ? tier : widestDataScope(tiers);
}

/** Only a tier narrower than the widest is a condition. */
export function narrowedDataScope(
  selected: unknown,
  tiers: readonly DataScope[],
): DataScope | undefined {
  const tier = effectiveDataScope(selected, tiers);
  return tier === widestDataScope(tiers) ? undefined : tier;
}

export function dataScopeQuery(selected: unknown, tiers: readonly DataScope[]): DataScopeQuery {
  const dataScope = narrowedDataScope(selected, tiers);
  // The key is left out altogether when nothing is narrowed, so the result can be spread into a
  // query.
  return dataScope ? { dataScope } : {};
}

/** The filters fitted to the user's tiers, or null when they already fit. */
export function reconcileDataScopeFilter<F extends { dataScope?: unknown }>(
  filters: F,
  tiers: readonly DataScope[],
): F | null {
  const tier = narrowedDataScope(filters.dataScope, tiers);
  // The comparison is with the raw value, so another spelling counts as not fitting: with all
  // three tiers held, "department" is rewritten to DEPT, while TENANT, the widest, is removed.
  if (tier === filters.dataScope) return null;
  const fitted = { ...filters };
  delete fitted.dataScope;
  return tier ? { ...fitted, dataScope: tier } : fitted;
}

export function dataScopeChips<F extends { dataScope?: unknown }>(
  filters: F,
  tiers: readonly DataScope[],
): DataScopeChip<F>[] {
  const tier = narrowedDataScope(filters.dataScope, tiers);
  if (!tier) return [];
  const label = dataScopeLabel(tier, true);
  return [
    {
      fullLabel: `数据范围 ${label}`,
      key: 'dataScope',
      label: `范围：${label}`,
      // Works on the filters passed in at removal, so changes made since the chip was built are
      // kept.
      remove: (current) => ({ ...current, dataScope: undefined }),
    },
  ];
}

function dataScopeLabel(tier: DataScope, compact = false): string {
  return compact && tier === 'DEPT' ? '本部门' : DATA_SCOPE_LABELS[tier];
}

export function dataScopeOptions(
  tiers: readonly DataScope[],
  { compact = false }: { compact?: boolean } = {},
): { label: string; value: DataScope }[] {
  // The short department label is used only when all three tiers are on offer; with fewer, the
  // label keeps its note on sub-departments.
  const short = compact && tiers.length === 3;
  return tiers.map((tier) => ({ label: dataScopeLabel(tier, short), value: tier }));
}

export function toServerDataScope(tier: DataScope): ServerDataScope {
  return tier === 'DEPT' ? 'DEPARTMENT' : tier;
}

export function toServerDataScopes(tiers: readonly DataScope[]): ServerDataScope[] {
  return tiers.map(toServerDataScope);
}

/** The tier that a sales list entry asks for. */
export function dataScopeFromListEntry({ scope }: { scope: string }): DataScope | undefined {
  // Matches the service's spelling exactly; SELF and unknown scopes give no tier.
  if (scope === 'DEPARTMENT') return 'DEPT';
  return scope === 'TENANT' ? 'TENANT' : undefined;
}

export function summarizeDepartments(names: readonly string[]): string {
  // Up to three names are joined; with four, only the first is shown, followed by the count 4. No
  // names give an empty text, which the callers test for.
  return names.length > 3 ? `${names[0]}等 ${names.length} 个部门` : names.join('、');
}

export function deptScopeHint(tiers: readonly DataScope[], names: readonly string[]): string {
  if (!tiers.includes('DEPT')) return '';
  const summary = summarizeDepartments(names);
  return summary ? `本部门：${summary}（含下级部门）` : '本部门：所在部门及下级部门';
}

export function departmentLine(names: readonly string[]): string {
  const summary = summarizeDepartments(names);
  // An empty summary is returned as it is, so no label stands without names.
  return summary && `所在部门：${summary}`;
}

export function currentScopeText(
  selected: unknown,
  tiers: readonly DataScope[],
  names: readonly string[],
): string {
  // With a single tier there is nothing to choose, so no text is shown.
  if (!canChooseDataScope(tiers)) return '';
  const tier = effectiveDataScope(selected, tiers);
  if (tier !== 'DEPT') return `当前范围：${dataScopeLabel(tier)}`;
  const summary = summarizeDepartments(names);
  // The comma belongs to the summary and goes with it when no names are known.
  return `当前范围：本部门（${summary ? `${summary}，` : ''}含下级部门）`;
}
