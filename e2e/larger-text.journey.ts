/*
 * Checks on small phone screens that enlarged text is neither cut off nor covered. Text grows in
 * two ways: style sheets are rewritten on their way to the page, and sizes set by script pass
 * through a replaced fontSize property. The first tests then look for amounts and dates that stick
 * out of their boxes, at four text sizes. The others measure titles, tabs and dates against the
 * safe areas at three widths.
 */
import type { Locator, Page } from '@playwright/test';

import { expect, phone, test } from './fixtures';
import { title } from './questions';

test.use(phone);
// Styles are also fetched while the page has nothing else to do, up to the end.
test.afterEach(({ page }) => page.unrouteAll({ behavior: 'ignoreErrors' }));

/** Sizes of text in the styles; what is relative or inherited grows with them. */
const SIZES = /(?<=[;{])(font-size|line-height):((?:var\(|[\d.]+px)[^;}]*)/g;

/** As a phone's own setting does it: each size is drawn that much larger than it was asked for. */
async function enlargeText(page: Page, factor: number) {
  // Only style sheets requested from now on are rewritten, and the script below runs only in
  // documents loaded later, so call this before the page to be measured is loaded.
  await page.route(/\.css$/, async (route) => {
    const response = await route.fetch();
    // With factor 1.3, font-size:14px becomes font-size:calc((14px)*1.3), which is 18.2px. A
    // line-height:1.5 has no unit, does not match and grows with its font.
    const css = (await response.text()).replace(SIZES, `$1:calc(($2)*${factor})`);
    await route.fulfill({ body: css, response });
  });
  await page.addInitScript((by) => {
    Object.defineProperty(CSSStyleDeclaration.prototype, 'fontSize', {
      configurable: true,
      // Defining the property anew replaces the getter too, so it is given again; it returns the
      // enlarged calc() form and not the size that was set.
      get(this: CSSStyleDeclaration) {
        return this.getPropertyValue('font-size');
      },
      set(this: CSSStyleDeclaration, size: string) {
        // An empty size stays empty, since that is how a script removes the property; calc()
        // around nothing would be invalid and leave the old size in place.
        this.setProperty('font-size', size && `calc(${size} * ${by})`);
      },
    });
  }, factor);
}

/**
 * Finds 10,181,002.00 by its 2.00 and 2026-12-18 by its 6-12-18, but not 1.234, where a third
 * decimal follows. It has no g flag, with which test() would start from the last match and skip
 * texts.
 */
const FIGURE = /\d\.\d\d(?!\d)|\d-\d\d-\d\d/;

/** Amounts and dates that end outside of what shows them */
function cutFigures(page: Page): Promise<string[]> {
  return page.getByRole('main').evaluate((main, pattern) => {
    const cut: string[] = [];
    const texts = document.createTreeWalker(main, NodeFilter.SHOW_TEXT);
    const range = document.createRange();
    while (texts.nextNode()) {
      const { currentNode: text } = texts;
      if (!pattern.test(text.textContent ?? '')) continue;
      // Measures the text itself, as its element may be narrower than what it holds.
      range.selectNodeContents(text);
      const { right } = range.getBoundingClientRect();
      // An outer box can cut what an inner one lets through, so all boxes up to main are asked. A
      // text cut by two of them is listed twice.
      for (let box = text.parentElement; box && box !== main; box = box.parentElement) {
        const isCut = getComputedStyle(box).overflowX !== 'visible';
        if (isCut && right > box.getBoundingClientRect().right + 1)
          cut.push(text.textContent ?? '');
      }
      if (right > innerWidth) cut.push(text.textContent ?? '');
    }
    return cut;
  }, FIGURE);
}

function isCut(text: Locator): Promise<boolean> {
  // Inline elements report a clientWidth of 0 and count as whole here. One pixel is allowed for
  // rounding.
  return text.evaluate(
    (element) => element.clientWidth > 0 && element.scrollWidth > element.clientWidth + 1,
  );
}

for (const factor of [1, 1.3, 1.6, 2])
  test(`amounts and dates are whole on a small phone with text at ${factor * 100} %`, async ({
    page,
    signIn,
  }) => {
    await page.setViewportSize({ height: 780, width: 360 });
    await signIn('manager');
    await enlargeText(page, factor);
    await page.goto('/#/overview');
    await expect(page.getByText('10,181,002.00')).toBeVisible();
    await expect.poll(() => cutFigures(page)).toEqual([]);

    const figure = page.getByRole('main').getByText(FIGURE);
    for (const [path, name] of [
      ['/bi/reports', '经营驾驶舱'],
      ['/sales/commercial?tab=payments', '产品与交易'],
      ['/sales/invoices', '发票'],
      ['/projects/list', '项目'],
    ] as const) {
      await page.goto(`/#${path}`);
      await expect(title(page, name)).toBeVisible();
      // Without a figure on the page the list of cut ones would be empty at once and the check
      // would pass before anything is drawn.
      await expect(figure.first()).toBeVisible();
      await expect.poll(() => cutFigures(page), path).toEqual([]);
    }
  });

for (const width of [360, 390, 430]) {
  test(`nothing is cut or covered at ${width} px with large text and safe areas`, async ({
    context,
    page,
    signIn,
  }) => {
    const safe = { bottom: 34, top: 44 };
    const height = 780;
    await page.setViewportSize({ height, width });
    const session = await context.newCDPSession(page);
    // Sent over the DevTools protocol, so this needs a Chromium browser.
    await session.send('Emulation.setSafeAreaInsetsOverride', { insets: safe });
    await enlargeText(page, 1.3);
    await signIn('everything');
    await page.goto('/#/channels/conversations');
    await expect(page.getByRole('button', { name: '沟通台 4' })).toBeVisible();

    const tabs = page.getByRole('navigation', { name: '主导航' });
    const texts = [
      title(page, '渠道沟通台'),
      ...['工作台', '客户', '待办', '消息', '我的'].map((name) =>
        tabs.getByText(name, { exact: true }),
      ),
    ];
    for (const text of texts) {
      const box = await text.boundingBox();
      expect(await isCut(text)).toBe(false);
      expect(box?.y).toBeGreaterThanOrEqual(safe.top);
      // With 780 px of height and 34 px kept free below, a text must end at 746 or higher; the
      // line before keeps it at 44 or lower.
      expect((box?.y ?? 0) + (box?.height ?? 0)).toBeLessThanOrEqual(height - safe.bottom);
    }
    // Anything wider than the screen would let the whole page scroll sideways.
    expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(width);

    await page.goto('/#/sales/customers');
    const lastChange = page.getByRole('article').first().getByText('2026-12-18 08:30');
    await expect(lastChange).toBeVisible();
    expect(await isCut(lastChange)).toBe(false);

    // The last entry of a long page can be brought above everything that is fixed.
    await page.goto('/#/mobile/features');
    await expect(title(page, '全部功能')).toBeVisible();
    // Playwright scrolls to the button and presses only if nothing covers it; the title that goes
    // away shows that the press took effect.
    await page.getByRole('main').getByRole('button').last().click();
    await expect(title(page, '全部功能')).toBeHidden();
  });
}
