/*
 * Moves an opportunity to its next stage on a phone and checks the documents that the service
 * writes on the way. A lost answer is followed by the same press again, which must lead to the
 * document already written and not to another. The last part takes the opportunity away from its
 * owner in the gateway and checks that the typed text outlives the refusal.
 */
import { staff } from '../gateway/core/people';
import { opportunityBook } from '../gateway/services/opportunities/opportunity-book';
import { expect, phone, test } from './fixtures';
import { button } from './questions';

test.use(phone);

test('what the service writes for a stage is written once, though the answer was lost', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/opportunities');
  await page
    .getByRole('button', { name: /^查看：.*三坐标测量设备/ })
    .first()
    .click();
  await button(page, '推进阶段').first().click();
  const memo = button(page, /^AI生成谈判备忘录/);
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /stage-documents$/ });
  await memo.click();
  await expect(page.getByText(/结果未确认，请先核对最新内容再试。$/)).toBeVisible();
  await memo.click();
  // The first press had already written the memo, so V1 after the second press shows that no
  // second version came about.
  await expect(page.getByText(/^已AI生成谈判备忘录：.*（V1）/)).toBeVisible();

  await button(page, /^AI生成变更报价单/).click();
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('button', { name: /报价产品/ }).click();
  // The product list opens as a dialog over the sheet; the last one in the document is the one on
  // top.
  await page.getByRole('dialog').last().getByRole('radio').first().click();
  const write = sheet.getByRole('button', { name: /生成/ }).last();
  const refusal = { code: 'DOCUMENT_RULE', message: '该产品只按整套销售。' };
  // The refusal comes with a message of its own, which the page must show as it stands. The sheet
  // stays open for the next try.
  gateway.fail({ body: refusal, kind: 'status', method: 'POST', path: /quotations$/, status: 400 });
  await write.click();
  await expect(page.getByText(refusal.message).last()).toBeVisible();

  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /quotations$/ });
  await write.click();
  await expect(page.getByText(/结果未确认，请先核对最新内容再试。$/).last()).toBeVisible();
  await write.click();
  await expect(page.getByText(/^已AI生成正式报价单 .*（V1 /)).toBeVisible();

  // Whoever gave the opportunity away meanwhile lacks no right, and keeps the text.
  const details = page.getByRole('textbox', { name: '谈判内容' });
  await details.fill('总价再降 3%，预付四成。');
  const { opportunities } = gateway.part(opportunityBook);
  // The owner is changed for every opportunity, so the one on screen is among them whichever it
  // is.
  for (const opportunity of opportunities.values()) opportunity.ownerUserId = staff.colleague.id;
  const closed = page.getByText('这条记录现在已不能修改，您填写的内容没有保存。');
  await memo.click();
  await expect(closed.first()).toBeVisible();
  await page.getByRole('radio', { name: /^失单/ }).check();
  // Choosing another stage clears the notice, so the one expected after the confirmation must be
  // new.
  await expect(closed).toHaveCount(0);
  await page.getByRole('textbox', { name: '变更说明' }).fill('预算推迟到明年');
  await button(page, '确认推进').click();
  await expect(closed.first()).toBeVisible();
  await page.getByRole('radio', { name: /^商务谈判/ }).check();
  await expect(details).toHaveValue('总价再降 3%，预付四成。');
});
