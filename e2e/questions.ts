import type { Page } from '@playwright/test';

type Words = RegExp | string;

// Things that journeys look for, named as users would.

export const button = (page: Page, name: Words) => page.getByRole('button', { exact: true, name });
export const dialog = (page: Page, title: Words) => page.getByRole('dialog', { name: title });
export const field = (page: Page, name: Words) => page.getByRole('textbox', { name });
export const row = (page: Page, text: Words) => page.getByRole('row').filter({ hasText: text });
export const tab = (page: Page, name: Words) => page.getByRole('tab', { exact: true, name });
