import type { Page } from '@playwright/test';

import { button } from './questions';

const desk = { height: 900, width: 1440 };
const laptop = { height: 768, width: 1366 };

/** Lists that are wider than their sheet, by their first titles: what users act on may lie beyond the edge. */
export async function listsBeyondEdge(page: Page): Promise<string[]> {
  await page.setViewportSize(desk);
  await drawn(page);
  const lists = page.getByRole('region', { name: '表格内容，可左右滚动' });
  return (await lists.allInnerTexts()).map((text) => text.slice(0, 40));
}

/** Lists measure themselves with the first frame after the window's size has changed; this waits for it. */
const drawn = (page: Page) =>
  page.evaluate(
    () => new Promise<void>((done) => new ResizeObserver(() => done()).observe(document.body)),
  );

/** The main button of what is open, and that of a reply, where a laptop shows it only to those who scroll. */
export async function commandsBeyondEdge(page: Page): Promise<string[]> {
  await page.setViewportSize(laptop);
  const opened = page.getByRole('dialog').locator('[data-type="primary"]').first();
  return button(page, '发送')
    .or(opened)
    .evaluateAll((found) =>
      found
        .filter((element) => {
          const { bottom, right, top } = element.getBoundingClientRect();
          return top < 0 || bottom > innerHeight || right > innerWidth;
        })
        .map((element) => element.textContent.trim()),
    );
}
