/*
 * Searches on a phone: one journey finds a customer, opens it and comes back, the other deals with
 * a group that fails and with the full list behind a group. The results stand in regions named
 * after their kind, and both tests look inside one region at a time. The text searched for has to
 * survive each step, so the search box is checked after coming back and after moving on to a list.
 */
import type { Page } from '@playwright/test';

import { expect, phone, test } from './fixtures';
import { button, title } from './questions';

test.use(phone);

/**
 * The exact name keeps a region whose longer name contains this one from matching.
 */
const group = (page: Page, name: string) => page.getByRole('region', { exact: true, name });

/**
 * Waits until the box has the focus by itself before typing, which also shows that the search has
 * opened.
 */
async function look(page: Page, name: string) {
  await button(page, '搜索').first().click();
  await expect(page.getByRole('searchbox')).toBeFocused();
  await page.getByRole('searchbox').fill(name);
  await page.keyboard.press('Enter');
}

test('a customer is found by name, opened, and the way back leads to what was found', async ({
  page,
  signIn,
}) => {
  await signIn('manager');
  await page.goto('/#/overview');
  // The spaces around the name are deliberate. The box holds 云杉 without them after the return.
  await look(page, ' 云杉 ');
  await expect(page.getByText(/^共找到 \d+ 条$/)).toBeVisible();
  await group(page, '客户').getByRole('button').first().click();
  await expect(title(page, '杭州云杉精密仪器有限公司')).toBeVisible();
  await button(page, '返回搜索').click();
  await expect(page.getByRole('searchbox')).toHaveValue('云杉');
  // Coming back must not put the cursor into the box, unlike opening the search.
  await expect(page.getByRole('searchbox')).not.toBeFocused();
  await expect(group(page, '联系人')).toContainText('张婉清');

  await page.getByRole('searchbox').fill('不存在的名称');
  await page.keyboard.press('Enter');
  await expect(page.getByText('没有找到“不存在的名称”')).toBeVisible();
  // The earlier search is offered as a button beside the empty result, and pressing it finds the
  // same things again.
  await button(page, '云杉').click();
  await expect(group(page, '商机')).toContainText('云杉');
  await button(page, '返回今日经营').click();
  await expect(title(page, '今日经营')).toBeVisible();
});

test('all matches of a kind stand in its list; a kind that fails is read again alone', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('manager');
  await page.goto('/#/overview');
  // Just the contacts path fails, so the other groups of the same search still show their matches.
  // The leads are used further down.
  gateway.fail({ kind: 'status', path: /\/contact-records\/page/, status: 503, times: 3 });
  await look(page, '设备');
  const contacts = group(page, '联系人');
  await contacts.getByRole('button', { name: /重\s?试/ }).click();
  await expect(contacts.getByRole('button', { name: /重\s?试/ })).toBeHidden();

  const all = button(page, /^全部 \d+ 条线索$/);
  // Takes the number out of the label: 全部 12 条线索 would give 12. The list opened next must state
  // the same number. If there is no label, the pattern looks for the word undefined and the test
  // fails.
  const count = /\d+/.exec((await all.getAttribute('aria-label')) ?? '')?.[0];
  await all.click();
  await expect(title(page, '线索')).toBeVisible();
  await expect(page.getByRole('searchbox')).toHaveValue('设备');
  await expect(page.getByText(new RegExp(`${count} 条`)).first()).toBeVisible();
});
