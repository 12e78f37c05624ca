/*
 * Runs the mobile customer detail in a browser page against an in-page gateway. Each test picks a
 * stored customer by predicate through openDetail, then changes that customer, the reactive props
 * or the gateway's answers, and checks what the page shows. The stored customer and the props are
 * shared between test and page, so the order of these changes is part of each case.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { defineComponent, h, reactive } from 'vue';

import type { CustomerRecord } from '@/api/sales/customer-records';
import { renderPhone } from '@/components/mobile/render-phone';
import { button } from '@/testing/questions';

import { staff } from '@gateway/core/people';
import { registerConfiguration } from '@gateway/services/configuration';
import { registerCustomers } from '@gateway/services/customers';
import {
  customerBook,
  stayOf,
  type StoredCustomer,
} from '@gateway/services/customers/customer-book';
import { registerFollowUps } from '@gateway/services/follow-ups';
import { registerOpportunities } from '@gateway/services/opportunities';
import { registerRecordFiles } from '@gateway/services/record-files';
import CustomerDetailMobile from './CustomerDetailMobile.vue';

const services = [
  registerConfiguration,
  registerCustomers,
  registerFollowUps,
  registerOpportunities,
  registerRecordFiles,
];
/**
 * All abilities are granted, so whatever a test finds hidden is hidden because of the customer and
 * not because of a lacking right.
 */
const abilities = {
  claim: true,
  collaboration: true,
  contacts: true,
  createOpportunity: true,
  customers: true,
  followUp: true,
  leads: true,
  opportunities: true,
};

/**
 * The values in given are spread last: they replace defaults such as title, or add what the
 * defaults lack, such as onClaim or autoAction.
 */
async function openDetail(wanted: (customer: StoredCustomer) => boolean, given: object = {}) {
  const { gateway, holdAnswer, pinia } = openGatewayInPage(services, staff.everything);
  const book = gateway.part(customerBook);
  const customer = book.ofTenant(staff.everything.tenantId ?? '').find(wanted);
  if (!customer) throw new Error('No such sample customer');
  const props = reactive({
    abilities,
    id: customer.id,
    initial: undefined as CustomerRecord | undefined,
    timeline: true,
    title: '客户详情',
    version: 0,
    ...given,
  });
  // The render function reads the reactive props, so a later Object.assign on them updates this
  // same panel. Mounting anew would not test how the panel keeps or drops its state.
  const Host = defineComponent({ setup: () => () => h(CustomerDetailMobile, props) });
  await renderPhone(Host, [pinia]);
  return {
    book,
    customer,
    gateway,
    holdAnswer,
    props,
    // A function and not a value: the record is built at the call, so a test can rename the
    // customer first and then ask for it.
    record: (one = customer) => book.recordOf(one, staff.everything),
  };
}

test('a customer saved but not read again stays, and says so', async () => {
  const { customer, gateway, props, record } = await openDetail((one) => !stayOf(one));
  await expect.element(page.getByText('系统资料（只读）')).toBeVisible();
  customer.name = '杭州云杉测量技术有限公司';
  const path = `/crm-api/v1/customer-records/${customer.id}`;
  // The failure is limited to two answers, which lets the later tap on 刷新 through.
  gateway.fail({ kind: 'status', path, status: 503, times: 2 });
  // As after a save, the new record and the raised version arrive together. With the reads
  // failing, the new name in the heading can come from initial.
  Object.assign(props, { initial: record(), version: 1 });
  await expect.element(page.getByText('已保存，但刷新失败，请稍后刷新查看。')).toBeVisible();
  await expect.element(page.getByRole('heading', { name: customer.name })).toBeVisible();
  customer.name = '杭州云杉测量集团有限公司';
  await button('刷新').click();
  await expect.element(page.getByText(/已保存，但刷新失败/)).not.toBeInTheDocument();
  await expect.element(page.getByRole('heading', { name: customer.name })).toBeVisible();

  gateway.fail({ kind: 'status', path, status: 503, times: 2 });
  // This time version rises alone and initial is left as it was; the page has to keep the customer
  // while it tells of the failure.
  props.version = 2;
  await expect.element(page.getByText('已保存，但刷新失败，请稍后刷新查看。')).toBeVisible();
  await expect.element(page.getByRole('heading', { name: customer.name })).toBeVisible();
});

test('a panel that turns to another customer keeps nothing of the first', async () => {
  const { book, customer, holdAnswer, props, record } = await openDetail((one) => !stayOf(one));
  await expect.element(button('查看联系人：张婉清')).toBeVisible();
  const other = [...book.customers.values()].find((one) => !stayOf(one) && one !== customer);
  // Two answers are held because useCustomerRelated asks for contacts twice, once for the primary
  // one and once for the list. They are not released here, so the first customer's contact must
  // vanish without waiting for new data.
  for (let reads = 0; reads < 2; reads += 1) holdAnswer(/contact-records/);
  // The new id comes with a record of the first customer on purpose: the heading must follow the
  // id and not this initial.
  Object.assign(props, { id: other?.id, initial: record(customer), title: other?.name });
  await expect.element(page.getByRole('heading', { name: other?.name })).toBeVisible();
  await expect.element(page.getByText('系统资料（只读）')).toBeVisible();
  await expect.element(page.getByText('张婉清')).not.toBeInTheDocument();
});

test('a waiting customer can be claimed, nothing else', async () => {
  const onClaim = vi.fn();
  await openDetail((one) => Boolean(stayOf(one)), { onClaim });
  await expect.element(page.getByText('客户在公海中，领取后才能维护与写跟进。')).toBeVisible();
  await expect.element(page.getByText('领取客户后可以查看。')).toBeVisible();
  // Follow-ups and opportunities are allowed by the abilities above, so it is the waiting state
  // that removes these buttons.
  for (const name of ['写跟进', '新增商机', '添加附件']) {
    await expect.element(button(name)).not.toBeInTheDocument();
  }
  await button('领取').click();
  expect(onClaim).toHaveBeenCalledOnce();
});

test('a link to the history unfolds it; a new opportunity starts here', async () => {
  const onCreateOpportunity = vi.fn();
  const { customer } = await openDetail((one) => !stayOf(one) && one.status === 'ACTIVE', {
    autoAction: 'history',
    onCreateOpportunity,
  });
  // Being in the viewport asks for more than being unfolded: the page must also have brought the
  // entry before the user.
  await expect.element(page.getByText('理由：初始分配负责人')).toBeInViewport();
  await expect.element(page.getByText(/进行中 \d+ · 已结束 \d+/)).toBeVisible();
  await button('新增商机').click();
  expect(onCreateOpportunity.mock.lastCall?.[0]).toMatchObject({ customer: { id: customer.id } });
});
