import type { Locator, Page } from '@playwright/test';

type Words = RegExp | string;

// Things that journeys look for, named as users would.

export const button = (page: Page, name: Words) => page.getByRole('button', { exact: true, name });
export const dialog = (page: Page, title: Words) => page.getByRole('dialog', { name: title });
export const field = (page: Page, name: Words) => page.getByRole('textbox', { name });
export const row = (page: Page, text: Words) => page.getByRole('row').filter({ hasText: text });
/** What the header of a phone screen is called */
export const title = (page: Page, name: Words) =>
  page.getByRole('banner').getByRole('heading', { exact: true, name });
export const tab = (page: Page, name: Words) => page.getByRole('tab', { exact: true, name });

/** A date with its time, typed into the field of a desktop form. */
export async function typeTime(page: Page, label: string, time: string) {
  await field(page, label).click();
  await field(page, label).fill(time);
  await field(page, label).press('Escape');
}

/** One of the steps behind "更多" in a row. */
export const act = (page: Page, record: Words, action: string) =>
  fromMore(row(page, record), action);

/** The same at another place; of several the first counts. */
export async function fromMore(place: Locator, action: string) {
  await place.getByRole('button', { exact: true, name: '更多' }).first().click();
  await place.page().getByRole('menuitem', { name: action }).click();
}

/** The first number that is no amount */
export async function countIn(place: Locator): Promise<number> {
  const words = (await place.getAttribute('aria-label')) ?? (await place.innerText());
  return Number(/\d+/.exec(words.replace(/[\d,]+\.\d\d/g, ''))?.[0]);
}
