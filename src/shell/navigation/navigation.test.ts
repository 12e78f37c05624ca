/*
 * Builds small route trees, runs them through authorizedPages and buildMobileNavigation, and
 * checks the resulting tabs, feature groups and back steps. The planning functions get plain
 * values in place of a router, so no component is mounted.
 */
import { describe, expect, it } from 'vitest';

import type { CrmRoute } from '@/framework/types';

import {
  entryRootLocation,
  planBack,
  planEntrySwitch,
  planOpen,
  resolveMobileParent,
} from '../back-planner';
import {
  authorizedPages,
  buildMobileNavigation,
  filterFeatureGroups,
  mobileFeatureGroups,
} from './index';

const view = {};

/**
 * A title in meta overrides the name used as default.
 */
function page(name: string, path: string, meta: CrmRoute['meta'] = {}): CrmRoute {
  return { component: view, meta: { title: name, ...meta }, name, path };
}

/**
 * Added to each navigation. All three are hidden, yet MobileMine still gets its tab, because that
 * entry is alwaysShown.
 */
const own = [
  page('MobileMine', '/mobile/mine', { hideInMenu: true, title: '我的' }),
  page('MobileAllFeatures', '/mobile/features', { hideInMenu: true, title: '全部功能' }),
  page('Profile', '/profile', { hideInMenu: true }),
];

/**
 * Has no component, so it yields no page itself and only lends its title to the children.
 */
function group(title: string, ...children: CrmRoute[]): CrmRoute {
  return { children, meta: { title }, name: `Group${title}`, path: `/${title}` };
}

/**
 * Customers stand before leads here, the reverse of the entry definition, which lets the chip
 * order be told apart. SalesVisits is in no definition.
 */
const sales = group(
  '销售管理',
  page('SalesCustomers', '/sales/customers', { title: '客户' }),
  page('SalesLeads', '/sales/leads', { title: '线索' }),
  page('SalesLeadDetail', '/sales/leads/detail', {
    hideInMenu: true,
    paliskMenuPath: '/sales/leads',
  }),
  page('SalesVisits', '/sales/visits', { title: '客户回访' }),
);
const home = page('Overview', '/overview', { title: '今日经营' });

const navigationOf = (...routes: CrmRoute[]) =>
  buildMobileNavigation(authorizedPages([...routes, ...own]));

describe('entries', () => {
  it('shows the tabs that hold a granted page, chips in menu order', () => {
    const navigation = navigationOf(sales);
    expect(navigation.entries.map((entry) => entry.key)).toEqual(['customer', 'mine']);
    expect(navigation.entry('customer')?.pages.map((entry) => entry.chip)).toEqual([
      '客户',
      '线索',
    ]);
    // Inherited through paliskMenuPath; belonging to a tab does not make a page its root.
    expect(navigation.entryOf('SalesLeadDetail')).toBe('customer');
    expect(navigation.isEntryRoot('SalesLeadDetail')).toBe(false);
    expect(navigation.entryOf('Profile')).toBe('mine');
  });

  it('has no tab bar for a user without features; all features are the root', () => {
    // Only the personal tab is left, one fewer than the bar needs.
    const navigation = navigationOf();
    expect(navigation.tabbarVisible).toBe(false);
    expect(navigation.isEntryRoot('MobileAllFeatures')).toBe(true);
    expect(navigation.isEntryRoot('MobileMine')).toBe(false);
    expect(resolveMobileParent(navigation, 'MobileMine')?.name).toBe('MobileAllFeatures');
  });

  it('gives the reminder pages one chip, the first in menu order', () => {
    // The definition names these two in the opposite order, so the surviving chip shows that the
    // menu decides.
    const navigation = navigationOf(
      page('OfficeEventReminders', '/office/event-reminders'),
      page('PersonalOfficeReminders', '/office/reminders'),
    );
    expect(navigation.entry('message')?.pages).toMatchObject([
      { chip: '通知', name: 'OfficeEventReminders' },
    ]);
    expect(navigation.entryOf('PersonalOfficeReminders')).toBe('message');
    expect(navigation.isEntryRoot('PersonalOfficeReminders')).toBe(false);
  });

  it('lists visible pages by menu group and finds them by title', () => {
    // Overview and Loose have no group above them and share the fallback title. Its group comes
    // first because Overview does, although Loose is added last. The hidden lead detail is not
    // counted among the three sales pages.
    const groups = mobileFeatureGroups(navigationOf(home, sales, page('Loose', '/loose')));
    expect(groups.map(({ items, title }) => [title, items.length])).toEqual([
      ['其他功能', 2],
      ['销售管理', 3],
    ]);
    // A page of no tab has an empty label.
    expect(groups[1]?.items[2]).toMatchObject({ entryLabel: '', title: '客户回访' });
    // The spaces around the keyword do not matter. The fallback group has no matching title and is
    // gone.
    expect(filterFeatureGroups(groups, ' 客户 ')).toMatchObject([
      { items: [{ entryLabel: '客户', title: '客户' }, { title: '客户回访' }] },
    ]);
  });
});

describe('back', () => {
  const navigation = navigationOf(home, sales);
  // The current path is built from the name, so a history entry of /current/Profile means the page
  // itself.
  const back = (name: string, historyBack: unknown, remembered = '') =>
    planBack({
      currentFullPath: `/current/${name}`,
      historyBack,
      name,
      navigation,
      remembered: () => remembered,
      // Drops the query before the lookup: /sales/leads?stage=1 gives SalesLeads, while
      // /auth/login gives nothing.
      resolveName: (location) => navigation.pageByPath(location.split('?')[0])?.name,
    });

  it.each([
    ['the page before it', 'SalesLeadDetail', '/sales/leads?stage=1', '', 'history', 'SalesLeads'],
    ['its menu page when opened directly', 'SalesLeadDetail', null, '', 'replace', 'SalesLeads'],
    ['its parent after a reload', 'Profile', '/current/Profile', '', 'replace', 'MobileMine'],
    ['its parent after the sign-in page', 'Profile', '/auth/login', '', 'replace', 'MobileMine'],
    ['all features from a page of no tab', 'SalesVisits', null, '', 'replace', 'MobileAllFeatures'],
  ])('leads to %s', (_case, name, historyBack, remembered, kind, targetName) => {
    expect(back(name, historyBack, remembered)).toMatchObject({ kind, targetName });
  });

  it('returns to the list as the user left it', () => {
    expect(back('SalesLeadDetail', null, '/sales/leads?stage=1')).toMatchObject({
      location: '/sales/leads?stage=1',
    });
    // The remembered location belongs to another page than the parent, so the parent's plain path
    // is used.
    expect(back('SalesLeadDetail', null, '/sales/customers')).toMatchObject({
      location: '/sales/leads',
    });
    // A tab's root has no step back, even with a page before it in the history.
    expect(back('SalesLeads', '/overview')).toEqual({ kind: 'none' });
  });

  it('replaces between tabs so that home stays one step below', () => {
    // The history entry is always home's path, which is why going from customer to home is a real
    // step back.
    const open = (from: 'customer' | 'home' | undefined, to: 'customer' | 'home' | 'mine') =>
      planEntrySwitch({
        from,
        historyBack: '/overview',
        location: entryRootLocation(navigation, to),
        to,
      }).kind;
    expect([
      open('home', 'customer'),
      open('customer', 'mine'),
      open('customer', 'home'),
      open('customer', 'customer'),
      open(undefined, 'customer'),
    ]).toEqual(['push', 'replace', 'back', 'scroll-top', 'push']);
  });

  it('opens pages at most three deep', () => {
    // The third page is still pushed; from depth 3 on, the next one replaces it and the depth
    // stays 3.
    expect(planOpen({ crmMobileDepth: 2 }, false)).toEqual({ depth: 3, replace: false });
    expect(planOpen({ crmMobileDepth: 3 }, false)).toEqual({ depth: 3, replace: true });
    // A fractional depth is not counted on: 2.5 leads to 2, not to 3.5.
    expect(planOpen({ crmMobileDepth: 2.5 }, false)).toEqual({ depth: 2, replace: false });
    expect(planOpen(null, true)).toEqual({ depth: 1, replace: false });
  });
});
