/*
 * Walks the reports page under the `phone` settings. The first journey goes from the report into a
 * drill-down and on into a record, then returns one level at a time, with a failed request on the
 * way. The second moves the clock over a month boundary between `show(page, false)` and
 * `show(page, true)`.
 */
import { expect, phone, test } from './fixtures';
import { button, title } from './questions';
import { show } from './window-sight';

test.use(phone);

test('groups that fail leave the records; a record opens, and back leads to them', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('manager');
  await page.goto('/#/bi/reports');
  await button(page, '当前部门及下级').click();
  await expect(page.getByText('本月（2026-12） · 当前部门及下级 · 金额币种 CNY')).toBeVisible();
  // Armed before the click, because the click sends this request. The records are still expected
  // to appear, so the retry further down concerns the groups alone.
  gateway.fail({ kind: 'status', method: 'POST', path: /reports\/LEAD_NEW$/, status: 500 });
  await button(page, '查看明细：新增线索').click();
  await expect(title(page, '新增线索 · 业务明细')).toBeVisible();
  const groups = page.getByRole('region', { exact: true, name: '按来源 / 满意度 / 币种分组' });
  const records = page.getByRole('button', { name: /^查看记录：/ });
  await expect(records.first()).toBeVisible();
  await groups.getByRole('button', { name: '重试' }).click();
  await expect(groups.getByRole('row', { name: /^导入/ })).toBeVisible();

  const name = (await records.first().getAttribute('aria-label'))?.replace('查看记录：', '') ?? '';
  await records.first().click();
  await expect(title(page, name)).toBeVisible();
  await page.goBack();
  await expect(records.first()).toBeVisible();
  await page.getByRole('banner').getByRole('button', { name: /^返回/ }).click();
  await expect(button(page, '查看明细：新增线索')).toBeVisible();

  await button(page, '查看明细：批准开票申请').click();
  await expect(page.getByRole('article').filter({ hasText: 'KP-' }).first()).toBeVisible();
  // `records` is evaluated anew on each use, so here it searches this second drill-down, whose
  // articles offer no record to open.
  await expect(records).toHaveCount(0);
});

test('taken up again in a new month, it counts for that one', async ({ page, signIn, time }) => {
  await signIn('manager');
  await page.goto('/#/bi/reports');
  await expect(page.getByText('本月（2026-12）')).toBeVisible();
  await show(page, false);
  // Fourteen days lead from December into January only if the journey's clock starts on 18
  // December or later.
  await time.pass(14 * 24 * 60 * 60 * 1000);
  await show(page, true);
  await expect(page.getByText('本月（2027-01）')).toBeVisible();
});
