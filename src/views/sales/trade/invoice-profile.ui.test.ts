/*
 * Drives the invoices page against the test gateway, taking contracts and invoices from its books
 * rather than naming fixed ones. The tests cover typing an invoice title for a customer, choosing
 * a contract that lacks a sound scan, and viewing an invoice as a colleague who could not see it
 * before.
 */
import { expect, test } from 'vitest';

import { staff } from '@gateway/core/people';
import { customerBook } from '@gateway/services/customers/customer-book';
import { contractDocumentBook } from '@gateway/services/documents/contract-documents';
import { hasSoundScan } from '@gateway/services/trade/stored-trade';
import { tradeBook } from '@gateway/services/trade/trade-book';

import { openPage } from '@/testing/open-page';
import { button, choose, dialog, field, row, text } from '@/testing/questions';

import InvoicesPage from './InvoicesPage.vue';

test('a new invoice title is typed for one customer, who is named, and begins with their paper', async () => {
  const { gateway } = await openPage(InvoicesPage, { path: '/sales/invoices' });
  const approved = gateway
    .part(tradeBook)
    .of('contracts')
    .filter(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'APPROVED')
    .filter(hasSoundScan);
  const [one] = approved;
  // The drafts are kept apart by customer, so a second contract of the same customer would prove
  // nothing.
  const other = approved.find(({ fields }) => fields.customerId !== one?.fields.customerId);
  if (!one || !other) throw new Error('No contracts of two customers');
  const customSlots = { buyer_address: '滨江区江虹路 8 号', buyer_tax_no: '91330100MA2AX00008' };
  // Gives the first customer a document with a tax number and an address, the values the form is
  // expected to begin with below.
  gateway.part(contractDocumentBook).generate(one, staff.sales, { customSlots });
  const nameOf = ({ fields }: typeof one) =>
    gateway.part(customerBook).customers.get(fields.customerId)?.name ?? '';
  const profile = dialog('新建客户开票抬头');
  const openFor = async (contract: typeof one) => {
    const { name, number } = contract.fields;
    await choose('已通过的合同', `${number} · ${name}`);
    await button('新建客户抬头').click();
    // Waiting for the name makes sure that the dialog shows this customer before any field is
    // read.
    await expect.element(profile.getByText(nameOf(contract))).toBeVisible();
  };

  await button('新增').click();
  await openFor(one);
  await expect.element(field('开票抬头').last()).toHaveValue(nameOf(one));
  await expect.element(field('纳税人识别号')).toHaveValue(customSlots.buyer_tax_no);
  await expect.element(field('注册地址')).toHaveValue(customSlots.buyer_address);
  // Typed and then cancelled on purpose: the number must not turn up for the other customer, yet
  // must be back when the first one is opened again.
  await field('注册电话').fill('0571-88880000');
  await profile.getByRole('button', { name: '取消' }).click();

  await openFor(other);
  await expect.element(field('注册电话')).toHaveValue('');
  await expect.element(field('开票抬头').last()).toHaveValue(nameOf(other));
  await profile.getByRole('button', { name: '取消' }).click();
  await openFor(one);
  await expect.element(field('注册电话')).toHaveValue('0571-88880000');
});

test('a contract that cannot be invoiced yet says so where it is chosen', async () => {
  const { gateway } = await openPage(InvoicesPage, { path: '/sales/invoices' });
  // Approval alone does not suffice, so this picks an approved contract whose scan is not sound,
  // the reverse of the filter in the test above.
  const waiting = gateway
    .part(tradeBook)
    .of('contracts')
    .filter(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'APPROVED')
    .find((contract) => !hasSoundScan(contract));
  await button('新增').click();
  await choose('已通过的合同', `${waiting?.fields.number} · ${waiting?.fields.name}`);
  await expect.element(text('合同的盖章扫描件尚未核验生效，暂不能申请开票。')).toBeVisible();
});

test('whoever only approves an invoice reads to whom it is made out', async () => {
  const { gateway } = await openPage(InvoicesPage, {
    path: '/sales/invoices',
    user: staff.colleague,
  });
  const trade = gateway.part(tradeBook);
  // Noted before the reading rule is widened; afterwards the colleague's list could no longer tell
  // which invoices were out of reach.
  const seen = trade.seenBy(staff.colleague, 'invoices');
  const invoice = trade
    .seenBy(staff.sales, 'invoices')
    .find((record) => record.status === 'PENDING_APPROVAL' && !seen.includes(record));
  if (!invoice) throw new Error('No invoice to approve');
  // Opens reading to the colleague after the page has loaded, which is why the list has to be
  // refreshed before the row can be found.
  trade.readers.push(() => true);
  await button('刷新').click();
  await row(invoice.fields.number).getByRole('button', { name: '查看' }).click();
  // The names must have been resolved: neither the loading text nor the one for an unavailable
  // name may remain.
  await expect.element(dialog('查看发票')).not.toHaveTextContent(/正在加载|名称暂不可用/);
});
