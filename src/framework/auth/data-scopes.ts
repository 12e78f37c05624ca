import type { DataScope } from '../types';

const DATA_SCOPES: readonly DataScope[] = ['SELF', 'DEPT', 'TENANT'];
const MAX_DEPARTMENTS = 50;
const MAX_DEPARTMENT_LENGTH = 40;

/** Reads a tier as any of the services writes it. */
export function normalizeDataScope(value: unknown): DataScope | undefined {
  if (typeof value !== 'string') return undefined;
  const text = value.trim().toUpperCase();
  return DATA_SCOPES.find((scope) => scope === (text === 'DEPARTMENT' ? 'DEPT' : text));
}

/** The tiers from narrow to wide; everyone holds their own records. */
export function normalizeDataScopes(value: unknown): DataScope[] {
  const held = new Set(Array.isArray(value) ? value.map(normalizeDataScope) : []);
  return DATA_SCOPES.filter((scope) => scope === 'SELF' || held.has(scope));
}

/** Department names, given as plain texts or as objects with a name. */
export function normalizeScopeDepartments(value: unknown): string[] {
  if (!Array.isArray(value)) return [];
  const names = value.map(departmentName).filter(Boolean);
  return [...new Set(names)].slice(0, MAX_DEPARTMENTS);
}

function departmentName(entry: unknown): string {
  const name = typeof entry === 'object' && entry !== null && 'name' in entry ? entry.name : entry;
  return typeof name === 'string' ? name.trim().slice(0, MAX_DEPARTMENT_LENGTH) : '';
}
