import { hasMenuPermission } from './menu-permission';
import { navigationSnapshot } from './navigation-grant';

/** Whether a button of an office page is granted; no page borrows the buttons of another one. */
export function hasOfficeMenuButton(path: string, buttonCode: string): boolean {
  return hasMenuPermission(navigationSnapshot.value, path, buttonCode);
}
