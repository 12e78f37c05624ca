/*
 * These journeys drive the customer list of the desktop layout in a real browser and check it
 * against a gateway that the test itself can reach. A test signs a user in, opens the list by its
 * hash address and works through drawers and dialogs that are found by their titles. Through
 * `gateway.fail` it arranges a faulty answer, and through `gateway.part(customerBook)` it reads or
 * changes the records behind the page's back. Both have effect only at the right moment: a fault
 * before the press that it should hit, a change after the page has read the old state.
 */
import type { Page } from '@playwright/test';

import { customerBook } from '../gateway/services/customers/customer-book';
import { expect, staff, test } from './fixtures';
import { tabTo } from './keyboard';
import { act, dialog, row } from './questions';

const records = '/crm-api/v1/customer-records';
/**
 * This customer has an active opportunity, so a release to the pool is refused with the text of
 * `blocked`. Tests that do not release it use it as an ordinary record.
 */
const busy = '杭州云杉精密仪器有限公司';
/**
 * Anchored at the start only, so that the message may go on after the reason.
 */
const blocked = /^客户暂不能进入公海：存在活跃商机/;

test('a customer is created once, though the answer to the save was lost', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/customers');
  await page.getByRole('button', { exact: true, name: '新增' }).click();
  const drawer = dialog(page, '新增客户');
  // The number arrives by itself, and waiting for it keeps the test from typing into a form that
  // is not ready. Four digits are required at the end: KH-202612-0042 passes, KH-202612-42 does
  // not.
  await expect(drawer.getByLabel('客户编号')).toHaveValue(/^KH-202612-\d{4}$/);
  await expect(drawer.getByText(/^已发布字段：/)).toBeVisible();
  await drawer.getByLabel('客户名称').fill('嘉兴南湖光伏科技有限公司');
  // The first save lacks the grounds for filing and has to be turned down with a message at the
  // form. The fault is arranged only afterwards, so that it meets the complete save.
  await drawer.getByRole('button', { exact: true, name: '保存' }).click();
  await expect(drawer.getByText('请填写建档依据，最多500字。')).toBeVisible();
  await drawer.getByLabel('建档依据').fill('展会名片，对方同意联系');

  gateway.fail({ kind: 'lose-answer', method: 'POST', path: records });
  await drawer.getByRole('button', { exact: true, name: '保存' }).click();
  await expect(drawer.getByText(/^操作未确认，请刷新检查最新资料。/)).toBeVisible();
  // The request number is 36 characters of hex digits and hyphens, the length of a UUID in text
  // form.
  await expect(drawer.getByLabel('建档请求编号（核对用）')).toHaveValue(/^[\da-f-]{36}$/);
  // While the outcome is unknown the fields are locked, so what is checked next is still what was
  // sent.
  await expect(drawer.getByLabel('客户名称')).toBeDisabled();
  await drawer.getByRole('button', { name: '核对建档结果' }).click();

  await expect(drawer).toBeHidden();
  await expect(page.getByText(/^客户已建立。/).first()).toBeVisible();
  // An exact count, because a second customer made by the check would show as a second row.
  await expect(row(page, '嘉兴南湖光伏科技有限公司')).toHaveCount(1);
});

test('creating and releasing go by keyboard alone, in a narrow window', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize({ height: 900, width: 767 });
  await signIn('sales');
  // The layout is asked for in the query before the hash, which keeps it apart from the route. At
  // this width the list consists of cards, hence the `card` locator in place of `row`.
  await page.goto('/?layout=desktop#/sales/customers');
  const card = (name: string) => page.getByRole('article').filter({ hasText: name }).first();
  await expect(card(busy)).toBeVisible();

  await tabTo(page.getByRole('button', { exact: true, name: '新增' }));
  await page.keyboard.press('Enter');
  const drawer = dialog(page, '新增客户');
  // `keyboard.type` goes to whatever has the focus, so this check is also what makes the typing
  // below land in the name field.
  await expect(drawer.getByLabel('客户名称')).toBeFocused();
  await page.keyboard.type('绍兴越城印染有限公司');
  await tabTo(drawer.getByLabel('建档依据'));
  await page.keyboard.type('老客户介绍');
  await page.keyboard.press('Control+s');
  await expect(drawer).toBeHidden();
  await expect(card('绍兴越城印染有限公司')).toBeVisible();
  // The focus has to return to the button that opened the drawer, or a keyboard user would have to
  // start over from the top of the page.
  await expect(page.getByRole('button', { exact: true, name: '新增' })).toBeFocused();

  const more = card(busy).getByRole('button', { name: '更多' });
  await tabTo(more);
  await page.keyboard.press('Enter');
  const release = page.getByRole('menuitem', { name: '释放到公海' });
  // Steps down until the entry has the focus, wherever it stands in the menu. If it never gets it,
  // the loop ends with the test's time limit.
  while (!(await release.evaluate((element) => element === document.activeElement))) {
    await page.keyboard.press('ArrowDown');
  }
  await page.keyboard.press('Enter');
  const question = dialog(page, '释放到公海');
  await expect(question.getByLabel('变更原因')).toBeFocused();
  await page.keyboard.type('三个月没有采购计划');
  await tabTo(question.getByRole('button', { name: '确认' }));
  await page.keyboard.press('Enter');
  await expect(question.getByText(blocked)).toBeVisible();
  await page.keyboard.press('Escape');
  // The reason typed above makes Escape ask first. The cancel button has the focus, so a hasty
  // Enter would discard nothing; Tab goes on to the button that does.
  await expect(dialog(page, /^放弃/).getByRole('button', { name: '取消' })).toBeFocused();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect(question).toBeHidden();
  await expect(more).toBeFocused();

  await card(busy).getByRole('button', { name: '查看' }).press('Enter');
  const view = dialog(page, '查看客户');
  await expect(view).toContainText(busy);
  // `toBeHidden` also passes for text that is not there yet, so the drawer's content is awaited
  // first. The refusal belongs to the release dialog and must not turn up here.
  await expect(view.getByText(blocked)).toBeHidden();
});

test('typed changes are not lost unasked, and not written over those of others', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/customers');
  await row(page, busy).first().getByRole('button', { name: '编辑' }).click();
  const drawer = dialog(page, '编辑客户');
  await drawer.getByLabel('客户名称').fill('杭州云杉精密仪器集团');
  await drawer.getByRole('button', { name: '关闭' }).click();
  // The two questions differ after 修改: here the question mark follows directly, below it is 并离开？.
  // The filter therefore cannot take one for the other.
  await page
    .getByRole('dialog')
    .filter({ hasText: '放弃尚未保存的客户修改？' })
    .getByRole('button', { name: '取消' })
    .click();
  await page.getByRole('link', { name: '跟进动态' }).click();
  await page
    .getByRole('dialog')
    .filter({ hasText: '放弃尚未保存的客户修改并离开？' })
    .getByRole('button', { name: '取消' })
    .click();
  // One check for both cancelled ways out, the close button and the link to another page.
  await expect(drawer.getByLabel('客户名称')).toHaveValue('杭州云杉精密仪器集团');

  const book = gateway.part(customerBook);
  const customer = book.ofTenant(staff.sales.tenantId).find(({ name }) => name === busy);
  // Stands for a colleague's save while the drawer is open. If the customer were not found, the
  // first save below would go through and the expected notice would not come.
  if (customer) book.touch(customer);
  await drawer.getByRole('button', { exact: true, name: '保存' }).click();
  await expect(
    drawer.getByText(/已载入最新资料，您填写的内容仍在，请核对后再提交。$/),
  ).toBeVisible();
  // The first save brought in the latest record but kept the typed name. The second one is made on
  // that basis and is accepted.
  await drawer.getByRole('button', { exact: true, name: '保存' }).click();
  await expect(dialog(page, '查看客户')).toContainText('杭州云杉精密仪器集团');
  await expect(page.getByText('客户资料已保存。').first()).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(row(page, '杭州云杉精密仪器集团')).toHaveCount(1);
});

test('of two who claim a customer the first one gets it', async ({ context, page, signIn }) => {
  const other = await context.newPage();
  await signIn('sales');
  await signIn('colleague', other);
  // Both users get as far as the open claim dialog before either confirms. The second one thus
  // acts on a list that is out of date by then.
  for (const user of [page, other]) {
    await user.goto('/#/sales/customers');
    await user.getByText('可访问客户').click();
    await user.getByTitle('可领取公海').click();
    await user.getByRole('button', { name: '查询' }).click();
    await act(user, '青岛远洲冷链物流有限公司', '领取');
  }
  // Returns the promise of the click, so the callers have to await it.
  const confirm = (user: Page) =>
    dialog(user, '领取').getByRole('button', { name: '确认' }).click();
  await confirm(page);
  await expect(page.getByText('客户操作已完成。').first()).toBeVisible();
  // The claimed one has left the list with the button that had the focus.
  await expect(row(page, '青岛远洲冷链物流有限公司')).toHaveCount(0);
  // A focused button within the table body shows that the focus moved on to another row instead of
  // falling back to the document.
  await expect(page.locator('tbody button:focus')).toBeVisible();
  await confirm(other);
  await expect(dialog(other, '领取').getByText('未能领取：客户已被其他同事领取。')).toBeVisible();
});

test('a merge shows what moves, then puts the customer out of use', async ({ page, signIn }) => {
  await signIn('tenantAdmin');
  await page.goto('/#/sales/customers');
  await act(page, busy, '合并');
  const merge = dialog(page, '合并');
  const confirm = merge.getByRole('button', { name: '确认' });
  const target = merge.getByLabel('合并到目标客户');
  await target.fill('澄观');
  await page.getByTitle('苏州澄观光电科技有限公司', { exact: true }).click();
  await merge.getByLabel('变更原因').fill('同一家公司，重复建档');
  // Target and reason are given, yet confirming stays barred: the preview and the ticked box
  // further down are still to come.
  await expect(confirm).toBeDisabled();
  const preview = merge.getByRole('button', { name: '预览合并影响' });
  await preview.click();
  await expect(merge.getByText('共享授权：1')).toBeVisible();
  await expect(preview).toBeFocused();
  await target.press('ArrowDown');
  await expect(target).toHaveAttribute('aria-expanded', 'true');
  // Escape closes the list of targets but not the merge dialog around it, which the next steps go
  // on using.
  await target.press('Escape');
  await expect(target).toHaveAttribute('aria-expanded', 'false');
  await merge.getByRole('checkbox').check();
  await confirm.click();
  await expect(page.getByText('客户操作已完成。').first()).toBeVisible();
  // The merged customer keeps its row and is marked as out of use, so the test looks for the mark
  // and not for a missing row.
  await expect(row(page, busy).first().getByText('已停用')).toBeVisible();
});

test('a link to one customer narrows the list until all are asked for', async ({
  gateway,
  page,
  signIn,
}) => {
  const book = gateway.part(customerBook);
  const [customer] = book.ofTenant(staff.manager.tenantId);
  await signIn('manager');
  await page.goto(`/#/sales/customers?entityId=${customer?.id}`);
  await expect(page.getByText('共 1 条')).toBeVisible();
  await page.getByRole('button', { name: '显示全部' }).click();
  // Two digits, so from 10 to 99 entries. The single one from the link would not match.
  await expect(page.getByText(/^共 \d{2} 条$/)).toBeVisible();

  // A customer without an owner is one in the pool, which the row has to say.
  const pooled = book.ofTenant(staff.manager.tenantId).find(({ ownerUserId }) => !ownerUserId);
  await page.goto(`/#/sales/customers?entityId=${pooled?.id}`);
  await expect(row(page, pooled?.name ?? '')).toContainText('公海');
});

test('a drawer that does not arrive says so, and opens at the next try', async ({
  page,
  signIn,
}) => {
  // Matches scripts under /assets/ whose name has CustomerDrawer or CustomerActionDialog as the
  // end of a word, such as /assets/CustomerDrawer-x1.js. The route is set before the list opens,
  // so that no early request slips through.
  const drawers = /\/assets\/\w*Customer(?:Drawer|ActionDialog)\b/;
  await page.route(drawers, (route) => route.abort());
  await signIn('sales');
  await page.goto('/#/sales/customers');
  const create = page.getByRole('button', { exact: true, name: '新增' });
  const view = row(page, busy).first().getByRole('button', { name: '查看' });
  const missing = page.getByText(/^页面的这一部分未能载入/).first();
  await view.click();
  await expect(missing).toBeVisible();
  await create.press('Enter');
  await expect(create).toBeFocused();
  await expect(missing).toBeVisible();

  await page.unroute(drawers);
  // The page is not reloaded in between, so this press itself has to fetch the script again after
  // the failed attempt.
  await create.press('Enter');
  await expect(dialog(page, '新增客户').getByLabel('客户名称')).toBeFocused();
  await expect(missing).toBeHidden();
  await page.keyboard.press('Escape');
  await expect(create).toBeFocused();
  await view.press('Enter');
  // Here the dialog itself takes the focus, whereas the one for a new customer puts it into the
  // name field.
  await expect(dialog(page, '查看客户')).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(view).toBeFocused();
});

test('an open tab comes back as it was left, with what changed meanwhile', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto(
    '/#/sales/customers?status=ACTIVE&source=overview&metric=customers-active&metricValue=3',
  );
  // The figure in the note comes from `metricValue=3` in the address.
  const note = page.getByText(/^来自今日经营：合作中客户，为 3 个/);
  await expect(note).toBeVisible();
  await page.getByRole('textbox', { name: '关键词' }).fill('云杉');
  await page.getByRole('textbox', { name: '关键词' }).press('Enter');
  // A search of the user's own replaces what the link had set: the note goes, and so does the
  // query in the address.
  await expect(note).toBeHidden();
  await expect(page).toHaveURL(/\/sales\/customers$/);
  await expect(row(page, '长沙岳麓')).toHaveCount(0);
  await row(page, busy).first().getByRole('button', { name: '查看' }).click();
  await expect(dialog(page, '查看客户')).toBeVisible();
  await page.keyboard.press('Escape');

  await page.getByRole('link', { name: '跟进动态' }).click();
  await expect(row(page, busy)).toHaveCount(0);
  const book = gateway.part(customerBook);
  const customer = book.ofTenant(staff.sales.tenantId).find(({ name }) => name === busy);
  // Changes the record while another tab is shown. The new name still contains 云杉, so the kept
  // search finds it; seeing it proves that the list was read again and not just shown as before.
  if (customer) customer.name = '杭州云杉精密仪器集团';
  await page.getByRole('tab', { name: '客户', exact: true }).click();
  await expect(row(page, '杭州云杉精密仪器集团').first()).toBeVisible();
  await expect(row(page, '长沙岳麓')).toHaveCount(0);
  await expect(page.getByRole('textbox', { name: '关键词' })).toHaveValue('云杉');
});
