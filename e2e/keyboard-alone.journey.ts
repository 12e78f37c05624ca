/*
 * Works through the customer list without a pointer, and checks at the main stops that the focused
 * place is drawn differently from before. Each stop compares the styles of an element and its
 * parent before and after Tab has reached it. A second journey scrolls a lead's row sideways in a
 * small window and measures that its name and buttons stay visible and apart.
 */
import type { Locator, Page } from '@playwright/test';

import { expect, test } from './fixtures';
import { tabTo } from './keyboard';

const busy = '杭州云杉精密仪器有限公司';

/** How an element and the frame around it are drawn. */
const look = (target: Locator) =>
  target.evaluate((element) =>
    [element, element.parentElement ?? element].map((part) => {
      // An outline of style none is not drawn, though its other values may still change; it counts
      // as empty so that such a change does not pass for a visible focus.
      const { borderColor, boxShadow, outline, outlineStyle } = getComputedStyle(part);
      return [borderColor, boxShadow, outlineStyle === 'none' ? '' : outline];
    }),
  );

/** Goes on with Tab and makes sure that the eye finds the place. */
async function stopAt(target: Locator) {
  // Has to be read before Tab moves on. A target that already has the focus would look the same
  // twice and fail, so places focused by the page itself are checked with toBeFocused instead.
  const before = await look(target);
  await tabTo(target);
  // Polled, as a transition may still be running when the focus arrives.
  await expect.poll(() => look(target)).not.toEqual(before);
}

const row = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name }).first();

test('a customer is found and changed by keyboard alone, and the focus is always seen', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/');
  const menu = page.getByRole('navigation', { name: '左侧导航菜单滚动区' });
  await stopAt(menu.getByRole('button', { name: '销售管理' }));
  await page.keyboard.press('Enter');
  await stopAt(menu.getByRole('link', { exact: true, name: '客户' }));
  await page.keyboard.press('Enter');
  await expect(row(page, busy)).toBeVisible();

  await stopAt(page.getByLabel('关键词'));
  await page.keyboard.type('云杉');
  await stopAt(page.getByRole('combobox', { name: '业务状态' }));
  await page.keyboard.press('Enter');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await stopAt(page.getByRole('button', { exact: true, name: '查询' }));
  await page.keyboard.press('Enter');
  // A single digit: the two conditions must leave fewer than ten customers.
  await expect(page.getByText(/^共 \d 条$/)).toBeVisible();

  await stopAt(row(page, busy).getByRole('button', { name: '查看' }));
  // Tab leads to the first button of the row, the arrow key from there to its neighbour.
  await page.keyboard.press('ArrowRight');
  const edit = row(page, busy).getByRole('button', { name: '编辑' });
  await expect(edit).toBeFocused();
  await page.keyboard.press('Enter');

  const drawer = page.getByRole('dialog', { name: '编辑客户' });
  await expect(drawer.getByLabel('客户名称')).toBeFocused();
  // Puts the caret behind the existing name, so that the typed text is appended and the row is
  // later found under both parts together.
  await page.keyboard.press('End');
  await page.keyboard.type('（杭州）');
  await stopAt(drawer.getByRole('combobox', { name: '业务状态' }));
  await stopAt(drawer.getByRole('button', { exact: true, name: '保存' }));
  await page.keyboard.press('Enter');
  await expect(page.getByText('客户资料已保存。').first()).toBeVisible();
  await expect(row(page, `${busy}（杭州）`)).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(drawer).toBeHidden();
  // With the drawer gone, Tab must still lead on through the page and not be stuck where the
  // drawer was.
  await stopAt(page.getByRole('tabpanel', { name: '通用说明' }));
});

test('the name of a lead stays in view while its row scrolls', async ({ page, signIn }) => {
  await page.setViewportSize({ height: 768, width: 800 });
  await signIn('sales');
  await page.goto('/#/sales/leads');
  const table = page.getByRole('region', { name: '表格内容，可左右滚动' });
  const lead = row(page, '产线改造咨询');
  const name = lead.getByText(/产线改造咨询$/);
  await expect(name).toBeInViewport({ ratio: 1 });
  // More than the table can scroll; the browser stops at the right end.
  await table.evaluate((element) => element.scrollTo(element.scrollWidth, 0));
  await expect(lead.getByText(/^2026年/)).toBeInViewport({ ratio: 0.99 });
  await expect(name).toBeInViewport({ ratio: 1 });
  await expect(lead.getByRole('button', { name: '查看' })).toBeInViewport({ ratio: 1 });
  // Neither hides behind the other.
  const [action, title] = [lead.getByRole('button', { name: '更多' }), name];
  // The row's buttons come before the name, so the right edge of the last one must lie left of
  // where the name begins.
  const right = await action.evaluate((element) => element.getBoundingClientRect().right);
  expect(await title.evaluate((element) => element.getBoundingClientRect().left)).toBeGreaterThan(
    right,
  );
});
