/*
 * Checks the sales to-do list on the phone and on the desktop: items that vanish once dealt with,
 * leads and customers that get an owner, and marks that put an item off. The tests act through the
 * page and use the gateway's books to change a lead unseen or to confirm who became the owner.
 * Where an answer is lost, the page must remember the open request and offer a lookup in place of
 * a second attempt, even after a sheet is closed or the page reloaded.
 */
import type { Page } from '@playwright/test';

import { customerBook } from '../gateway/services/customers/customer-book';
import { leadBook } from '../gateway/services/leads/lead-book';
import { expect, phone, staff, test } from './fixtures';
import { button, dialog, field, row, tab } from './questions';

const kind = (page: Page, name: string) =>
  page.getByRole('group', { name: '事项类型' }).getByRole('button', { name });

/**
 * Waiting for the total means the list has been loaded, so counts and buttons read afterwards are
 * not those of an empty page.
 */
async function openTodos(page: Page) {
  await page.goto('/#/sales/workbench');
  await expect(page.getByText(/^共 \d+ /)).toBeVisible();
}

async function choose(page: Page, label: string, option: string) {
  await page.getByRole('combobox', { name: label }).click();
  await page.getByTitle(option, { exact: true }).click();
}

test.describe('on the phone', () => {
  test.use(phone);

  test('a to-do that was done with on the way is gone on return', async ({
    context,
    page,
    signIn,
  }) => {
    await signIn('sales');
    await openTodos(page);
    const contacts = page.getByRole('region', { name: '联系客户' });
    // The button shows its label and count as one text, so everything but digits is dropped: a
    // label followed by 12 gives 12. It is read before the follow-up is written, as the later
    // checks expect one less.
    const count = Number((await kind(page, '联系客户').innerText()).replace(/\D/g, ''));
    const back = page.getByRole('banner').getByRole('button', { name: /^返回/ });
    const done = page.getByText('已处理，待办已更新');

    await contacts
      .getByRole('button', { name: /^查看：/ })
      .first()
      .click();
    await button(page, '写跟进').click();
    await field(page, '跟进内容').fill('电话沟通，年后再约。');
    await button(page, '提交').click();
    await expect(field(page, '跟进内容')).toBeHidden();
    await back.click();
    await expect(done).toBeVisible();
    await expect(kind(page, '联系客户')).toHaveText(`联系客户${count - 1}`);
    // The message has to be gone before the second round, or the check made after the offline
    // return could be met by this old one.
    await expect(done).toBeHidden();

    await contacts
      .getByRole('button', { name: /^查看：/ })
      .first()
      .click();
    await expect(button(page, '写跟进')).toBeVisible();
    // Going back without a network means the page cannot tell whether the item was dealt with, so
    // it must offer a retry and not claim that it was.
    await context.setOffline(true);
    await back.click();
    await expect(button(page, '重试')).toBeVisible();
    await expect(done).toBeHidden();
    await context.setOffline(false);
    await button(page, '重试').click();
    await expect(button(page, '重试')).toBeHidden();
    await expect(kind(page, '联系客户')).toHaveText(`联系客户${count - 1}`);
  });

  test('a lead that a colleague changed meanwhile is assigned on its new state', async ({
    gateway,
    page,
    signIn,
  }) => {
    await signIn('tenantAdmin');
    await page.goto('/#/overview');
    await page.goto('/#/sales/workbench?type=ASSIGN_LEAD&scope=TENANT');
    const card = page.getByRole('article').first();
    // The name is kept as text because the card locator means the first card at the time of use,
    // and that is another lead once this one is assigned.
    const name = await card.getByRole('heading').innerText();
    await expect(page).toHaveURL(/workbench$/);
    await card.getByRole('button', { name: /^分配：/ }).click();
    const sheet = dialog(page, '选择负责人');
    await sheet.getByRole('radio', { name: /陈思远/ }).click();
    await sheet.getByRole('textbox', { name: '分配理由' }).fill('负责该区域');
    // One press on back costs no words.
    await page.goBack();
    await expect(sheet).toBeHidden();
    await card.getByRole('button', { name: /^分配：/ }).click();
    await expect(sheet.getByRole('textbox', { name: '分配理由' })).toHaveValue('负责该区域');
    // The reason survived closing the sheet, but the test picks the person again before
    // confirming.
    await sheet.getByRole('radio', { name: /陈思远/ }).click();

    const book = gateway.part(leadBook);
    const lead = book.ofTenant(staff.sales.tenantId).find((stored) => stored.lead.name === name);
    // Touching the stored lead stands in for a colleague's change, so the sheet now rests on an
    // outdated state. The first confirmation must be refused, and the second, after choosing the
    // person anew, must succeed.
    if (lead) book.touch(lead);
    await sheet.getByRole('button', { name: '确认分配' }).click();
    await expect(sheet.getByText('资料、合法候选或权限已变化，请刷新后重新判断。')).toBeVisible();
    await expect(sheet.getByRole('textbox', { name: '分配理由' })).toHaveValue('负责该区域');
    await sheet.getByRole('radio', { name: /陈思远/ }).click();
    await sheet.getByRole('button', { name: '确认分配' }).click();
    await expect(page.getByText('已分配给陈思远')).toBeVisible();
    await expect(page.getByRole('heading', { name })).toHaveCount(0);
    expect(lead?.lead.ownerUserId).toBe(staff.colleague.id);
  });

  test('an assignment whose answer was lost is only looked up, also from a closed sheet', async ({
    gateway,
    page,
    signIn,
  }) => {
    await signIn('tenantAdmin');
    await page.goto('/#/sales/workbench?type=ASSIGN_LEAD&scope=TENANT');
    const assign = page.getByRole('button', { name: /^分配：/ }).first();
    await assign.click();
    const sheet = dialog(page, '选择负责人');
    await sheet.getByRole('radio').first().click();
    await sheet.getByRole('textbox', { name: '分配理由' }).fill('负责该区域');
    // The assignment is carried out and then answered with 503, so it looks failed although it
    // holds. The lookup below can therefore report it as done.
    gateway.fail({ kind: 'status-after', method: 'POST', path: /\/assign$/, status: 503 });
    await sheet.getByRole('button', { name: '确认分配' }).click();
    await expect(sheet.getByText(/^分配结果未确认/)).toBeVisible();
    await sheet.getByRole('button', { name: '取消' }).click();
    await expect(sheet).toBeHidden();
    await assign.click();
    const lookUp = sheet.getByRole('button', { name: '核对上次分配' });
    await expect(lookUp).toBeVisible();
    // While the outcome is unknown there is nobody to choose, so a second assignment cannot be
    // sent from the reopened sheet.
    await expect(sheet.getByRole('radio')).toHaveCount(0);
    await lookUp.click();
    await expect(page.getByText('已分配', { exact: true })).toBeVisible();
    await expect(sheet).toBeHidden();
  });
});

test('an administrator gives the customers without an owner to a colleague', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('tenantAdmin');
  await openTodos(page);
  await choose(page, '数据范围', '本租户（管理员）');
  await choose(page, '事项类型', '分配线索');
  await button(page, '查询').click();
  await expect(page.getByText('共 5 条')).toBeVisible();
  await tab(page, '分类数量').click();
  const counts = page.getByRole('list', { name: '分类数量' });
  await expect(counts).toContainText('分配客户 1');

  // The panel of counts stays open while the list is switched to customers, so it can be seen to
  // fall from 1 to 0 after the assignment.
  await choose(page, '事项类型', '分配客户');
  await button(page, '查询').click();
  await expect(page.getByText('共 1 条')).toBeVisible();
  await button(page, '查看').click();
  const drawer = dialog(page, '查看销售待办');
  const name = await drawer.getByRole('definition').first().innerText();
  await drawer.getByRole('button', { name: '生成分配建议' }).click();
  await drawer.getByRole('button', { name: '选择' }).first().click();
  await field(page, '分配理由（必填）').fill('负载最低');
  await button(page, '确认').click();
  await expect(drawer).toBeHidden();
  await expect(counts).toContainText('分配客户 0');
  await expect(row(page, name)).toHaveCount(0);
  const customer = gateway
    .part(customerBook)
    .ofTenant(staff.sales.tenantId)
    .find((stored) => stored.name === name);
  // The first suggestion is taken whoever it is, so the test asks just that there is an owner now.
  expect(customer?.ownerUserId).toBeTruthy();
});

test('a mark whose answer was lost blocks further ones until it is looked up', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openTodos(page);
  const drawer = dialog(page, '查看销售待办');
  const view = (nth: number) => page.getByRole('button', { name: '查看' }).nth(nth);
  await view(0).click();
  await drawer.getByRole('button', { name: '暂缓处理' }).click();
  await field(page, '操作理由（必填）').fill('对方年底盘点');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /todo-feedback$/ });
  await button(page, '确认').click();
  await expect(page.getByText('标记未确认，请核对原请求或刷新最新业务事实。')).toBeVisible();

  // Reloading drops whatever the page held in memory, so the unconfirmed mark has to be known from
  // somewhere that outlasts it.
  await page.reload();
  // Another to-do is opened on purpose: the block applies to marks in general and not just to the
  // item whose answer was lost, and the lookup is offered here too.
  await view(1).click();
  for (const name of ['标记误报', '暂缓处理', '恢复提醒']) {
    await expect(drawer.getByRole('button', { name })).toBeDisabled();
  }
  await drawer.getByRole('button', { name: '核对上次标记' }).click();
  await expect(drawer).toBeHidden();
  await expect(page.getByRole('row').nth(1)).toContainText('本人暂缓');
});
