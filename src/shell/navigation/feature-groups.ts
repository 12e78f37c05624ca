/*
 * Turns the navigation into a titled list of its visible pages and narrows that list by a keyword.
 * Both functions build new groups and leave their input as it was.
 */
import { matchesKeyword } from '@/shared/search-text';

import type { MobileNavigation } from './mobile-navigation';

interface MobileFeatureItem {
  /** Label of the tab that the page belongs to; empty for the personal tab and for none. */
  entryLabel: string;
  name: string;
  path: string;
  title: string;
}

export interface MobileFeatureGroup {
  items: MobileFeatureItem[];
  title: string;
}

/** Every page shown in menus, by menu group. */
export function mobileFeatureGroups(
  navigation: MobileNavigation,
  fallbackTitle = '其他功能',
): MobileFeatureGroup[] {
  const groups = new Map<string, MobileFeatureItem[]>();
  for (const page of navigation.pages) {
    if (page.hidden) continue;
    const entry = navigation.entry(navigation.entryOf(page.name));
    const title = page.group || fallbackTitle;
    // Setting a known title again keeps its place in the map, so groups stand in the order of
    // their first page even when later pages join them.
    const items = groups.get(title) ?? [];
    groups.set(title, items);
    items.push({
      entryLabel: entry && entry.key !== 'mine' ? entry.label : '',
      name: page.name,
      path: page.path,
      title: page.title,
    });
  }
  return [...groups].map(([title, items]) => ({ items, title }));
}

export function filterFeatureGroups(
  groups: readonly MobileFeatureGroup[],
  keyword: string,
): MobileFeatureGroup[] {
  if (!keyword.trim()) return [...groups];
  // Only page titles are searched, not group titles; a group left without a match disappears.
  return groups
    .map((group) => ({
      ...group,
      items: group.items.filter((item) => matchesKeyword([item.title], keyword)),
    }))
    .filter((group) => group.items.length > 0);
}
