/*
 * Works on media accounts and operation gates from a phone, where going back closes what is open
 * instead of leaving the page. Typed words must outlive a back step and a lost answer, and the
 * gateway's stored records show that a change was made once or not at all.
 */
import { mediaBook } from '../gateway/services/new-media/media-book';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { expect, phone, staff, test } from './fixtures';
import { button, dialog, title } from './questions';

test.use(phone);

test('an account is looked up and changed on the road, though an answer is lost', async ({
  gateway,
  page,
  signIn,
}) => {
  // The list is taken before the edit and counted after it, so the change has to show in this same
  // array.
  const { accounts } = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
  await signIn('manager');
  // Opened by a link: back closes what is open all the same.
  await page.goto('/#/agent/new-media-growth');
  await page.getByRole('searchbox').fill('8870');
  await page.keyboard.press('Enter');
  await button(page, '查看：老周讲检测').click();
  await expect(title(page, '老周讲检测')).toBeVisible();
  await button(page, '编辑').click();
  await page.getByLabel('媒体账号名称').fill('');
  await button(page, '保存台账修改').click();
  await expect(page.getByRole('alert').first()).toContainText('请填写媒体账号名称');
  await page.getByLabel('媒体账号名称').fill('老周讲质检');
  // Back with unsaved words asks first; answering no stays on the form with the new name still
  // typed.
  await page.goBack();
  await dialog(page, '放弃尚未保存的内容？').getByRole('button', { name: '取消' }).click();
  // No method is named, so any request for a single account would match. It is armed only after
  // the account has been opened, so that reading it is not what fails.
  gateway.fail({ kind: 'lose-answer', path: /accounts\/[^/]+$/ });
  await button(page, '保存台账修改').click();
  await expect(page.getByRole('alert').filter({ hasText: '结果未确认' }).first()).toBeVisible();
  await button(page, '保存台账修改').click();
  await expect(title(page, '老周讲质检')).toBeVisible();
  expect(accounts.filter(({ accountName }) => accountName === '老周讲质检')).toHaveLength(1);
  await page.goBack();
  await expect(title(page, '新媒体获客专员')).toBeVisible();
});

test('a gate is approved with a lost answer, the next one turned down', async ({
  gateway,
  page,
  signIn,
}) => {
  const gate = page.getByRole('button', { name: /^核发增值税发票/ });
  const number = page.getByRole('textbox', { name: '正式增值税发票号码' });
  const issued = () =>
    gateway
      .part(tradeBook)
      .of('invoices')
      .filter(({ fields }) => fields.issuedInvoiceNumber === '26312000008888');
  await signIn('tenantAdmin');
  await page.goto('/#/agent/operator-orchestration');
  await gate.click();
  await button(page, '批准并执行').click();
  await expect(page.getByText(/^核发增值税发票前，请填写/)).toBeVisible();
  await number.fill('26312000008888');

  // The question goes with what it is about, answered with no.
  const question = page.getByText('确认已人工核实上述业务事实并执行该门禁操作？');
  await button(page, '批准并执行').click();
  await expect(question).toBeVisible();
  await page.goBack();
  await expect(question).toBeHidden();
  expect(issued()).toEqual([]);

  // What was typed stays, whichever way the gate is left.
  await button(page, '前往发票管理').click();
  await expect(title(page, '发票')).toBeVisible();
  await page.goBack();
  await expect(number).toHaveValue('26312000008888');
  // The first back returned from the invoices to the gate, this one closes the gate, so the number
  // is found again after a full reopening.
  await page.goBack();
  await gate.click();
  await expect(number).toHaveValue('26312000008888');

  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /\/decide$/ });
  await button(page, '批准并执行').click();
  await button(page, '确认').click();
  // Here the page checks the lost answer by itself: no second press is needed before the gate
  // disappears.
  await expect(page.getByText(/^已核对：已批准并执行：核发增值税发票/)).toBeVisible();
  await expect(gate).toBeHidden();
  expect(issued()).toHaveLength(1);

  const next = page.getByRole('button', { name: /^核销对公到账/ });
  await next.click();
  await button(page, '驳回').click();
  await button(page, '确认').click();
  await expect(page.getByText(/^已驳回门禁事项：核销对公到账/).first()).toBeVisible();
  await expect(next).toBeHidden();
});
