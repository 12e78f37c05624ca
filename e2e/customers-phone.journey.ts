/*
 * These journeys take the customer pages through their phone form, above all where an answer is
 * lost, late or refused, or where a colleague changes the same customer meanwhile. The helpers at
 * the top bring the page to a known screen; the tests then arrange a fault with `gateway.fail`,
 * press on and follow how the page recovers. What the screen claims is often compared with the
 * gateway's own books, since a duplicate or a wrong owner might not show there. A fault has to be
 * arranged before the request that it is meant for.
 */
import type { Page } from '@playwright/test';

import { customerBook } from '../gateway/services/customers/customer-book';
import { fileBook } from '../gateway/services/record-files/file-book';
import type { GatewayInstance } from '../gateway/core/types';
import { expect, phone, staff, test } from './fixtures';
import { button, field, title } from './questions';

// Applies to the whole file, and pages that a test opens itself in the same context get these
// settings as well.
test.use(phone);

/** The busy one has an open opportunity, the quiet one nothing under way. */
const busy = '杭州云杉精密仪器有限公司';
const quiet = '长沙岳麓生物科技有限公司';
/**
 * Has no owner and waits in the pool, so a link to it leads to the question whether to claim it.
 */
const waiting = '青岛远洲冷链物流有限公司';

/**
 * Returns a list and not a single customer so that tests can count: 0 means nothing was created, 2
 * would mean a duplicate. The name has to match exactly, over the whole book.
 */
function customersNamed(gateway: GatewayInstance, name: string) {
  const { customers } = gateway.part(customerBook);
  return [...customers.values()].filter((customer) => customer.name === name);
}

/**
 * Hands out the gateway's own record, so assigning to it changes what the pages read next. After a
 * renaming the old name no longer finds it; a test that needs it again has to keep the object. An
 * unknown name throws and does not pass on undefined.
 */
function customerNamed(gateway: GatewayInstance, name: string) {
  const [customer] = customersNamed(gateway, name);
  if (!customer) throw new Error(`No customer is called ${name}`);
  return customer;
}

/**
 * Stops right after the press on save, without waiting for a result, because the callers expect
 * different ones. An empty name is allowed and leads to the message about the required field. The
 * number is awaited first, since the form fills it in by itself.
 */
async function fillNewCustomer(page: Page, name: string) {
  await page.goto('/#/sales/customers');
  await button(page, '新增客户').click();
  await expect(field(page, '客户编号')).toHaveValue(/^KH-/);
  await field(page, '客户名称').fill(name);
  await field(page, '建档依据').fill('渠道推荐，已签年度供货协议');
  await button(page, '保存').click();
}

async function openCustomer(page: Page, name: string) {
  await page.goto('/#/sales/customers');
  await button(page, `查看：${name}`).click();
  // Waits for the title so that the caller's next press cannot land on the list.
  await expect(title(page, name)).toBeVisible();
}

async function openCollaboration(page: Page, name: string) {
  await page.goto('/#/sales/customers');
  await button(page, `更多操作：${name}`).click();
  await button(page, '协作与公海').click();
  await expect(title(page, name)).toBeVisible();
}

test('a new customer opens at once and stands in the list', async ({ page, signIn }) => {
  await signIn('sales');
  // The grounds are filled in by the helper, so the name is the one thing missing. The link in the
  // message has to lead to that field.
  await fillNewCustomer(page, '');
  await page.getByRole('link', { name: '客户名称：客户名称必填。' }).click();
  await expect(field(page, '客户名称')).toBeFocused();
  await field(page, '客户名称').fill('嘉兴南湖光伏科技有限公司');
  await button(page, '保存').click();
  await expect(page.getByText('已新增客户')).toBeVisible();
  await expect(title(page, '嘉兴南湖光伏科技有限公司')).toBeVisible();
  await expect(page.getByText('独立建档')).toBeVisible();
  await button(page, '返回客户').click();
  await expect(button(page, '查看：嘉兴南湖光伏科技有限公司')).toBeVisible();
});

// One test for each way in which an answer can go missing. The kind is part of the title because
// Playwright wants titles to be unique, and `as const` keeps the three as literal types.
for (const kind of ['lose-answer', 'cut-off', 'empty'] as const) {
  test(`a customer whose answer did not arrive whole (${kind}) is found and exists once`, async ({
    gateway,
    page,
    signIn,
  }) => {
    const name = '嘉兴南湖光伏科技有限公司';
    gateway.fail({ kind, method: 'POST', path: '/crm-api/v1/customer-records' });
    await signIn('sales');
    await fillNewCustomer(page, name);
    await expect(page.getByText('结果未知，请先刷新核对，不要重复提交。')).toBeVisible();
    await button(page, '刷新核对').click();
    await expect(title(page, name)).toBeVisible();
    // Counted in the book: the check has to find the customer from the first request and must not
    // make another.
    expect(customersNamed(gateway, name)).toHaveLength(1);
  });
}

test('a refusal of the repeated request proves that there is no customer yet', async ({
  gateway,
  page,
  signIn,
}) => {
  const name = '嘉兴南湖光伏科技有限公司';
  const path = '/crm-api/v1/customer-records';
  // Unlike the faults above, this one strikes before the customer is created, so the check has to
  // come to the opposite result.
  gateway.fail({ kind: 'drop-before', method: 'POST', path });
  await signIn('sales');
  await fillNewCustomer(page, name);
  const number = await field(page, '客户编号').inputValue();
  // Gives the number to another customer in the meantime. The repeated request now collides with
  // it and is refused, which it would not be if the first one had created the customer.
  customerNamed(gateway, quiet).customerNumber = number;
  await button(page, '刷新核对').click();
  await expect(page.getByText(/^已核对：客户没有建立。/)).toBeVisible();
  // Appending to the taken number makes a free one: KH-1 would become KH-1-2.
  await field(page, '客户编号').fill(`${number}-2`);
  await button(page, '重新提交').click();
  await expect(title(page, name)).toBeVisible();
  expect(customersNamed(gateway, name)).toHaveLength(1);
});

test('an edit never writes over what a colleague changed', async ({ gateway, page, signIn }) => {
  await signIn('sales');
  await openCustomer(page, quiet);
  await button(page, '编辑客户').click();
  const customer = customerNamed(gateway, quiet);
  // The colleague's change comes after the form was opened. Any earlier, the form would have
  // loaded the new name and there would be no conflict.
  customer.name = '长沙岳麓生物制药有限公司';
  gateway.part(customerBook).touch(customer);

  await field(page, '客户名称').fill('岳麓生物');
  await button(page, '保存').click();
  await expect(page.getByText('资料已被他人修改，已为您刷新，请核对后再保存。')).toBeVisible();
  await expect(
    page.getByText('“客户名称”现为“长沙岳麓生物制药有限公司”，您填写的内容已保留。'),
  ).toBeVisible();
  // The typed name survives the refresh, while the colleague's is quoted in the message above. The
  // user decides, and the next save is accepted.
  await expect(field(page, '客户名称')).toHaveValue('岳麓生物');
  await field(page, '客户名称').fill('长沙岳麓生物制药股份有限公司');
  await button(page, '保存').click();
  await expect(page.getByText('已保存')).toBeVisible();
  await expect(title(page, '长沙岳麓生物制药股份有限公司')).toBeVisible();
  await button(page, '返回客户').click();
  await expect(button(page, '查看：长沙岳麓生物制药股份有限公司')).toBeVisible();
});

test('a customer saved but answered 503 takes the name typed since', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  const path = '/crm-api/v1/customer-records';
  // The customer is stored although the answer is a 503, so the form cannot know that it exists.
  gateway.fail({ kind: 'status-after', method: 'POST', path, status: 503 });
  await fillNewCustomer(page, '绍兴越城纺织有限公司');
  await expect(page.getByText(/^服务暂时不可用/)).toBeVisible();
  await field(page, '客户名称').fill('绍兴越城纺织科技有限公司');
  await button(page, '保存').click();
  await expect(title(page, '绍兴越城纺织科技有限公司')).toBeVisible();
  expect(customersNamed(gateway, '绍兴越城纺织科技有限公司')).toHaveLength(1);
  // Both counts are needed: one customer under the later name and none under the earlier shows
  // that the second save changed the first record and did not add to it.
  expect(customersNamed(gateway, '绍兴越城纺织有限公司')).toHaveLength(0);
});

test('a finger that taps save once more presses nothing of the next screen', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openCustomer(page, quiet);
  // Measured on the customer's page before the form opens. The same spot on the form is the save
  // button, which is how one finger can hit both. The offsets move from the button's corner to its
  // inside.
  const place = await button(page, '写跟进').boundingBox();
  const at = { x: (place?.x ?? 0) + 100, y: (place?.y ?? 0) + 20 };
  await button(page, '编辑客户').click();
  await field(page, '客户名称').fill('长沙岳麓生物');
  // Holds the save back for 600 ms, so that the watcher below is at work before the screen
  // changes.
  gateway.fail({ delay: 600, kind: 'delay', method: 'PUT', path: /customer-records/ });
  // Within a moment of the next screen: only the page itself is quick enough on any machine.
  const again = page.evaluate(async ({ x, y }) => {
    const there = () => document.elementFromPoint(x, y)?.closest('button');
    // Looks once per frame at what lies under the finger, until it is the button of the next
    // screen.
    while (there()?.textContent?.trim() !== '写跟进') await new Promise(requestAnimationFrame);
    // A single click that says it comes from touch, as the second tap of a finger would.
    const touch = { clientX: x, clientY: y, detail: 1, pointerType: 'touch' };
    there()?.dispatchEvent(
      new PointerEvent('click', { ...touch, bubbles: true, cancelable: true }),
    );
  }, at);
  await page.touchscreen.tap(at.x, at.y);
  await again;
  await expect(page.getByText('已保存')).toBeVisible();
  // The customer's page is still there, so the second tap did not open the follow-up form.
  await expect(title(page, '长沙岳麓生物')).toBeVisible();
  // A first press counts, however quick.
  await button(page, '写跟进').click();
  await expect(title(page, '写跟进')).toBeVisible();
});

test('what a customer gained on another page is there on the way back', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await openCustomer(page, quiet);
  await button(page, '全部联系人与联系方式').click();
  await button(page, '新增联系人').first().click();
  await field(page, '姓名').fill('陆知远');
  await page.getByRole('checkbox', { name: '设为主联系人' }).check();
  await button(page, '保存').click();
  await expect(title(page, '陆知远')).toBeVisible();
  await button(page, '返回联系人').click();
  // Goes back through the browser's history to a page that was read before the contact existed. It
  // has to show the new primary contact and not what it knew then.
  await page.goBack();
  await expect(title(page, quiet)).toBeVisible();
  await expect(page.getByText('主联系人 陆知远').first()).toBeVisible();
});

test('a follow-up whose file failed is there, however its form is left', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openCustomer(page, quiet);
  await button(page, '写跟进').click();
  await field(page, '跟进内容').fill('已寄出样品。');
  // The file is made from memory, so the test needs none on disk.
  const content = { buffer: Buffer.from('样品清单'), mimeType: 'text/plain' };
  const files = page.getByLabel('选择文件').last();
  await files.setInputFiles({ ...content, name: '样品清单.txt' });
  // Hits the upload only. The follow-up is sent to another path and is stored.
  gateway.fail({ kind: 'status', method: 'POST', path: /record-files/, status: 503 });
  await button(page, '提交').click();
  await expect(page.getByText('跟进记录已保存，1 个附件上传失败。')).toBeVisible();
  await page.getByRole('banner').getByRole('button', { name: /^返回/ }).click();
  // Strict locators fail on more than one match, so this also shows that the follow-up is not
  // listed twice.
  await expect(page.getByRole('listitem').filter({ hasText: '已寄出样品。' })).toBeVisible();
});

test('a customer filed for a colleague is not opened', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto('/#/sales/customers');
  await button(page, '新增客户').click();
  await expect(field(page, '客户编号')).toHaveValue(/^KH-/);
  await field(page, '客户名称').fill('舟山定海船舶配件有限公司');
  await page.getByRole('button', { name: /^负责人/ }).click();
  // The choice of owner may be built from options or from radio buttons, and `or` takes either.
  // The test counts on the last entry being a colleague, not the signed-in user.
  await page.getByRole('option').or(page.getByRole('radio')).last().click();
  await field(page, '建档依据').fill('同事的老客户');
  await button(page, '保存').click();
  await expect(page.getByText(/^已新增客户“舟山定海船舶配件有限公司”，负责人为/)).toBeVisible();
  // The list is still shown, where a customer of the user's own would have been opened.
  await expect(button(page, `查看：${quiet}`)).toBeVisible();
});

test('a customer that is no longer shared shows nothing, and leaves the list', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('colleague');
  await page.goto('/#/sales/customers');
  await expect(button(page, `查看：${busy}`)).toBeVisible();
  const customer = customerNamed(gateway, busy);
  // With null the colleague's share is taken away, after the list with the customer was loaded.
  // The press below therefore comes from an outdated list.
  gateway.part(customerBook).setShare(customer, staff.sales, staff.colleague.id, null);
  await button(page, `查看：${busy}`).click();
  await expect(page.getByText('记录不存在或您没有权限。')).toBeVisible();
  // The list had already brought the number to the page. It must not be shown from there once the
  // read is refused.
  await expect(page.getByText(customer.customerNumber)).toBeHidden();
  await page.getByRole('main').getByRole('button', { name: '返回客户' }).click();
  await expect(title(page, '客户')).toBeVisible();
  await expect(button(page, `查看：${busy}`)).toBeHidden();
});

test('a customer opens at the second try while the first read still hangs', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  const path = `/crm-api/v1/customer-records/${customerNamed(gateway, quiet).id}`;
  gateway.fail({ delay: 9000, kind: 'delay', path });
  await openCustomer(page, quiet);
  await button(page, '返回客户').click();
  await button(page, `查看：${quiet}`).click();
  // The wait of 6000 ms is shorter than the 9000 ms for which the first read hangs. The details
  // can thus only come from the second one.
  await expect(page.getByText('系统资料（只读）')).toBeVisible({ timeout: 6000 });
});

test('open business keeps a customer from being released', async ({ gateway, page, signIn }) => {
  await signIn('sales');
  await openCollaboration(page, busy);
  await button(page, '释放到公海').click();
  const sheet = page.getByRole('dialog', { name: '释放到公海' });
  await sheet.getByRole('button', { name: '确认释放' }).click();
  // The empty reason is turned down at the form. Only with a longer one does the request get as
  // far as the open opportunity.
  await expect(sheet.getByText('原因至少填写两个字。')).toBeVisible();
  await field(page, '释放原因').fill('三个月没有采购计划');
  await sheet.getByRole('button', { name: '确认释放' }).click();
  await expect(sheet.getByText('客户暂不能进入公海')).toBeVisible();
  await expect(sheet.getByText('存在活跃商机')).toBeVisible();
  await expect(sheet.getByRole('button', { name: '确认释放' })).toBeDisabled();
  // The refusal holds in the book too, where the customer still belongs to the same owner.
  expect(customerNamed(gateway, busy).ownerUserId).toBe(staff.sales.id);
});

test('a release whose answer got lost is found in the pool, from where a colleague claims', async ({
  context,
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openCollaboration(page, quiet);
  await button(page, '释放到公海').click();
  await field(page, '释放原因').fill('三个月没有采购计划');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /pool\/release$/ });
  await button(page, '确认释放').click();
  // The release did take place, so the check has to find the customer in the pool and must not
  // report a failure.
  await button(page, '刷新核对').click();
  await expect(page.getByText('已释放到公海')).toBeVisible();
  await expect(button(page, `领取该公海客户：${quiet}`)).toBeVisible();

  const other = await context.newPage();
  await signIn('colleague', other);
  await other.goto('/#/sales/customer-operations');
  await button(other, `领取该公海客户：${quiet}`).click();
  await button(other, '确认领取').click();
  await expect(other.getByText('已领取，您是该客户的负责人')).toBeVisible();
  await expect(title(other, quiet)).toBeVisible();

  // This page has not been refreshed since the colleague's claim and still offers the button. The
  // refusal has to come from the gateway, and going back then removes the entry.
  await button(page, `领取该公海客户：${quiet}`).click();
  await button(page, '确认领取').click();
  await expect(page.getByText('未能领取：客户已被其他同事领取。')).toBeVisible();
  await button(page, '返回公海').click();
  await expect(button(page, `领取该公海客户：${quiet}`)).toBeHidden();
  expect(customerNamed(gateway, quiet).ownerUserId).toBe(staff.colleague.id);
});

test('a link to a waiting customer asks to claim it', async ({ gateway, page, signIn }) => {
  await signIn('sales');
  const { id } = customerNamed(gateway, waiting);
  await page.goto(`/#/sales/customer-operations?customerId=${id}`);
  await expect(page.getByRole('dialog', { name: `领取“${waiting}”？` })).toBeVisible();
  // The id is gone from the address once the question is asked, so a reload would not ask again.
  await expect(page).toHaveURL(/customer-operations$/);
});

test('a customer handed over is gone, though the answer got lost', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openCollaboration(page, quiet);
  await button(page, '转交负责人').click();
  await page.getByRole('radio', { name: /^何静怡/ }).click();
  await field(page, '变更原因').fill('区域调整');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /transfer$/ });
  await button(page, '确认转交').click();
  await button(page, '刷新核对').click();
  await expect(page.getByText('负责人已变更，客户已不在您的名下')).toBeVisible();
  // The former owner lands on the general page, since the customer is no longer theirs to look at.
  await expect(title(page, '客户协作与公海')).toBeVisible();
  expect(customerNamed(gateway, quiet).ownerUserId).toBe(staff.manager.id);
  // One step back in the history leads to the list from which `openCollaboration` had started.
  await page.goBack();
  await expect(title(page, '客户')).toBeVisible();
  await expect(button(page, `查看：${quiet}`)).toBeHidden();
});

test('a reason that was extended after the customer had been handed over is not dropped unsaid', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openCollaboration(page, quiet);
  await button(page, '转交负责人').click();
  await page.getByRole('radio', { name: /^何静怡/ }).click();
  await field(page, '变更原因').fill('区域调整');
  // The transfer is carried out with the short reason and then answered with 503. Sending the
  // longer reason cannot change it any more, which the page has to say.
  gateway.fail({ kind: 'status-after', method: 'POST', path: /transfer$/, status: 503 });
  await button(page, '确认转交').click();
  await expect(page.getByText(/^服务暂时不可用/)).toBeVisible();
  await field(page, '变更原因').fill('区域调整，并保留原合同条款');
  await button(page, '确认转交').click();
  await expect(page.getByText('已保存，但“变更原因”的修改没有保存，请核对。')).toBeVisible();
  await expect(title(page, '客户协作与公海')).toBeVisible();
});

test('of three attachments the refused one is sent again, the others are not', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openCustomer(page, quiet);
  const upload = { method: 'POST', path: /record-files/ };
  // Two faults for the same path, used up in order: the first upload is merely late, the second
  // gets a 503, and the third goes through.
  gateway.fail({ ...upload, kind: 'delay' });
  gateway.fail({ ...upload, kind: 'status', status: 503 });

  await button(page, '添加附件').click();
  // Starts to listen before the click, because the event could otherwise be over before anyone
  // waits for it.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '选择文件' }).click();
  const names = ['报价单.txt', '技术参数.txt', '场地照片说明.txt'];
  await (
    await chooser
  ).setFiles(names.map((name) => ({ buffer: Buffer.from(name), mimeType: 'text/plain', name })));
  await page.getByRole('button', { name: /^上传/ }).click();
  // Three files were chosen and one was refused, which leaves two. The retry then reports 1, as it
  // sends that one alone.
  await expect(page.getByText('已上传 2 个附件，1 个未完成，可在附件中重试或核对')).toBeVisible();
  await button(page, '重试上传：技术参数.txt').click();
  await expect(page.getByText('已上传 1 个附件')).toBeVisible();
  for (const name of names) await expect(button(page, `下载 ${name}`)).toHaveCount(1);
  await expect(button(page, '重试上传：技术参数.txt')).toBeHidden();

  const { files } = gateway.part(fileBook).shelf('CUSTOMER', customerNamed(gateway, quiet).id);
  // Leaves out files that the customer may have had before. A file stored twice would stay in
  // twice and make the comparison fail.
  const stored = files.map(({ filename }) => filename).filter((name) => names.includes(name));
  // Sorted on both sides because the order of arrival does not matter. `names` is copied first,
  // since `sort` works in place.
  expect(stored.sort()).toEqual([...names].sort());
});
