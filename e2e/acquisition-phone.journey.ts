/*
 * Follows on a phone an import that was started straight in the gateway, checking its progress and
 * the paging of its rows.
 */
import { staff as people } from '../gateway/core/people';
import { importBook } from '../gateway/services/acquisition/import-book';
import { expect, phone, test } from './fixtures';
import { button } from './questions';

test.use(phone);

test('an import is followed on the phone, row by row', async ({ gateway, page, signIn }) => {
  const imports = gateway.part(importBook);
  const rows = Array.from({ length: 240 }, (_, index) => ({
    rowNumber: index + 2,
    values: { name: `展会需求${index}` },
  }));
  const batch = imports.add(people.sales, {
    name: '展会名单',
    ownerUserId: people.sales.id,
    rows,
    uploadKey: 'expo',
  });
  imports.run(batch, people.sales);
  await signIn('sales');
  await page.goto('/#/sales/lead-imports');
  await expect(page.getByText('已处理 100 / 240 行')).toBeVisible();
  await page
    .getByRole('button', { name: /^预检结果/ })
    .first()
    .click();
  // Rows come 20 at a time: 240 less 20 leaves 220, and one more page leaves 200. The 40th row has
  // index 39, hence row number 41.
  await button(page, '加载更多（还有 220 行）').click();
  await expect(button(page, '加载更多（还有 200 行）')).toBeVisible();
  await expect(page.getByRole('heading', { name: '第 41 行 · 展会需求39' })).toBeVisible();
});
