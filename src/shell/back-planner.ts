import {
  MOBILE_FEATURES_ROUTE_NAME,
  MOBILE_MINE_ROUTE_NAME,
  type AuthorizedPage,
  type MobileEntryKey,
  type MobileNavigation,
} from './navigation';

/** Key in the browser's history state: how many pages lie between this one and its tab root. */
export const MOBILE_DEPTH_STATE_KEY = 'crmMobileDepth';
const MOBILE_MAX_DEPTH = 3;

/** Gives the full path last shown as root of an entry. */
type RememberedRoots = (key: MobileEntryKey) => string | undefined;

export type BackPlan =
  | { kind: 'history'; targetName: string; title: string }
  | { kind: 'none' }
  | { kind: 'replace'; location: string; targetName: string; title: string };

export type EntrySwitchPlan =
  | { kind: 'back' }
  | { kind: 'none' }
  | { kind: 'push'; location: string }
  | { kind: 'replace'; location: string }
  | { kind: 'scroll-top' };

interface ParentTarget {
  location: string;
  name: string;
  title: string;
}

function pathOf(location: string): string {
  return location.split(/[#?]/, 1)[0] ?? '';
}

/** The location, when it still names a root of that entry. */
function validRememberedRoot(
  navigation: MobileNavigation,
  key: MobileEntryKey,
  location: string | undefined,
): string | undefined {
  if (!location) return undefined;
  const page = navigation.pageByPath(pathOf(location));
  if (!page || !navigation.isEntryRoot(page.name)) return undefined;
  return navigation.entryOf(page.name) === key ? location : undefined;
}

/** Where a tab opens: the address it was left at, else its first page. */
export function entryRootLocation(
  navigation: MobileNavigation,
  key: MobileEntryKey,
  remembered?: RememberedRoots,
): string | undefined {
  const entry = navigation.entry(key);
  if (!entry) return undefined;
  return validRememberedRoot(navigation, key, remembered?.(key)) ?? entry.pages[0]?.path;
}

export function resolveMobileParent(
  navigation: MobileNavigation,
  name: string | undefined,
  remembered?: RememberedRoots,
): ParentTarget | undefined {
  if (!name || navigation.isEntryRoot(name)) return undefined;
  const page = navigation.page(name);

  const menuPage = page?.hidden ? navigation.pageByPath(page.menuPath) : undefined;
  if (menuPage && menuPage.name !== name) {
    return targetOf(menuPage, rememberedMenuLocation(navigation, menuPage, remembered));
  }

  if (name === MOBILE_MINE_ROUTE_NAME) {
    return targetOf(navigation.page(MOBILE_FEATURES_ROUTE_NAME));
  }
  const key = navigation.entryOf(name);
  if (name === MOBILE_FEATURES_ROUTE_NAME || key === 'mine') {
    return targetOf(navigation.page(MOBILE_MINE_ROUTE_NAME));
  }

  const root = key && entryRootLocation(navigation, key, remembered);
  const rootPage = root ? navigation.pageByPath(pathOf(root)) : undefined;
  if (rootPage) return targetOf(rootPage, root);
  return targetOf(navigation.page(MOBILE_FEATURES_ROUTE_NAME));
}

/** The list page as the user left it, so that its filters survive the way back. */
function rememberedMenuLocation(
  navigation: MobileNavigation,
  menuPage: AuthorizedPage,
  remembered: RememberedRoots | undefined,
): string | undefined {
  const key = navigation.entryOf(menuPage.name);
  if (!key || !navigation.isEntryRoot(menuPage.name)) return undefined;
  const location = validRememberedRoot(navigation, key, remembered?.(key));
  return location && pathOf(location) === menuPage.path ? location : undefined;
}

function targetOf(page: AuthorizedPage, location?: string): ParentTarget;
function targetOf(page: AuthorizedPage | undefined, location?: string): ParentTarget | undefined;
function targetOf(page: AuthorizedPage | undefined, location?: string): ParentTarget | undefined {
  return page && { location: location ?? page.path, name: page.name, title: page.title };
}

interface BackPlanInput {
  currentFullPath: string;
  /** The previous location that the router keeps in the history state. */
  historyBack: unknown;
  name: string | undefined;
  navigation: MobileNavigation;
  remembered?: RememberedRoots;
  resolveName: (location: string) => string | undefined;
}

/** Where "back" leads: one history entry back when an allowed page lies there, else to the parent. */
export function planBack(input: BackPlanInput): BackPlan {
  const { currentFullPath, historyBack, name, navigation, remembered, resolveName } = input;
  if (!name || navigation.isEntryRoot(name)) return { kind: 'none' };
  if (
    typeof historyBack === 'string' &&
    historyBack.startsWith('/') &&
    historyBack !== currentFullPath
  ) {
    const previous = navigation.page(resolveName(historyBack));
    if (previous) return { kind: 'history', targetName: previous.name, title: previous.title };
  }
  const parent = resolveMobileParent(navigation, name, remembered);
  if (!parent) return { kind: 'none' };
  return {
    kind: 'replace',
    location: parent.location,
    targetName: parent.name,
    title: parent.title,
  };
}

interface EntrySwitchInput {
  /** Entry of the current tab root; none on an inner page. */
  from: MobileEntryKey | undefined;
  historyBack: unknown;
  /** Where the target tab opens. */
  location: string | undefined;
  to: MobileEntryKey;
}

/** A tap on a tab. */
export function planEntrySwitch(input: EntrySwitchInput): EntrySwitchPlan {
  const { from, historyBack, location, to } = input;
  if (from === to) return { kind: 'scroll-top' };
  if (!location) return { kind: 'none' };
  if (to === 'home') {
    return historyBack === location ? { kind: 'back' } : { kind: 'replace', location };
  }
  // Home stays below the other tabs, so that one back press leads there.
  return from === undefined || from === 'home'
    ? { kind: 'push', location }
    : { kind: 'replace', location };
}

/** Opening a given tab-root location, also one of the present tab. */
export function planEntryOpen(input: EntrySwitchInput): EntrySwitchPlan {
  const { from, location, to } = input;
  if (!location) return { kind: 'none' };
  return from === to ? { kind: 'replace', location } : planEntrySwitch(input);
}

function readMobileDepth(historyState: unknown, isRoot: boolean): number {
  const depth = (historyState as null | Record<string, unknown> | undefined)?.[
    MOBILE_DEPTH_STATE_KEY
  ];
  if (typeof depth === 'number' && Number.isSafeInteger(depth) && depth >= 0) return depth;
  return isRoot ? 0 : 1;
}

/** A page opens another one; beyond the greatest depth it takes its place in the history. */
export function planOpen(
  historyState: unknown,
  isRoot: boolean,
): { depth: number; replace: boolean } {
  const depth = readMobileDepth(historyState, isRoot);
  return depth >= MOBILE_MAX_DEPTH
    ? { depth, replace: true }
    : { depth: depth + 1, replace: false };
}
