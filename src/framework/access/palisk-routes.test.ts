/*
 * Lays small menu trees over one fixed route table with paliskRoutes and checks which pages come
 * out, in what order and with what meta. The build helper wraps the menus in a grant, and outline
 * reduces the resulting tree to names, so order and nesting compare in one step. All tests share
 * the route table, so building a tree must leave it unchanged.
 */
import { describe, expect, it, vi } from 'vitest';

import type { CrmRoute } from '../types';
import type { NavigationMenu, NavigationSnapshot } from './navigation-grant';
import { allowedDestination, firstDestination, paliskRoutes } from './palisk-routes';

// The grant module imports the request client, so an empty one keeps the real one from loading.
vi.mock('@/api/request', () => ({ requestClient: {} }));

const component = { name: 'View' };
const page = (name: string, path: string, meta: CrmRoute['meta'] = {}): CrmRoute => ({
  component,
  meta: { title: name, ...meta },
  name,
  path,
});

const routes: CrmRoute[] = [
  page('Profile', '/profile', { hideInMenu: true, selfService: true }),
  {
    children: [
      page('Leads', '/sales/leads', { icon: 'lucide:contact', mobileDesktopSuggested: true }),
      page('Customers', '/sales/customers'),
      page('Marketing', '/sales/marketing'),
      page('Submissions', '/sales/marketing-submissions', { hideInMenu: true }),
      page('Definitions', '/office/definitions', { authority: ['admin'] }),
    ],
    name: 'Sales',
    path: '/sales',
  },
  page('Mine', '/mine', { selfService: true }),
];

/**
 * Ids keep counting from test to test, so a test that checks an id passes its own.
 */
let nextId = 1;
const menu = (path: string, more: Partial<NavigationMenu> = {}): NavigationMenu => ({
  id: nextId++,
  name: `菜单 ${path}`,
  path,
  sort: 10,
  ...more,
});
/**
 * Overrides are spread last, so they can replace even the application code.
 */
const build = (menus: NavigationMenu[], more: Partial<NavigationSnapshot> = {}) =>
  paliskRoutes(
    { applicationCode: 'CORVANE_CRM', buttons: [], buttonsByPath: {}, menus, paths: [], ...more },
    routes,
  );
const outline = (tree: readonly CrmRoute[]): unknown[] =>
  tree.map((route) =>
    route.children ? { [String(route.name)]: outline(route.children) } : route.name,
  );

describe('paliskRoutes', () => {
  it('opens nothing for another application, and only the own pages without menus', () => {
    expect(build([menu('/sales/leads')], { applicationCode: 'OTHER' })).toEqual([]);
    const tree = build([]);
    expect(outline(tree)).toEqual(['Profile', 'Mine']);
    expect(firstDestination(tree)).toBe('/profile');
    expect(firstDestination([])).toBe('');
  });

  it('orders menus by their sort and lets the first menu take a page', () => {
    const tree = build([
      menu('/sales/leads', { sort: 20 }),
      menu('/sales/customers'),
      menu('/office/definitions'),
      menu('/sales/customers', { children: [menu('/sales/marketing')], sort: 30 }),
      menu('/gone'),
    ]);
    // Customers and Definitions tie at 10 and keep the given order. The second customers menu
    // comes last at 30, finds its page taken and yields nothing, its child included; /gone has
    // neither a page nor children.
    expect(outline(tree)).toEqual(['Customers', 'Definitions', 'Leads', 'Profile', 'Mine']);
    expect(tree.map((route) => route.meta?.order).slice(0, 3)).toEqual([10, 10, 20]);
    expect(tree[1]?.meta).not.toHaveProperty('authority');
    expect(routes[1]?.children?.[4]?.meta?.authority).toEqual(['admin']);
  });

  it('makes groups of menus without a page and of pages with sub-menus', () => {
    const tree = build([
      menu('/sales', { children: [menu('/sales/leads', { icon: 'lucide:users' })], id: 'a/b c' }),
      menu('/sales/customers', { children: [menu('/sales/marketing')], icon: 'users', id: 7 }),
    ]);
    // Customers leads its own group because its menu has a sub-menu, and Submissions follows
    // Marketing as its companion. The slice cuts off the self-service pages at the end.
    expect(outline(tree).slice(0, 2)).toEqual([
      { 'CrmMenu_a/b c': ['Leads'] },
      { CrmMenu_7: ['Customers', 'Marketing', 'Submissions'] },
    ]);
    expect(tree[0]).toMatchObject({ meta: { title: '菜单 /sales' }, path: '/crm-menu/a%2Fb%20c' });
    expect(tree[0]?.children?.[0]?.meta).toMatchObject({
      icon: 'lucide:users',
      mobileDesktopSuggested: true,
      paliskMenuPath: '/sales/leads',
      title: '菜单 /sales/leads',
    });
    // An icon needs a prefix and a colon, so plain "users" is refused, and the page has none of
    // its own.
    expect(tree[1]?.meta?.icon).toBeUndefined();
    // A group has no component, so its path is no destination.
    expect(allowedDestination('/crm-menu/7', tree)).toBe(false);
    expect(allowedDestination('/sales/marketing', tree)).toBe(true);
  });

  it('adds the hidden companion page once, behind the menu that grants it', () => {
    // Both menus sort at 10, so Marketing is laid first and takes the companion; the second menu
    // then finds that page used.
    const companion = build([menu('/sales/marketing'), menu('/sales/marketing-submissions')]);
    expect(outline(companion)).toEqual(['Marketing', 'Submissions', 'Profile', 'Mine']);
    expect(companion[1]?.meta).toMatchObject({
      hideInMenu: true,
      paliskMenuPath: '/sales/marketing',
      title: 'Submissions',
    });
  });
});
