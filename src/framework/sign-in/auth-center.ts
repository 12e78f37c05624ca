/*
 * Builds links to the account pages of the sign-in platform and recognises tenant administrators
 * by role name. The platform's origin comes from the authorize address, and a link that can't be
 * built or leads to another origin becomes an empty string.
 */
import { signInConfig } from '@/framework/runtime-config';
import { parseUrl } from '@/shared/parse-url';

type AccountPage = 'deletion' | 'password';

export function authorizeUrlOrDefault(value: unknown = signInConfig.authorizeUrl): string {
  return (typeof value === 'string' && value.trim()) || '/auth/oauth2/authorize';
}

/** Address of an account page of the sign-in platform, empty when it would leave the platform. */
export function accountCenterUrl(
  kind: AccountPage,
  options: { authorizeUrl?: string; origin?: string; path?: string; returnTo?: string } = {},
): string {
  const { origin = window.location.origin, returnTo } = options;
  try {
    // A relative authorize address, such as the default, makes the page's own origin the platform.
    const platform = new URL(options.authorizeUrl ?? authorizeUrlOrDefault(), origin);
    const path = options.path?.trim() || accountPagePath(kind);
    const page = new URL(path, platform.origin);
    // `path` may be a full address or start with `//`, which replaces the origin. The protocol is
    // tested too, because non-web addresses can share the origin `null`.
    if (!/^https?:$/.test(page.protocol) || page.origin !== platform.origin) return '';
    // A foreign return address is dropped, but the link still works.
    if (returnTo && isOwnAddress(returnTo, origin)) page.searchParams.set('redirect', returnTo);
    return page.href;
  } catch {
    return '';
  }
}

/** Whose screens may offer the administration of the tenant's own accounts. */
export function isTenantAdminRole(roles: readonly unknown[]): boolean {
  const names = new Set(['role_tenant_admin', 'tenant-admin', 'tenant_admin']);
  // Case is ignored, so `ROLE_TENANT_ADMIN` matches.
  return roles.some((role) => names.has(String(role).toLowerCase()));
}

function accountPagePath(kind: AccountPage): string {
  return `/auth/token/account/${kind === 'password' ? 'password' : 'deletion'}`;
}

function isOwnAddress(address: string, origin: string): boolean {
  const url = parseUrl(address);
  return url !== undefined && /^https?:$/.test(url.protocol) && url.origin === origin;
}
