import type { RouteLocationNormalizedLoaded } from 'vue-router';

import { matchesKeyword } from '@/shared/search-text';

import type { AccessMenu } from '../types';

/** A page of the menu with the names of the groups it lies in. */
interface MenuPage {
  groups: string[];
  icon?: string;
  name: string;
  path: string;
}

/** The way from the top of the menu down to a path; empty when no entry has it. */
function menuTrail(menus: readonly AccessMenu[], path: string): AccessMenu[] {
  for (const menu of menus) {
    if (menu.path === path) return [menu];
    const below = menuTrail(menu.children ?? [], path);
    if (below.length > 0) return [menu, ...below];
  }
  return [];
}

/** Where the menu stands for a page: a page without an entry belongs to the one that grants it. */
export function currentTrail(
  menus: readonly AccessMenu[],
  route: Pick<RouteLocationNormalizedLoaded, 'meta' | 'path'>,
): AccessMenu[] {
  const trail = menuTrail(menus, route.path);
  if (trail.length > 0 || !route.meta.paliskMenuPath) return trail;
  return menuTrail(menus, route.meta.paliskMenuPath);
}

export function menuPages(menus: readonly AccessMenu[], groups: string[] = []): MenuPage[] {
  return menus.flatMap((menu) =>
    menu.children
      ? menuPages(menu.children, [...groups, menu.name])
      : [{ groups, icon: menu.icon, name: menu.name, path: menu.path }],
  );
}

/** What people look for by a name that the page does not bear. */
const CONTENTS: Readonly<Record<string, string>> = {
  '/agent/sales-intelligence': '沟通洞察 知识库 意向分级',
  '/bi/reports': '报表 业绩 目标 排行榜 完成率',
  '/hr/attendance': '打卡',
  '/hr/payroll': '工资 五险一金',
  '/office/directory': '通讯录',
  '/office/reports': '日报 周报 月报',
  '/sales/commercial': '合同 回款 报价 订单',
  '/sales/customer-operations': '领取 移交 共享 合并',
  '/sales/workbench': '待办',
  '/settings/business': '自定义字段 编号 字典 自动公海 数据治理',
};

/** Pages that hold every word of the search; those whose own name does come first. */
export function searchMenu(pages: readonly MenuPage[], search: string): MenuPage[] {
  const words = search.split(/\s+/);
  const holds = (text: string) => words.every((word) => matchesKeyword([text], word));
  const found = pages.filter(({ groups, name, path }) =>
    holds([...groups, name, CONTENTS[path]].join(' ')),
  );
  return [
    ...found.filter((page) => holds(page.name)),
    ...found.filter((page) => !holds(page.name)),
  ];
}
