import { ref, shallowRef } from 'vue';

import { requestClient } from '@/api/request';
import type { CrmRequestConfig } from '@/api/request';

export const CRM_APPLICATION_CODE = 'CORVANE_CRM';

/** One granted menu. Its path opens a page, or is that of a pure group. */
export interface NavigationMenu {
  children?: NavigationMenu[];
  icon?: string;
  id: number | string;
  name: string;
  path: string;
  sort: number;
}

/** What the signed-in user may use, as the gateway tells it. */
export interface NavigationSnapshot {
  applicationCode: string;
  applicationName?: string;
  /** Every granted button code. */
  buttons: string[];
  buttonsByPath: Record<string, string[]>;
  menus: NavigationMenu[];
  paths: string[];
}

/** Hidden pages without a menu entry of their own, and the menu path that grants each. */
export const MENU_ALIAS_PATHS: ReadonlyMap<string, string> = new Map([
  ['/sales/marketing-submissions', '/sales/marketing'],
  ['/office/business-schedule', '/office/calendar'],
  ['/office/visit-schedule', '/sales/visits'],
]);

export const navigationSnapshot = shallowRef<NavigationSnapshot | null>(null);
/** Why access could not be built; empty while all is well. */
export const navigationFailure = ref('');

export function getNavigationApi(config?: CrmRequestConfig): Promise<NavigationSnapshot> {
  return requestClient.get<NavigationSnapshot>('/v1/navigation', config);
}

export function clearNavigation(): void {
  navigationSnapshot.value = null;
  navigationFailure.value = '';
}
