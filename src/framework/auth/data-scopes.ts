import type { DataScope } from '@/framework/types';

const TIERS: readonly DataScope[] = ['SELF', 'DEPT', 'TENANT'];

export function normalizeDataScope(value: unknown): DataScope | undefined {
  const name = typeof value === 'string' ? value.trim().toUpperCase() : '';
  return TIERS.find((tier) => tier === (name === 'DEPARTMENT' ? 'DEPT' : name));
}

/** The tiers of a user, narrowest first; everybody has their own records. */
export function normalizeDataScopes(value: unknown): DataScope[] {
  const given = new Set(Array.isArray(value) ? value.map(normalizeDataScope) : []);
  return TIERS.filter((tier) => tier === 'SELF' || given.has(tier));
}

/** Department names, from the user centre's objects as well as from names already read. */
export function normalizeScopeDepartments(value: unknown): string[] {
  if (!Array.isArray(value)) return [];
  const names = value.map((entry: null | string | { name?: unknown }) => {
    const name = typeof entry === 'string' ? entry : entry?.name;
    return typeof name === 'string' ? name.trim().slice(0, 40) : '';
  });
  return [...new Set(names)].filter((name) => name !== '').slice(0, 50);
}
