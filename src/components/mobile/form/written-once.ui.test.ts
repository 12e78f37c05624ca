/*
 * Loses either the request or its answer on the way to a gateway that runs in the page, and shows
 * that the form still creates its contact exactly once. `openContactForm` seeds a customer, sets
 * up the failure and draws the form; the function it returns counts the stored contacts, so each
 * test can hold the screen against what was really saved.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { defineComponent, h, reactive } from 'vue';

import { createContactApi, getContactReceiptApi } from '@/api/sales/contacts';
import { button } from '@/testing/questions';

import { staff } from '@gateway/core/people';
import { registerCustomers } from '@gateway/services/customers';
import { contactBook } from '@gateway/services/customers/contact-book';
import { customerBook } from '@gateway/services/customers/customer-book';
import { renderPhone } from '../render-phone';
import { MobileFormShell, useMobileForm } from '.';

/** A form that adds a contact to a new customer; the first answer gets lost in the given way. */
async function openContactForm(kind: 'drop-before' | 'lose-answer') {
  const user = staff.everything;
  const { gateway, pinia } = openGatewayInPage([registerCustomers], user);
  const draft = { customerNumber: 'KH-1', name: '杭州云栖', ownerUserId: user.id };
  const change = { reason: '建档', requestId: 'seed' };
  const customer = gateway.part(customerBook).create(user, draft, change);
  // Set up after the customer exists and limited to POSTs whose path ends in `/contacts`. With
  // 'drop-before' nothing is stored, with 'lose-answer' the contact is.
  gateway.fail({ kind, method: 'POST', path: /contacts$/ });
  const Page = defineComponent({
    setup() {
      const model = reactive({ displayName: '周敏' });
      const form = useMobileForm({
        fields: { displayName: { label: '姓名' } },
        kind: 'create',
        model,
        subject: () => '新增联系人',
        submit: ({ requestId }) =>
          createContactApi(customer.id, { ...model, businessRole: '', primary: true, requestId }),
        // Asks by request id, so the answer is about this very write and not about a contact that
        // looks alike.
        verify: async ({ requestId }) => {
          const { found } = await getContactReceiptApi(customer.id, requestId);
          return found ? 'saved' : 'not-saved';
        },
      });
      return () => h(MobileFormShell, { form, title: '新增联系人' });
    },
  });
  await renderPhone(Page, [pinia]);
  return () => gateway.part(contactBook).ofCustomer(customer.id).length;
}

test('what was saved although the answer got lost is found, not saved again', async () => {
  const savedContacts = await openContactForm('lose-answer');
  await button('保存').click();
  await expect.element(page.getByText('结果未知，请先刷新核对，不要重复提交。')).toBeVisible();
  await button('刷新核对').click();
  await expect.element(page.getByText('已核对：修改已保存。')).toBeVisible();
  // 'verified-saved' keeps the form locked, so the contact that was found can't be created a
  // second time.
  await expect.element(button('保存')).toBeDisabled();
  expect(savedContacts()).toBe(1);
});

test('what never arrived is sent again and saved once', async () => {
  const savedContacts = await openContactForm('drop-before');
  await button('保存').click();
  await button('刷新核对').click();
  await expect.element(page.getByText('已核对：修改没有保存。')).toBeVisible();
  // Shows that the request really was lost; otherwise the 1 at the end could stem from the first
  // try.
  expect(savedContacts()).toBe(0);
  await button('重新提交').click();
  // The button is enabled again only when the save is over, so counting earlier could miss the
  // contact.
  await expect.element(button('保存')).toBeEnabled();
  expect(savedContacts()).toBe(1);
});
