import type { CrmUserInfo } from '@/framework/types';

export const IDENTITY_UNAVAILABLE = '暂不可用';

/** The signed-in user in the short texts of menus and personal pages. */
export interface UserIdentity {
  account: string;
  description: string;
  name: string;
  roles: string[];
  tenant: string;
}

export function describeUserIdentity(user: null | Partial<CrmUserInfo> | undefined): UserIdentity {
  const account = visibleIdentityValue(user?.username) || IDENTITY_UNAVAILABLE;
  const tenant = visibleIdentityValue(user?.tenantName) || IDENTITY_UNAVAILABLE;
  const roleNames = Array.isArray(user?.roleNames) ? user.roleNames : [];
  return {
    account,
    description: `账号：${account} · 租户：${tenant}`,
    name: visibleIdentityValue(user?.displayName) || IDENTITY_UNAVAILABLE,
    roles: [...new Set(roleNames.map(visibleIdentityValue))].filter((role) => role !== ''),
    tenant,
  };
}

/** Whether a record that gives no more than a name means this user, also since a new nickname. */
export function isNameOf(user: null | Partial<CrmUserInfo> | undefined, name: string): boolean {
  return name === user?.realName || Boolean(user?.knownNames?.includes(name));
}

/** The text, unless it is an id that says nothing to people. */
export function visibleIdentityValue(value: unknown): string {
  const text = typeof value === 'string' ? value.trim() : '';
  const uuid = /^[\da-f]{8}-?[\da-f]{4}-?[\da-f]{4}-?[\da-f]{4}-?[\da-f]{12}$/i;
  return uuid.test(text) || /^[\da-f]{24,}$/i.test(text) ? '' : text;
}

export function summarizeRoleNames(names: readonly string[]): string[] {
  if (names.length <= 3) return [...names];
  return [...names.slice(0, 2), `另有 ${names.length - 2} 个角色`];
}
