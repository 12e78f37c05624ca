import { CRM_APPLICATION_CODE, MENU_ALIAS_PATHS, navigationSnapshot } from './navigation-grant';

/** Whether the user may open a page. Only hides what is of no use: the gateway checks again. */
export function canAccessPath(path: string): boolean {
  const grant = navigationSnapshot.value;
  if (grant?.applicationCode !== CRM_APPLICATION_CODE) return false;
  return path === '/profile' || grant.paths.includes(grantingPath(path));
}

/** Whether a button code such as `CRM_TRADE_WRITE` is granted on a page. */
export function hasButtonGrant(path: string, buttonCode: string): boolean {
  if (!canAccessPath(path)) return false;
  return navigationSnapshot.value?.buttonsByPath[grantingPath(path)]?.includes(buttonCode) ?? false;
}

function grantingPath(path: string): string {
  return MENU_ALIAS_PATHS.get(path) ?? path;
}
