import type { RouteRecordRaw } from 'vue-router';

export type DataScope = 'DEPT' | 'SELF' | 'TENANT';

/** The signed-in user as every screen sees it. */
export interface CrmUserInfo {
  avatar: string;
  dataScopes: DataScope[];
  desc: string;
  displayName: string;
  homePath: string;
  /** What records may call the user: they keep the name that was known when they were written. */
  knownNames?: string[];
  permissions: string[];
  realName: string;
  roleNames: string[];
  roles: (number | string)[];
  scopeDepartments: string[];
  tenantName: string;
  token: '';
  userId: string;
  username: string;
}

/** What a route says of itself; menu, tab bar, breadcrumb, guard and phone shell read it. */
interface CrmRouteMeta {
  affixTab?: boolean;
  authority?: string[];
  hideInBreadcrumb?: boolean;
  hideInMenu?: boolean;
  hideInTab?: boolean;
  icon?: string;
  ignoreAccess?: boolean;
  keepAlive?: boolean;
  loaded?: boolean;
  mobileDesktopSuggested?: boolean;
  order?: number;
  paliskMenuId?: number | string;
  paliskMenuPath?: string;
  selfService?: boolean;
  title?: string;
}

declare module 'vue-router' {
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type -- augments the router's own record
  interface RouteMeta extends CrmRouteMeta {}
}

export type CrmRoute = RouteRecordRaw;

/** One entry of the granted menu; a group has children and opens its first page. */
export interface AccessMenu {
  children?: AccessMenu[];
  icon?: string;
  name: string;
  order?: number;
  path: string;
}
