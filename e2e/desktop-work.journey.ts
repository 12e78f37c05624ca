/*
 * Sends work from a phone to the computer while the gateway loses its first answer, and shows that
 * the repeated send carries the first request id. Ids are gathered from the page's own requests,
 * and the first is then looked up among the gateway's receipts.
 */
import { expect, phone, staff, test } from './fixtures';

test.use(phone);

test('a phone sends work to the computer, once, even when the answer is lost', async ({
  gateway,
  page,
  signIn,
}) => {
  const links = '/crm-api/v1/workbench-notifications/desktop-links';
  const requestIds: string[] = [];
  page.on('request', (request) => {
    const body = request.url().endsWith(links) ? request.postDataJSON() : undefined;
    if (body) requestIds.push(String(body.requestId));
  });
  // Set before the click that sends, so that the first send ends in the unknown result.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: links });

  await signIn('everything');
  await page.goto('/#/hr/payroll');
  await expect(page.getByRole('heading', { name: '该功能建议在电脑上操作' })).toBeVisible();
  await page.getByRole('button', { name: '发送到电脑' }).click();
  await page.getByRole('button', { name: /^发到我的电脑端提醒/ }).click();
  await expect(page.getByText(/^结果未知/)).toBeVisible();
  await page.getByRole('button', { name: /^重新发送到我的电脑端提醒/ }).click();
  await expect(page.getByText(/^已发到你的电脑端提醒/)).toBeVisible();

  const [first = '', second] = requestIds;
  expect(second).toBe(first);
  expect(gateway.receipts.find(staff.everything.id, first)?.path).toBe(links);
});
