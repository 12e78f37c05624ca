/*
 * Plays the work on contacts and their numbers under the `phone` settings: revealing a masked
 * number, adding contacts and numbers, choosing the main contact and retrying an upload. Faults
 * are armed on the gateway shortly before the click that sends the request. Afterwards the page is
 * checked, and where a loss or a repetition could go unnoticed there, the gateway's own book as
 * well.
 */
import type { Page } from '@playwright/test';

import { contactBook } from '../gateway/services/customers/contact-book';
import { customerBook } from '../gateway/services/customers/customer-book';
import { expect, phone, test } from './fixtures';
import { button, title } from './questions';

test.use(phone);

const points = (page: Page) => page.getByRole('list', { exact: true, name: '联系方式' });

async function openContact(page: Page, name: string) {
  await page.goto('/#/sales/contacts');
  // `first()` is needed as soon as the list offers more than one button for the name, since
  // Playwright refuses to click an ambiguous locator.
  await button(page, `查看：${name}`).first().click();
  await expect(title(page, name)).toBeVisible();
}

/**
 * Stops short of sending: the caller presses 查看明文 itself, and so can first check the validation.
 */
async function askForMobile(page: Page, reason: string) {
  await button(page, '查看手机明文').click();
  await page.getByRole('textbox', { name: '查看原因' }).fill(reason);
}

test('a contact point is shown for a reason, for half a minute, and written down', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  await signIn('sales');
  await openContact(page, '张婉清');
  await expect(points(page)).toContainText('138****0000');

  // One character is below the minimum of two, so the message appears once the field is left and
  // the reveal cannot be sent.
  await askForMobile(page, 'a');
  await page.getByRole('textbox', { name: '查看原因' }).blur();
  await expect(page.getByText('查看原因需填写2至500个字符。')).toBeVisible();
  await expect(button(page, '查看明文')).toBeDisabled();
  await page.getByRole('textbox', { name: '查看原因' }).fill('回电确认演示时间');
  await button(page, '查看明文').click();
  await expect(points(page)).toContainText('13820000000');
  await expect(page.getByText('本次查看已记录。')).toBeVisible();
  await expect(page.getByRole('link', { name: '拨打该手机号' })).toHaveAttribute(
    'href',
    'tel:13820000000',
  );
  await expect(button(page, '立即隐藏')).toBeFocused();

  // Its half minute began before the journey looked.
  await time.pass(20_000);
  // 20 of the 30 seconds have passed and the number must still be readable; the next 10 complete
  // the half minute and the mask must be back.
  await expect(points(page)).toContainText('13820000000');
  await time.pass(10_000);
  await expect(points(page)).toContainText('138****0000');
  await expect(page.getByText('已隐藏明文').first()).toBeVisible();
  await expect(button(page, '查看手机明文')).toBeFocused();
  // `toMatchObject` also compares the length of an array, so this proves exactly one audit entry:
  // the one-character reason left none.
  expect(gateway.part(contactBook).audits).toMatchObject([{ reason: '回电确认演示时间' }]);
});

test('a reveal whose answer got lost, or is that of another point, shows nothing', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openContact(page, '张婉清');
  // The gateway carries out the request and only the answer is lost, which is why one audit entry
  // is expected below although no number was shown.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /reveal$/ });
  await askForMobile(page, '回电确认演示时间');
  await button(page, '查看明文').click();
  await expect(page.getByText('本次查看可能已记录访问，但明文没有返回。')).toBeVisible();
  await expect(points(page)).toBeHidden();
  await button(page, '刷新核对').click();
  await expect(points(page)).toContainText('138****0000');
  expect(gateway.part(contactBook).audits).toHaveLength(1);

  // A successful status is not enough: the ids in this answer belong to another point, so the page
  // has to reject it and must not show its value.
  const body = { contactId: 'other', id: 'other', value: '13700000000' };
  gateway.fail({ body, kind: 'status', method: 'POST', path: /reveal$/, status: 200 });
  await askForMobile(page, '回电确认演示时间');
  await button(page, '查看明文').click();
  await expect(page.getByText('操作未获确认，请刷新核对权限')).toBeVisible();
  await expect(page.getByText(body.value)).toBeHidden();
});

test('a refused reveal says why, and costs no words', async ({ gateway, page, signIn }) => {
  await signIn('sales');
  await openContact(page, '张婉清');
  await askForMobile(page, '回电确认演示时间');
  const refusal = { code: 'REVEAL_LIMIT', message: '今日查看次数已用完。' };
  gateway.fail({ body: refusal, kind: 'status', method: 'POST', path: /reveal$/, status: 422 });
  await button(page, '查看明文').click();
  await expect(page.getByText(/今日查看次数已用完。$/)).toBeVisible();
  // Closing the sheet must not discard the reason, which is expected in the field when it is
  // opened again.
  await page.keyboard.press('Escape');
  await button(page, '查看手机明文').click();
  await expect(page.getByRole('textbox', { name: '查看原因' })).toHaveValue('回电确认演示时间');
  // The fault was used up by the first request, so the same reason now gets through without
  // anything being reset.
  await button(page, '查看明文').click();
  await expect(points(page)).toContainText('13820000000');
});

test('a contact whose answer got lost exists once, and gets its mobile number', async ({
  gateway,
  page,
  signIn,
}) => {
  // The journey needs at least one customer in the book; with none, the address would carry the
  // text "undefined". The form is later checked against the name in the book, not against the one
  // in the address.
  const customer = [...gateway.part(customerBook).customers.values()][0];
  await signIn('sales');
  await page.goto(`/#/sales/contacts?customerId=${customer?.id}&customerName=云杉`);
  await expect(page.getByText('共 1 条')).toBeVisible();
  await button(page, '新增联系人').click();
  await expect(button(page, `所属客户：${customer?.name}`)).toBeVisible();
  await page.getByRole('textbox', { name: '姓名' }).fill('顾南风');
  // The pattern ends in `contacts$`, so it cannot hit the later request for contact points. The
  // contact is saved here although the page hears nothing, and the refresh has to find it instead
  // of creating a second one.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /contacts$/ });
  await button(page, '保存').click();
  await button(page, '刷新核对').click();
  await expect(page.getByText('已新增联系人')).toBeVisible();
  await expect(title(page, '顾南风')).toBeVisible();

  await button(page, '新增联系方式').click();
  // Three digits fall short of the minimum of five, so the form answers with a link to the error.
  await page.getByRole('textbox', { name: '完整新值' }).fill('139');
  await button(page, '保存').click();
  await expect(
    page.getByRole('link', { name: '电话需为5至40个数字或电话格式字符。' }),
  ).toBeVisible();
  await page.getByRole('textbox', { name: '完整新值' }).fill('13912345678');
  await button(page, '保存').click();
  await expect(page.getByText('联系方式已更新，列表仅显示掩码。')).toBeVisible();
  // The mask keeps the first three and the last four digits: 13912345678 becomes 139****5678.
  await expect(points(page)).toContainText('139****5678');

  await button(page, '返回联系人').click();
  await expect(page.getByText('共 2 条')).toBeVisible();
  // The list went from one contact to two, and the new name occurs once, so the lost answer led to
  // no duplicate.
  await expect(button(page, '查看：顾南风')).toHaveCount(1);
});

test('a number that was saved although the service failed stands there once', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openContact(page, '张婉清');
  await button(page, '新增联系方式').click();
  await page.getByRole('textbox', { name: '完整新值' }).fill('13700001111');
  // Unlike a plain `status` fault, this one answers 503 after the number has been stored.
  gateway.fail({ kind: 'status-after', method: 'POST', path: /contact-points$/, status: 503 });
  await button(page, '保存').click();
  // Saving stays blocked until the page has refreshed, since another press could store the same
  // number twice.
  await expect(button(page, '保存')).toBeDisabled();
  await button(page, '刷新核对').click();
  await expect(points(page).getByText('137****1111')).toHaveCount(1);
});

test('the main contact changes; who came too late reads the contact again', async ({
  gateway,
  page,
  signIn,
}) => {
  const book = gateway.part(contactBook);
  // Takes the third contact of the book, in the order in which the map holds them.
  const [, , second] = book.contacts.values();
  await signIn('everything');
  await page.goto(`/#/sales/contacts?entityId=${second?.id}`);
  await expect(title(page, second?.displayName ?? '')).toBeVisible();
  const choose = async () => {
    await button(page, '更多记录操作').click();
    await button(page, '设为主联系人').click();
    await page
      .getByRole('dialog', { name: '设为主联系人？' })
      .getByRole('button', { name: '设为主联系人' })
      .click();
  };
  // Has to happen after the page has loaded the contact: the page then holds an outdated state,
  // its first choice is turned down and the contact is read again. The second choice works on the
  // fresh state.
  if (second) book.touch(second);
  await choose();
  await expect(page.getByText('资料已被他人修改，已为您刷新，请核对后再保存。')).toBeVisible();
  await choose();
  await expect(page.getByText('已设为主联系人')).toBeVisible();
  // Compares the whole list of main contacts of this customer, so a former one that kept its mark
  // would fail the journey too.
  expect(book.ofCustomer(second?.customerId ?? '').filter(({ primary }) => primary)).toEqual([
    second,
  ]);
});

test('a file that was not uploaded waits while the contact is edited', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openContact(page, '张婉清');
  gateway.fail({ kind: 'status', method: 'POST', path: /record-files/, status: 503 });
  await button(page, '添加附件').click();
  // The wait starts before the click and is awaited only afterwards; begun later, it could miss
  // the event.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: '选择文件' }).click();
  const name = '名片.txt';
  await (await chooser).setFiles([{ buffer: Buffer.from(name), mimeType: 'text/plain', name }]);
  await page.getByRole('button', { name: /^上传/ }).click();
  await expect(button(page, `重试上传：${name}`)).toBeVisible();

  // The edit falls between the failed upload and its retry. The retry then works without choosing
  // the file again, so the page must have kept it while the contact was saved and shown under its
  // new name.
  await button(page, '编辑联系人').click();
  await page.getByRole('textbox', { name: '姓名' }).fill('张婉青');
  await button(page, '保存').click();
  await expect(title(page, '张婉青')).toBeVisible();
  await button(page, `重试上传：${name}`).click();
  await expect(button(page, `下载 ${name}`)).toBeVisible();
});
