/*
 * Drives the knowledge page in a browser against a simulated gateway, to show that a review whose
 * answer is lost can still be settled. An administrator publishes an entry, then checks twice: the
 * first check fails, the second one finds the review done.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { staff } from '@gateway/core/people';

import { openPage } from '@/testing/open-page';
import { act, button, field, row, text } from '@/testing/questions';

import SalesIntelligence from './SalesIntelligence.vue';

const path = '/agent/sales-intelligence';
const title = '故障说明附复测数据';

test('a review whose answer was lost is found, also when the first look fails', async () => {
  const { gateway } = await openPage(SalesIntelligence, { path, user: staff.tenantAdmin });
  await page.getByRole('tab', { name: '销售方法与实战经验' }).click();
  await act(title, '查看');
  await field('审核意见').fill('来源可靠');
  // Only the answer is lost; the review itself takes effect, as the last lines confirm.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /review$/ });
  await button('确认审核并发布').click();
  const question = page.getByRole('dialog').filter({ hasText: '并发布' });
  await question.getByRole('button', { exact: true, name: '确认' }).click();
  const look = button('刷新核对');
  await expect.element(look).toBeVisible();
  // Checking posts to the same path again, so this failure strikes the check and not the first
  // sending.
  gateway.fail({ kind: 'status', method: 'POST', path: /review$/, status: 503 });
  await look.click();
  await expect.element(page.getByText(/^知识正文未能读取/)).toBeVisible();
  await look.click();
  await expect.element(text('已核对：操作已完成。').first()).toBeVisible();
  await expect.element(row(title)).toHaveTextContent('已发布');
});
