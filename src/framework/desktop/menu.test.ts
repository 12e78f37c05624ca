/*
 * Checks how a route finds its place in the menu and how the search picks and orders pages, on a
 * small menu of one plain page and two groups.
 */
import { describe, expect, it } from 'vitest';

import type { AccessMenu } from '../types';
import { currentTrail, menuPages, searchMenu } from './menu';

const menus: AccessMenu[] = [
  { name: '今日经营', path: '/overview' },
  {
    children: [
      { name: '客户', path: '/sales/customers' },
      { name: '市场活动', path: '/sales/marketing' },
    ],
    name: '销售管理',
    path: '/crm-menu/2',
  },
  {
    children: [{ name: '我的客户日程', path: '/office/calendar' }],
    name: '办公',
    path: '/crm-menu/3',
  },
];

const names = (entries: { name: string }[]) => entries.map((entry) => entry.name);

describe('the granted menu', () => {
  // In turn: a page with its own entry, one that borrows the entry named in its meta, and one with
  // neither, whose trail is empty.
  it.each([
    ['/sales/customers', undefined, ['销售管理', '客户']],
    ['/sales/marketing-submissions', '/sales/marketing', ['销售管理', '市场活动']],
    ['/profile', undefined, []],
  ])('finds the place of %s', (path, paliskMenuPath, trail) => {
    expect(names(currentTrail(menus, { meta: { paliskMenuPath }, path }))).toEqual(trail);
  });

  it('is searched by the names of pages and groups, and by what stands on a page', () => {
    const pages = menuPages(menus);
    expect(names(searchMenu(pages, '客户'))).toEqual(['客户', '我的客户日程']);
    // The words may match in different places: the first is in the group's name, the second in the
    // page's own.
    expect(names(searchMenu(pages, '销售 活动'))).toEqual(['市场活动']);
    // A blank search filters nothing, so all four pages come back, without the groups.
    expect(names(searchMenu(pages, ' '))).toHaveLength(4);
    expect(searchMenu(pages, '合同')).toEqual([]);
    // Found by its path alone, through the extra words kept for it; neither name nor group holds
    // the search.
    const trade = { groups: [], name: '产品与交易', path: '/sales/commercial' };
    expect(names(searchMenu([...pages, trade], '合同'))).toEqual(['产品与交易']);
  });
});
