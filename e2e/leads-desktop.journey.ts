/*
 * Takes leads through their life on the desktop: created, edited, converted, deleted in bulk,
 * opened by a link and worked by keyboard. The journeys press what a user presses, while the
 * gateway's books serve to change data behind the page's back and to see what was really stored.
 * Faults are set just before the step they should hit. Where an answer is lost or wrong, the page
 * has to look up the outcome and must not send the command again.
 */
import type { Page } from '@playwright/test';

import { customerBook } from '../gateway/services/customers/customer-book';
import { leadBook } from '../gateway/services/leads/lead-book';
import { expect, staff, test } from './fixtures';
import { tabTo } from './keyboard';
import { dialog, row } from './questions';

const known = '杭州云杉精密仪器有限公司';

/**
 * Returns only once the total is shown, so that the rows can be relied on; the query is appended
 * inside the hash, where the page's own address is.
 */
async function openLeads(page: Page, query = '') {
  await page.goto(`/#/sales/leads${query}`);
  await expect(page.getByText(/^共 \d+ 条$/)).toBeVisible();
}

/**
 * Stops at the question that follows the save and hands it back unanswered. Callers look at its
 * warning first and then call confirm, without which no detail opens.
 */
async function createLead(page: Page, name: string, company: string) {
  await page.getByRole('button', { exact: true, name: '新增' }).click();
  const drawer = dialog(page, '新增人工线索');
  await drawer.getByLabel('线索名称').fill(name);
  await drawer.getByLabel('企业名称').fill(company);
  await drawer.getByLabel('联系人姓名').fill('钱文博');
  await drawer.getByRole('button', { name: '保存' }).click();
  return dialog(page, '确认人工建立线索');
}

/**
 * Waits until the dialog is gone, since the next step often presses a button that it would cover.
 */
async function confirm(page: Page, name: string) {
  await dialog(page, name).getByRole('button', { name: '确认' }).click();
  await expect(dialog(page, name)).toBeHidden();
}

async function closeDrawer(page: Page) {
  await dialog(page, '线索详情').getByRole('button', { name: '关闭' }).click();
  await expect(dialog(page, '线索详情')).toBeHidden();
}

test('leads of a known company become its customer, or one of their own', async ({
  gateway,
  page,
  signIn,
}) => {
  // A function, so that each call counts the customers stored at that moment.
  const customers = () =>
    gateway
      .part(customerBook)
      .ofTenant(staff.sales.tenantId)
      .filter(({ name }) => name === known);
  await signIn('sales');
  await openLeads(page);

  // The index is also the number of leads of this name that exist already. Round 0 expects no
  // warning and merges, leaving 1 + 0 = 1 customer; round 1 expects the warning about one lead and
  // creates another, leaving 1 + 1 = 2.
  for (const [copies, choice] of ['合并到：' + known, '另建一个客户'].entries()) {
    const question = await createLead(page, '三坐标测量设备询价', known);
    await expect(question).toBeVisible();
    const warning = `可见范围内有 ${copies} 条同名线索；仅在独立需求时继续。`;
    await expect(question.getByText(warning)).toHaveCount(copies);
    await confirm(page, '确认人工建立线索');
    await expect(dialog(page, '线索详情')).toContainText('三坐标测量设备询价');
    await closeDrawer(page);
    await expect(page.getByText('线索已建立。').first()).toBeVisible();

    // In the second round two rows carry this name. The new one has to come first, as the older
    // was converted in the round before.
    const lead = row(page, '三坐标测量设备询价').first();
    await lead.getByRole('button', { name: '确认有效' }).click();
    await confirm(page, '确认有效线索');
    await closeDrawer(page);
    await lead.getByRole('button', { name: '转客户' }).click();
    const conversion = dialog(page, '转为客户');
    await expect(conversion.getByLabel('客户名称')).toHaveValue(known);
    await expect(conversion.getByText(/^发现当前可编辑的同名客户/)).toBeVisible();
    // Pressed without a choice on purpose: a customer of the same name must hold the conversion up
    // until the user says what to do with it.
    await conversion.getByRole('button', { name: '确认' }).click();
    await expect(conversion.getByText(/^发现同名客户，请明确选择/)).toBeVisible();
    await conversion.getByLabel('同名客户处理方式').click();
    await page.getByTitle(choice).click();
    await confirm(page, '转为客户');
    await expect(page.getByText(`线索已转为客户：${known}。`)).toBeVisible();
    expect(customers()).toHaveLength(1 + copies);
    const detail = dialog(page, '线索详情');
    await expect(detail.getByText('手机号（脱敏）')).toBeVisible();
    // After the conversion the number is shown masked and can no longer be changed from the lead.
    await expect(detail.getByRole('button', { name: '维护联系方式' })).toBeHidden();
    // The second round leaves the detail open for the step after the loop.
    if (copies === 0) await closeDrawer(page);
  }

  await page.getByRole('button', { name: '查看客户' }).click();
  await expect(page.getByRole('heading', { level: 1, name: '客户协作与公海' })).toBeVisible();
  await expect(page.getByText(known).first()).toBeVisible();
});

test('a lead that a colleague changed is not written over; the page reads before it writes again', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openLeads(page);
  const name = '台州黄岩模具产线改造咨询';
  await row(page, name).getByRole('button', { name: '编辑' }).click();
  const drawer = dialog(page, '编辑线索');
  await drawer.getByLabel('来源说明').fill('展会名片');
  // Closing with typed text asks first; 取消 must keep both the drawer and the text, which the save
  // further down still needs.
  await drawer.getByRole('button', { name: '关闭' }).click();
  const question = page.getByRole('dialog').filter({ hasText: '关闭未保存资料' });
  await expect(question.getByText('资料尚未保存，确认关闭并放弃本次修改？')).toBeVisible();
  await question.getByRole('button', { name: '取消' }).click();

  const book = gateway.part(leadBook);
  const lead = book.ofTenant(staff.sales.tenantId).find((stored) => stored.lead.name === name);
  // Changes the stored lead while the drawer still holds the earlier state, so the next save meets
  // a conflict. The page then loads the new state but keeps the typed source note.
  if (lead) book.touch(lead);
  const save = drawer.getByRole('button', { exact: true, name: '保存' });
  await save.click();
  await expect(
    drawer.getByText(/已载入最新资料，您填写的内容仍在，请核对后再提交。$/),
  ).toBeVisible();
  await expect(drawer.getByLabel('来源说明')).toHaveValue('展会名片');

  // Saved this time, but the answer says otherwise: what was typed is compared before it goes on.
  gateway.fail({ kind: 'status-after', method: 'PUT', path: /v1\/leads\//, status: 502 });
  await save.click();
  await expect(drawer.getByText(/提交未获确认，请刷新核对；不会自动重试。$/)).toBeVisible();
  // Saving stays locked until the user has had the result looked up. Here the look finds the
  // change stored, and only then is a further edit sent.
  await expect(save).toBeDisabled();
  await drawer.getByRole('button', { name: '刷新核对' }).click();
  await expect(page.getByText('已核对：修改已保存。').first()).toBeVisible();
  await drawer.getByLabel('来源说明').fill('展会名片，已致电');
  await save.click();
  await expect(page.getByText('线索资料已保存。').first()).toBeVisible();
  // This is the book's own record, found before the saves, so it shows what the last one stored.
  expect(lead?.control.sourceNote).toBe('展会名片，已致电');
});

test('ticked leads are deleted once, though the answer was lost', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openLeads(page);
  const first = '嘉兴南湖光伏科技产线改造咨询';
  for (const name of [first, '台州黄岩模具产线改造咨询', '杭州云杉设备询价']) {
    await row(page, name).first().getByRole('checkbox').check();
  }
  await page.getByRole('button', { name: '删除选中' }).click();
  const preview = dialog(page, '批量删除预览与结果');
  // Of the three ticked leads one may not be deleted: 3 matched, 2 deletable, 1 blocked. The
  // results further down must give the same numbers.
  await expect(preview.getByText(/匹配3，可删除2，阻塞1/)).toBeVisible();

  // The deletion is carried out but the page never hears of it, so it may only offer to check the
  // progress.
  gateway.fail({
    kind: 'lose-answer',
    method: 'POST',
    path: /lead-bulk-previews\/[^/]+\/execute$/,
  });
  await preview.getByRole('button', { name: '确认' }).click();
  await expect(preview.getByText(/请检查进度；不会自动再次删除。$/)).toBeVisible();

  // The reload clears what the page held in memory; the earlier task must still be found
  // afterwards under 检查上次批量任务.
  await page.reload();
  await expect(row(page, '杭州云杉设备询价').first()).toBeVisible();
  await expect(row(page, first)).toHaveCount(0);
  // What failed on the page meanwhile does not keep the results away.
  gateway.fail({ kind: 'status', method: 'GET', path: /lead-records$/, status: 500 });
  await page.getByRole('button', { exact: true, name: '刷新' }).click();
  // Proves that the list has failed before the results are opened. The same button is expected
  // again at the end, as reading the results must not hide that failure.
  await expect(page.getByRole('button', { name: '重试' })).toBeVisible();
  await expect(page.getByText(/^提交结果或权限未确认/)).toHaveCount(0);
  await expect(page.getByRole('button', { name: '刷新核对' })).toHaveCount(0);
  await page.getByRole('tab', { name: '检查上次批量任务' }).click();
  await expect(page.getByText('状态：DONE；匹配 3，可删除 2，阻塞 1，已处理 3。')).toBeVisible();
  // Two items, not three: the blocked lead is listed without having been deleted.
  await expect(page.getByRole('list', { name: '逐条结果' }).getByText('：DELETED')).toHaveCount(2);
  await expect(page.getByRole('button', { name: '重试' })).toBeVisible();
});

test('a linked lead stays open and is worked on, though the list does not show it', async ({
  gateway,
  page,
  signIn,
}) => {
  const leads = gateway.part(leadBook).ofTenant(staff.sales.tenantId);
  const name = '台州黄岩模具产线改造咨询';
  // The stored lead itself and not a copy, so the older date set below reaches the list. It has to
  // be set before the page reads the leads.
  const linked = leads.find(({ lead }) => lead.name === name)?.lead;
  // On the last page of the list
  if (linked) linked.createdAt = '2020-01-01T00:00:00.000Z';
  await signIn('sales');
  await openLeads(page, `?entityId=${linked?.id}`);
  const drawer = dialog(page, '线索详情');
  await expect(drawer).toContainText(name);

  await drawer.getByRole('button', { name: '维护联系方式' }).click();
  const values = dialog(page, '维护线索联系方式');
  await values.getByRole('checkbox', { name: /^替换手机号/ }).check();
  await values.getByLabel('新手机号').fill('13800001234');
  await values.getByLabel('使用目的和修改依据').fill('客户来电更正');
  await values.getByRole('button', { name: '确认' }).click();
  await expect(values).toBeHidden();
  // Only the first three and last four digits of the new number are shown, even to the user who
  // has just typed it.
  await expect(drawer.getByText('138****1234')).toBeVisible();
  await expect(drawer).toContainText(name);

  await drawer.getByRole('button', { name: '确认有效' }).click();
  await dialog(page, '确认有效线索').getByRole('button', { name: '确认' }).click();
  await expect(drawer.getByRole('button', { name: '转客户' })).toBeVisible();
  // Leaves for the follow-ups and comes back by their link, which must open the same lead again
  // although the list still does not show it.
  await drawer.getByRole('button', { name: '线索跟进' }).click();
  await page.getByRole('button', { name: '前往线索详情' }).click();
  await expect(drawer).toContainText(name);
  await closeDrawer(page);
  // No row or button on this page opened the drawer, so there is none to give the focus back to
  // and it goes to the main area.
  await expect(page.getByRole('main')).toBeFocused();
  await expect(page.getByText(/^该线索已离开当前查询/)).toHaveCount(0);
  // Or it would open again with its tab.
  await expect(page).not.toHaveURL(/entityId/);
});

test('leads are worked by keyboard alone, in a narrow window', async ({ page, signIn }) => {
  // At this width the leads are drawn as cards, which is why they are looked for as articles and
  // not as rows; layout=desktop in the address asks for the desktop pages all the same.
  await page.setViewportSize({ height: 900, width: 767 });
  await signIn('sales');
  await page.goto('/?layout=desktop#/sales/leads');
  const card = (name: string) => page.getByRole('article').filter({ hasText: name }).first();
  await expect(card('嘉兴南湖')).toBeVisible();

  await tabTo(page.getByRole('button', { exact: true, name: '新增' }));
  await page.keyboard.press('Enter');
  const drawer = dialog(page, '新增人工线索');
  await expect(drawer.getByLabel('线索名称')).toBeFocused();
  await page.keyboard.type('绍兴越城印染水处理改造');
  await page.keyboard.press('Control+s');
  const question = dialog(page, '确认人工建立线索');
  // Creating puts the focus on 确认, so Enter goes on. The question about 淘汰 further down puts it on
  // 取消, since that step cannot be undone and a hasty Enter must do no harm.
  await expect(question.getByRole('button', { name: '确认' })).toBeFocused();
  await page.keyboard.press('Enter');
  const detail = dialog(page, '线索详情');
  await expect(detail).toContainText('绍兴越城印染水处理改造');
  await expect(detail).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(detail).toBeHidden();
  // The focus returns to the button that opened the drawer; after the second dialog it returns to
  // 更多 in the same way.
  await expect(page.getByRole('button', { exact: true, name: '新增' })).toBeFocused();

  const more = card('绍兴越城印染水处理改造').getByRole('button', { name: '更多' });
  await tabTo(more);
  await page.keyboard.press('Enter');
  const disqualify = page.getByRole('menuitem', { name: '淘汰' });
  // Goes on until the item has the focus and does not count presses, so other items may be added
  // before it.
  while (!(await disqualify.evaluate((element) => element === document.activeElement))) {
    await page.keyboard.press('ArrowDown');
  }
  await page.keyboard.press('Enter');
  const doubt = dialog(page, '淘汰线索');
  await expect(doubt.getByText('确认对“绍兴越城印染水处理改造”执行淘汰？')).toBeVisible();
  await expect(doubt.getByRole('button', { name: '取消' })).toBeFocused();
  await tabTo(doubt.getByRole('button', { name: '确认' }));
  await page.keyboard.press('Enter');
  await expect(doubt).toBeHidden();
  await expect(detail.getByText('线索已转化或淘汰，不能重开或修改。')).toBeVisible();
  await expect(detail).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(more).toBeFocused();
});
