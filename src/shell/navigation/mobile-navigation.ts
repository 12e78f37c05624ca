/*
 * Sorts the user's pages into tabs and answers which tab a page belongs to. Tabs claim their chips
 * first, then their secondary and merged pages; hidden pages inherit a tab last, because they look
 * up what the tabs have claimed. The lookups returned at the end read the maps filled here.
 */
import type { AuthorizedPage } from './authorized-pages';
import {
  MOBILE_ENTRY_DEFINITIONS,
  MOBILE_FEATURES_ROUTE_NAME,
  type MobileEntryDefinition,
  type MobileEntryKey,
} from './entry-definitions';

interface MobileEntryPage {
  chip: string;
  name: string;
  path: string;
  title: string;
}

/** One tab of the bottom bar with the pages shown as its chips. */
export interface MobileEntry extends Pick<
  MobileEntryDefinition,
  'badge' | 'icon' | 'key' | 'label'
> {
  pages: MobileEntryPage[];
}

export interface MobileNavigation {
  entries: MobileEntry[];
  entry: (key: string | undefined) => MobileEntry | undefined;
  /** The entry that a route belongs to. */
  entryOf: (name: string | undefined) => MobileEntryKey | undefined;
  isEntryRoot: (name: string | undefined) => boolean;
  page: (name: string | undefined) => AuthorizedPage | undefined;
  pageByPath: (path: string | undefined) => AuthorizedPage | undefined;
  pages: readonly AuthorizedPage[];
  tabbarVisible: boolean;
}

export function buildMobileNavigation(
  pages: readonly AuthorizedPage[],
  definitions: readonly MobileEntryDefinition[] = MOBILE_ENTRY_DEFINITIONS,
): MobileNavigation {
  const byName = firstByKey(pages, (page) => page.name);
  const byPath = firstByKey(pages, (page) => page.path);
  // Names of the pages that are chips; owner below also holds pages that merely belong to a tab.
  const placed = new Set<string>();
  const owner = new Map<string, MobileEntryKey>();
  const entries: MobileEntry[] = [];

  for (const definition of definitions) {
    const { mergedAway, shown } = collectPages(definition, pages, placed);
    // A tab without chips is dropped before its secondary pages are assigned, so those stay
    // without an owner here.
    if (shown.length === 0) continue;
    const { badge, icon, key, label } = definition;
    entries.push({ badge, icon, key, label, pages: shown });
    for (const page of shown) {
      placed.add(page.name);
      owner.set(page.name, key);
    }
    // Needs a page the user has, and does not take it from a tab that already owns it.
    for (const name of [...(definition.secondaryRoutes ?? []), ...mergedAway]) {
      if (byName.has(name) && !owner.has(name)) owner.set(name, key);
    }
  }

  // A hidden page follows the menu page that granted it, if that one is a chip: with menuPath
  // /sales/leads a detail page joins the tab of the leads page. Visible pages without a tab stay
  // without one.
  for (const page of pages) {
    if (owner.has(page.name) || !page.hidden || !page.menuPath) continue;
    const menuPage = byPath.get(page.menuPath);
    const key = menuPage && placed.has(menuPage.name) ? owner.get(menuPage.name) : undefined;
    if (key) owner.set(page.name, key);
  }

  // A single tab leaves nothing to switch to. Without the bar, the page of all features becomes
  // the only root.
  const tabbarVisible = entries.length >= 2;
  return {
    entries,
    entry: (key) => entries.find((entry) => entry.key === key),
    entryOf: (name) => (name ? owner.get(name) : undefined),
    isEntryRoot: (name) => {
      if (!name) return false;
      if (tabbarVisible) return placed.has(name);
      return name === MOBILE_FEATURES_ROUTE_NAME && byName.has(name);
    },
    page: (name) => (name ? byName.get(name) : undefined),
    pageByPath: (path) => (path ? byPath.get(path) : undefined),
    pages,
    tabbarVisible,
  };
}

function collectPages(
  definition: MobileEntryDefinition,
  pages: readonly AuthorizedPage[],
  placed: ReadonlySet<string>,
): { mergedAway: string[]; shown: MobileEntryPage[] } {
  const shown: MobileEntryPage[] = [];
  const mergedAway: string[] = [];
  const usedMergeKeys = new Set<string>();
  // Walks the pages rather than the definition's routes, which puts the chips in menu order.
  for (const page of pages) {
    const route = definition.routes.find((entry) => entry.name === page.name);
    if (!route || placed.has(page.name) || (page.hidden && !definition.alwaysShown)) continue;
    if (route.mergeKey) {
      if (usedMergeKeys.has(route.mergeKey)) {
        mergedAway.push(page.name);
        continue;
      }
      usedMergeKeys.add(route.mergeKey);
    }
    const { name, path, title } = page;
    shown.push({ chip: route.chip ?? title, name, path, title });
  }
  return { mergedAway, shown };
}

/**
 * The first page wins for a repeated name or path, so a later duplicate cannot replace it.
 */
function firstByKey(
  pages: readonly AuthorizedPage[],
  keyOf: (page: AuthorizedPage) => string,
): Map<string, AuthorizedPage> {
  const index = new Map<string, AuthorizedPage>();
  for (const page of pages) {
    if (!index.has(keyOf(page))) index.set(keyOf(page), page);
  }
  return index;
}
