import { CRM_APPLICATION_CODE } from './navigation-grant';
import type { NavigationSnapshot } from './navigation-grant';

/** Whether exactly this page, and the button on it, is granted; no page opens another one here. */
export function hasMenuPermission(
  grant: NavigationSnapshot | null | undefined,
  menuPath: string,
  buttonCode?: string,
): boolean {
  if (grant?.applicationCode !== CRM_APPLICATION_CODE || !grant.paths.includes(menuPath)) {
    return false;
  }
  return !buttonCode || (grant.buttonsByPath[menuPath]?.includes(buttonCode) ?? false);
}
