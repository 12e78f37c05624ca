/*
 * Runs the contact privacy panel in a browser against the gateway of the test page, from the
 * mounted component down to the stored contact points. openPanel picks a contact, mounts the panel
 * with reactive props and returns the gateway's books, so that a test can change data behind the
 * panel's back and check what was stored. The tests cover the timed plain value, the confirmed
 * replacement, a customer handed over in mid-edit, and answers that are lost or belong elsewhere.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { h, reactive } from 'vue';

import { renderDesktop } from '@/components/desktop/render-desktop';
import { button } from '@/testing/questions';

import { staff } from '@gateway/core/people';
import type { GatewayUser } from '@gateway/core/types';
import { registerCustomers } from '@gateway/services/customers';
import { contactBook } from '@gateway/services/customers/contact-book';
import { customerBook } from '@gateway/services/customers/customer-book';
import ContactPrivacy from './ContactPrivacy.vue';

/**
 * Expected twice in the last test: after a lost answer and after a value that belongs to another
 * contact.
 */
const unconfirmed = page.getByText('操作未获确认，请刷新核对权限、记录及服务状态后再决定重试。');

/** The panel on a contact with two contact points, and what it tells its host. */
async function openPanel(user: GatewayUser) {
  const { gateway, pinia } = openGatewayInPage([registerCustomers], user);
  const book = gateway.part(contactBook);
  const customers = gateway.part(customerBook);
  // The customer has to belong to staff.sales, because two tests edit as that user and one of them
  // then hands the customer over.
  const contact = [...book.contacts.values()].find(
    ({ customerId, id, status }) =>
      customers.customers.get(customerId)?.ownerUserId === staff.sales.id &&
      status === 'ACTIVE' &&
      book.pointsOf(id).length === 2,
  );
  if (!contact) throw new Error('No contact with two points');
  const { access } = book.recordOf(contact, user);
  const onChanged = vi.fn();
  const onInvalidAccess = vi.fn();
  // Reactive, so that a test can change the contact or the identity of the mounted panel. The
  // contact is a copy, which keeps such changes out of the gateway's book.
  const props = reactive({
    access,
    auditActor: { displayName: user.name, userId: user.id },
    contact: { ...contact },
    identity: `${user.tenantId}:${user.id}`,
    members: [],
    onChanged,
    onInvalidAccess,
    permissionCodes: Object.values(user.pages).flat(),
    roles: user.roles.map(({ code }) => code),
  });
  await renderDesktop({ render: () => h(ContactPrivacy, props) }, [pinia]);
  // The tests press the first button of its kind and expect this point's value, so the table has
  // to start with the same point.
  const [mobile] = book.pointsOf(contact.id);
  if (!mobile) throw new Error('No contact point');
  // The panel has read its points once the table shows, so the tests start from a loaded state.
  await expect.element(page.getByRole('table', { name: '现有联系方式' })).toBeVisible();
  return { book, gateway, mobile, onChanged, onInvalidAccess, props };
}

afterEach(() => {
  // Also covers a test that fails between faking the timers and restoring them, which would
  // otherwise stall the tests after it.
  vi.useRealTimers();
});

test('a plain value is shown for a reason, for 30 seconds, and written down', async () => {
  const { mobile, props } = await openPanel(staff.tenantAdmin);
  const plain = page.getByText(mobile.value);
  await button('查看').first().click();
  await expect.element(button('查看').first()).toHaveAttribute('aria-pressed', 'true');
  // A single letter is not accepted as a reason, so the button stays disabled.
  await page.getByLabelText('查看原因').fill('a');
  await expect.element(button('查看此条明文')).toBeDisabled();
  await page.getByLabelText('查看原因').fill('核实到货时间');
  // Faked before the click, because a timeout that was started with the real clock would not react
  // to advanceTimersByTime. Only the timeout functions are replaced; dates and intervals stay
  // real.
  vi.useFakeTimers({ toFake: ['clearTimeout', 'setTimeout'] });
  await button('查看此条明文').click();
  await expect.element(plain).toBeVisible();
  // At 29 000 ms the value still shows; the 1000 ms that follow complete the 30 seconds and remove
  // it.
  vi.advanceTimersByTime(29_000);
  await expect.element(plain).toBeVisible();
  vi.advanceTimersByTime(1000);
  await expect.element(plain).not.toBeInTheDocument();
  vi.useRealTimers();

  // A new version of the contact reads everything again.
  props.contact = { ...props.contact, updatedAt: '2027-01-01T00:00:00Z' };
  // The reason typed above and the name of the user who gave it are now part of the panel.
  await expect.element(page.getByText('核实到货时间')).toBeVisible();
  await expect.element(page.getByText(staff.tenantAdmin.name)).toBeVisible();
});

test('a value is replaced as a whole, after a tick for this very change', async () => {
  const { book, gateway, mobile, onChanged } = await openPanel(staff.sales);
  const value = page.getByLabelText('完整新值');
  const tick = page.getByRole('checkbox', { name: '确认联系方式变更' });
  await button('编辑').first().click();
  // The field starts empty, not with the masked value, so a mask cannot be saved as a number by
  // mistake.
  await expect.element(value).toHaveValue('');
  await value.fill('1380000');
  await tick.click();
  // The tick was given for 1380000; another value takes it away, and saving is disabled until it
  // is given again.
  await value.fill('13900004321');
  await expect.element(tick).not.toBeChecked();
  await expect.element(button('保存联系方式')).toBeDisabled();
  await tick.click();
  const refusal = { body: { code: 'VALIDATION_FAILED', message: '号码不可用。' }, status: 422 };
  // Holds for one request: the second save below goes through without the failure being lifted.
  gateway.fail({ ...refusal, kind: 'status', method: 'PUT', path: /contact-points/ });
  await button('保存联系方式').click();
  await expect.element(page.getByRole('dialog').getByText(/号码不可用。/)).toBeVisible();
  await expect.element(value).toHaveValue('13900004321');
  // The refusal kept the number but not the tick. Were it still set, this click would remove it
  // and the save could not go through.
  await tick.click();
  await button('保存联系方式').click();
  await expect.element(page.getByText('联系方式已更新，列表仅显示掩码。')).toBeVisible();
  await expect.element(page.getByText('139****4321')).toBeVisible();
  // The book holds the whole number, while the page shows only 139****4321.
  expect(book.points.get(mobile.id)?.value).toBe('13900004321');
  // The refused attempt reported no change to the host; only the successful one did.
  expect(onChanged).toHaveBeenCalledOnce();
  await expect.element(page.getByText('客户联系方式访问审计')).not.toBeInTheDocument();
});

test('a number typed for a contact that went to somebody else stays', async () => {
  const { gateway, props } = await openPanel(staff.sales);
  const customers = gateway.part(customerBook);
  const customer = customers.customers.get(props.contact.customerId);
  if (!customer) throw new Error('No customer to hand over');
  await button('新增').click();
  const value = page.getByLabelText('完整新值');
  await value.fill('13900004321');
  const change = { ownerUserId: staff.colleague.id, reason: '片区调整', requestId: '' };
  // Changes the owner in the gateway while the form is open. The props keep the old access, so the
  // refusal can only come from the service.
  customers.transfer(customer, staff.tenantAdmin, change);
  await button('保存联系方式').click();
  const form = page.getByRole('dialog');
  await expect.element(form.getByText('记录不存在或您没有权限。', { exact: true })).toBeVisible();
  await expect.element(value).toHaveValue('13900004321');
});

test('whatever is not confirmed empties the panel until it is read again', async () => {
  const { book, gateway, mobile, onInvalidAccess, props } = await openPanel(staff.tenantAdmin);
  // The write itself takes effect and only its answer is lost, which is why 137****1111 appears
  // after the refresh.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /contact-points$/ });
  await button('新增').click();
  await page.getByLabelText('完整新值').fill('13700001111');
  await userEvent.keyboard('{Enter}');
  await expect.element(unconfirmed).toBeVisible();
  // The contact does have points, but the panel shows none of them while the outcome is unknown.
  await expect.element(page.getByText('暂无联系方式。')).toBeVisible();
  await button('刷新').click();
  await expect.element(page.getByText('137****1111')).toBeVisible();
  await expect.element(button('刷新')).toHaveFocus();

  // The point went to another contact meanwhile: its value is not for this panel.
  const other = [...book.contacts.values()].find(({ id }) => id !== mobile.contactId);
  await button('查看').first().click();
  // Moved after the list was read, so the panel still offers the point and finds out only from the
  // answer to the reveal.
  mobile.contactId = other?.id ?? '';
  await page.getByLabelText('查看原因').fill('核实到货时间');
  await button('查看此条明文').click();
  await expect.element(unconfirmed).toBeVisible();
  await expect.element(page.getByText(mobile.value)).not.toBeInTheDocument();
  // Exactly two calls in the whole test, and their order counts.
  expect(onInvalidAccess.mock.calls).toEqual([[true], [false]]);

  // Signed out, the panel offers nothing.
  props.identity = '';
  await expect.element(button('新增')).not.toBeInTheDocument();
  await expect.element(page.getByText('暂无联系方式。')).toBeVisible();
});
