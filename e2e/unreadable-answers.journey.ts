/*
 * Covers answers that reach the page but cannot be used. For a new lead, each of the three faults
 * leaves the lead stored, and the page must find that out by a check instead of saving again. For
 * pages that only read, requests keep failing until clearFaults, after which one press of a retry
 * button has to bring the content back.
 */
import { leadBook } from '../gateway/services/leads/lead-book';
import { expect, phone, test } from './fixtures';
import { button, dialog, field } from './questions';

for (const [what, fault] of [
  ['is cut off', { kind: 'cut-off' }],
  ['is empty', { kind: 'empty' }],
  ['is none of a lead', { kind: 'status-after', status: 200 }],
] as const) {
  test(`a new lead whose answer ${what} is not created twice`, async ({
    gateway,
    page,
    signIn,
  }) => {
    const name = '宁波北仑冷链改造咨询';
    await signIn('sales');
    await page.goto('/#/sales/leads');
    await button(page, '新增').click();
    const drawer = dialog(page, '新增人工线索');
    await drawer.getByLabel('线索名称').fill(name);
    gateway.fail({ ...fault, method: 'POST', path: /lead-records$/ });
    await drawer.getByRole('button', { name: '保存' }).click();
    await dialog(page, '确认人工建立线索').getByRole('button', { name: '确认' }).click();
    await expect(drawer.getByText(/提交未获确认，请刷新核对；不会自动重试。$/)).toBeVisible();
    await expect(drawer.getByRole('button', { name: '保存' })).toBeDisabled();
    await drawer.getByRole('button', { name: '刷新核对' }).click();
    // The check goes by name: one lead of the same name tells that the save went through, although
    // the form got no usable answer.
    await expect(drawer.getByText(/可见范围内已有 1 条同名线索/)).toBeVisible();
    await expect(field(page, '线索名称')).toHaveValue(name);
    const leads = [...gateway.part(leadBook).records.values()];
    expect(leads.filter(({ lead }) => lead.name === name)).toHaveLength(1);
  });
}

test('figures whose answer is empty say so', async ({ gateway, page, signIn }) => {
  gateway.fail({ kind: 'empty', path: /\/bi\/(overview|reports)/, times: 1000 });
  await signIn('sales');
  await page.goto('/#/bi/reports');
  const retry = button(page, '重试').first();
  await expect(retry).toBeVisible();
  gateway.clearFaults();
  await retry.click();
  await expect(retry).toBeHidden();
  await expect(page.getByText(/^新增线索/).first()).toBeVisible();
});

for (const face of ['computer', 'phone'] as const) {
  test.describe(`on the ${face}`, () => {
    // Inside the describe block test.use reaches only this group, so the computer's run keeps its
    // settings.
    if (face === 'phone') test.use(phone);

    test('pages whose answers cannot be read say so, and can be read again', async ({
      gateway,
      page,
      signIn,
    }) => {
      const unread = page.getByText(/^未能加载|服务暂时不可用|请先核对当前对象状态/).first();
      await signIn('sales');
      for (const address of ['/overview', '/sales/customer-operations', '/sales/customers']) {
        // The lookahead spares exactly /crm-api/v1/navigation, while an address such as
        // /crm-api/v1/leads is hit. times is high so that repeated and parallel reads fail too,
        // until the faults are cleared.
        gateway.fail({ kind: 'empty', path: /^\/crm-(?!api\/v1\/navigation$)/, times: 1000 });
        await page.goto(`/#${address}`);
        await expect(unread).toBeVisible();
        await expect(page.getByText(/undefined|NaN/)).toHaveCount(0);
        gateway.clearFaults();
        await page
          .getByRole('button', { name: /^(重试|刷新总览)$/ })
          .first()
          .click();
        await expect(unread).toBeHidden();
      }
    });
  });
}
