import { expect } from 'vitest';
import { page } from 'vitest/browser';

type Words = RegExp | string;

// Things that component tests look for, named as users would.

export const button = (name: Words) => page.getByRole('button', { exact: true, name });
export const dialog = (title?: Words) => page.getByRole('dialog', { name: title });
export const field = (label: Words) => page.getByLabelText(label);
export const row = (text: Words) => page.getByRole('row').filter({ hasText: text });
export const text = (words: Words) => page.getByText(words, { exact: true });

/** Chooses in a list that opens under its field. */
export async function choose(label: Words, option: string): Promise<void> {
  await page.getByRole('combobox', { name: label }).click();
  await page.getByTitle(option, { exact: true }).click();
}

/** Does an action of a row, also one behind "更多". */
export async function act(rowText: Words, action: string): Promise<void> {
  const actions = row(rowText).first().getByRole('button');
  await expect.element(actions.first()).toBeVisible();
  const own = actions.filter({ hasText: action });
  if (own.elements().length > 0) return own.click();
  await actions.filter({ hasText: '更多' }).click();
  await page.getByRole('menuitem', { name: action }).click();
}
