/*
 * Describes the tabs as data and derives the kept-alive route names from the same table. The order
 * of the tabs counts, since buildMobileNavigation goes through them in turn and an earlier tab
 * claims a page first. The order of routes within a tab does not: its chips follow the order of
 * the user's pages.
 */
import type { MobileIconName } from '@/components/mobile/icons/icon-paths';

export type MobileEntryKey = 'customer' | 'home' | 'message' | 'mine' | 'todo';
type MobileBadgeKind = 'message' | 'todo';

interface MobileEntryRoute {
  /**
   * Without it the chip shows the page's own title, as for the three home pages.
   */
  chip?: string;
  keepAlive?: boolean;
  /** Of the pages that share a key, only the first one gets a chip. */
  mergeKey?: string;
  name: string;
}

/**
 * A tab appears only if at least one of its routes is among the user's pages; secondary routes
 * alone do not bring it up.
 */
export interface MobileEntryDefinition {
  /** Hidden pages of this entry still count. */
  alwaysShown?: boolean;
  badge?: MobileBadgeKind;
  icon: MobileIconName;
  key: MobileEntryKey;
  label: string;
  routes: readonly MobileEntryRoute[];
  /** Pages that belong to the entry without being one of its chips. */
  secondaryRoutes?: readonly string[];
}

export const MOBILE_MINE_ROUTE_NAME = 'MobileMine';
export const MOBILE_FEATURES_ROUTE_NAME = 'MobileAllFeatures';
export const MOBILE_NOTICE_MERGE_KEY = 'notice';

function keptRoute(name: string, chip?: string): MobileEntryRoute {
  return { chip, keepAlive: true, name };
}

/**
 * The shared merge key leaves one notice chip, whichever of these pages comes first in the menu.
 * The others still belong to the tab.
 */
function noticeRoute(name: string): MobileEntryRoute {
  return { ...keptRoute(name, '通知'), mergeKey: MOBILE_NOTICE_MERGE_KEY };
}

export const MOBILE_ENTRY_DEFINITIONS: readonly MobileEntryDefinition[] = [
  {
    icon: 'home',
    key: 'home',
    label: '工作台',
    routes: [keptRoute('Overview'), keptRoute('SalesWorkbench'), keptRoute('BiReports')],
    secondaryRoutes: ['MobileSearch'],
  },
  {
    icon: 'users',
    key: 'customer',
    label: '客户',
    routes: [
      keptRoute('SalesLeads', '线索'),
      keptRoute('SalesCustomers', '客户'),
      keptRoute('SalesContacts', '联系人'),
      keptRoute('SalesOpportunities', '商机'),
      keptRoute('SalesFollowUps', '跟进动态'),
      keptRoute('SalesCustomerOperations', '公海'),
      keptRoute('SalesCommercial', '交易'),
    ],
  },
  {
    badge: 'todo',
    icon: 'todo',
    key: 'todo',
    label: '待办',
    routes: [
      keptRoute('OfficeApprovals', '审批'),
      keptRoute('PersonalOfficeTasks', '任务'),
      keptRoute('PersonalOfficeCalendar', '日程'),
      keptRoute('OfficeBusinessNodes', '业务日程'),
    ],
  },
  {
    badge: 'message',
    icon: 'message',
    key: 'message',
    label: '消息',
    routes: [
      noticeRoute('SalesReminders'),
      noticeRoute('PersonalOfficeReminders'),
      noticeRoute('OfficeEventReminders'),
      keptRoute('ChannelConversations', '沟通台'),
    ],
  },
  {
    alwaysShown: true,
    icon: 'user',
    key: 'mine',
    label: '我的',
    routes: [{ name: MOBILE_MINE_ROUTE_NAME }],
    secondaryRoutes: [MOBILE_FEATURES_ROUTE_NAME, 'Profile'],
  },
];

/** Names of the routes that stay alive while the user is elsewhere. */
export function mobileKeepAliveRoots(
  definitions: readonly MobileEntryDefinition[] = MOBILE_ENTRY_DEFINITIONS,
): Set<string> {
  // Secondary routes are left out, and so is MobileMine, which does not set keepAlive. The default
  // table gives 3 + 7 + 4 + 4 = 18 names.
  return new Set(
    definitions.flatMap((entry) =>
      entry.routes.filter((route) => route.keepAlive).map((route) => route.name),
    ),
  );
}
