import type { Page } from '@playwright/test';

import { expect, staff, test } from './fixtures';

test.use({
  granted: {
    sales: ['/overview', '/sales/reminders', '/office/reminders', '/office/event-reminders'],
  },
});

/** Answers of the services from now on, as "status path". */
function listen(page: Page) {
  const answers: string[] = [];
  page.on('response', (response) => {
    const { pathname } = new URL(response.url());
    if (/^\/(?:admin|crm-)/.test(pathname)) answers.push(`${response.status()} ${pathname}`);
  });
  return (part: string) => answers.filter((answer) => answer.includes(part));
}

test('an expired sign-in is renewed once for all calls, without a word', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/');
  await expect(page.getByRole('button', { name: '通知' })).toBeVisible();

  gateway.tokens.expire(staff.sales.id);
  const answers = listen(page);
  await page.getByRole('button', { name: '通知' }).click();
  await expect.poll(() => answers('200').length).toBeGreaterThan(2);
  expect(answers('401').length).toBeGreaterThan(1);
  expect(answers('/oauth/refresh')).toHaveLength(1);
  await expect(page.getByRole('alert')).toHaveCount(0);
});
