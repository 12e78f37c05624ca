import type { Page } from '@playwright/test';

import { expect } from './fixtures';
import { button, countIn, tab } from './questions';

/** A figure of a home page, which leads to its list */
export const figure = (page: Page, name: string) =>
  page.getByRole('link', { name: new RegExp(`^${name}`) }).first();

/** The home page of one salesperson, on the desk and in the pocket. */
export function homesOf(desk: Page, pocket: Page) {
  const names = {
    customers: ['合作中客户', '合作中客户'],
    leads: ['待跟进线索', '待跟进线索'],
    open: ['在途商机金额', '进行中商机'],
    won: ['已赢单商机', '已赢单商机'],
  } as const;
  const known = { customers: 0, leads: 0, open: 0, won: 0 };
  const keys = Object.keys(names) as (keyof typeof names)[];

  /** What both show, once they agree */
  async function show(changes: Partial<typeof known> = {}) {
    await tab(desk, '今日经营').click();
    await button(desk, '刷新总览').click();
    await homeOf(pocket);
    for (const key of keys) {
      const [onDesk, onPhone] = names[key];
      const wanted = known[key] + (changes[key] ?? 0);
      await expect.poll(() => countIn(figure(desk, onDesk)), key).toBe(wanted);
      await expect.poll(() => countIn(figure(pocket, onPhone)), key).toBe(wanted);
      known[key] = wanted;
    }
  }

  async function begin() {
    await desk.goto('/#/overview');
    await pocket.goto('/#/overview');
    for (const key of keys) known[key] = await countIn(figure(pocket, names[key][1]));
    await show();
  }

  return { begin, show };
}

/** The home page on a phone, with what changed meanwhile */
export async function homeOf(pocket: Page) {
  await pocket.goto('/#/overview');
  await button(pocket, '更多操作').click();
  await pocket.getByRole('menuitem', { name: '刷新' }).click();
}
