/*
 * Covers how the mobile create form deals with the customer number that is reserved while the user
 * is already typing. The tests steer the reservation's answer at the gateway, fill in and save the
 * form, and then look at the body that was sent.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { defineComponent, h } from 'vue';

import { renderPhone } from '@/components/mobile/render-phone';

import { staff } from '@gateway/core/people';
import { registerConfiguration } from '@gateway/services/configuration';
import { registerCustomers } from '@gateway/services/customers';
import CustomerFormMobile from './CustomerFormMobile.vue';

const field = (name: string) => page.getByRole('textbox', { name });
const saveButton = page.getByRole('button', { exact: true, name: '保存' });
const reservations = /\/customer-records\/number-reservations$/;

/**
 * Showing the form is left to the test, because an answer must be held or made to fail before the
 * mounted form asks for its number.
 */
function openForm() {
  const { gateway, holdAnswer, pinia, sentTo } = openGatewayInPage(
    [registerConfiguration, registerCustomers],
    staff.sales,
  );
  const onCreated = vi.fn();
  const Host = defineComponent({
    setup: () => () => h(CustomerFormMobile, { mode: 'create', onCreated }),
  });
  const sent = () => sentTo('/crm-api/v1/customer-records');
  return { gateway, holdAnswer, onCreated, sent, show: () => renderPhone(Host, [pinia]) };
}

/**
 * Leaves the customer number alone, so each test decides what stands in that field.
 */
async function save() {
  await field('客户名称').fill('嘉兴南湖光伏科技有限公司');
  await field('建档依据').fill('老');
  await saveButton.click();
}

test('a number typed before the reserved one arrives stays, and the reservation is used up', async () => {
  const { holdAnswer, onCreated, sent, show } = openForm();
  const arrive = holdAnswer(reservations);
  await show();
  await expect.element(page.getByText('客户编号生成中…')).toBeVisible();
  await expect.element(saveButton).toBeDisabled();
  await field('客户编号').fill(' A-77 ');
  await arrive();
  await expect.element(page.getByText(/^客户编号已生成，可在保存前修改。/)).toBeVisible();
  // The typed text stays as it is in the field, spaces included; the request below carries it
  // trimmed, as A-77.
  await expect.element(field('客户编号')).toHaveValue(' A-77 ');
  await save();
  await expect.poll(() => onCreated).toHaveBeenCalledOnce();
  // The reservation id goes along although the reserved number itself was replaced by a typed one.
  expect(await sent()).toMatchObject([
    {
      customerNumber: 'A-77',
      numberReservationId: expect.any(String),
      ownerUserId: staff.sales.id,
    },
  ]);
});

test('without a reserved number none is sent', async () => {
  const { gateway, onCreated, sent, show } = openForm();
  gateway.fail({ kind: 'status', path: reservations, status: 503 });
  await show();
  await expect.element(page.getByText(/^客户编号预填未完成，可手工填写/)).toBeVisible();
  await save();
  await expect.poll(() => onCreated).toHaveBeenCalledOnce();
  const [body] = await sent();
  // Both keys must be missing altogether, not sent as empty text, and the create still succeeds
  // without them.
  expect(body).not.toHaveProperty('customerNumber');
  expect(body).not.toHaveProperty('numberReservationId');
});
