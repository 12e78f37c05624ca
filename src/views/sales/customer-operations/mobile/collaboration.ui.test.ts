/*
 * Runs the collaboration panel in a browser page against a gateway that lives in the same page.
 * openPanel signs a user in and picks a customer, but leaves rendering to the returned show, so
 * that a test can set up a failure before the first read. The tests then click as a user would and
 * compare the visible texts, the customer's stored history or the calls of a callback.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { defineComponent, h } from 'vue';

import { renderPhone } from '@/components/mobile/render-phone';
import { button } from '@/testing/questions';

import { staff } from '@gateway/core/people';
import type { GatewayUser } from '@gateway/core/types';
import { registerCustomers } from '@gateway/services/customers';
import { customerBook, stayOf } from '@gateway/services/customers/customer-book';
import CollaborationMobile from './CollaborationMobile.vue';

const abilities = {
  contacts: true,
  customers: true,
  followUps: true,
  maintain: true,
  opportunities: false,
};

/** The panel of a customer of 林若溪 that a colleague may change. */
async function openPanel(user: GatewayUser, props: object = {}) {
  const { gateway, pinia } = openGatewayInPage([registerCustomers], user);
  // The customer needs a share, so that there is one to revoke, and no stay, so that it can still
  // be released.
  const customer = [...gateway.part(customerBook).customers.values()].find(
    (one) => one.ownerUserId === staff.sales.id && one.shares.size > 0 && !stayOf(one),
  );
  // The props of a test come last and replace these defaults. The customerId is added after them
  // in Host, so a test cannot replace it.
  const given = { abilities, followUp: true, granted: () => true, title: '客户协作', ...props };
  const Host = defineComponent({
    setup: () => () => h(CollaborationMobile, { ...given, customerId: customer?.id ?? '' }),
  });
  return { customer, gateway, show: () => renderPhone(Host, [pinia]) };
}

test('without the directory nobody can be chosen, but the customer can be released', async () => {
  const { gateway, show } = await openPanel(staff.sales);
  // Set before show, so that the failure already waits when the panel mounts.
  gateway.fail({ kind: 'status', path: /sales-assignment-members$/, status: 503, times: 2 });
  await show();
  await expect
    .element(page.getByText('人员目录暂不可用，转交和新增共享暂不可提交。可刷新重试。'))
    .toBeVisible();
  await expect.element(button('新增共享')).toBeDisabled();
  await expect.element(button('转交负责人')).toBeDisabled();
  await expect.element(button('释放到公海')).toBeEnabled();
});

test('a share is revoked once, though the answer got lost', async () => {
  const { customer, gateway, show } = await openPanel(staff.sales);
  await show();
  await button('撤销共享：陈思远').click();
  // Limited to DELETE, so that the shares can still be read when the user checks the outcome.
  gateway.fail({ kind: 'lose-answer', method: 'DELETE', path: /shares/ });
  await button('撤销共享').click();
  await button('刷新核对').click();
  await expect.element(page.getByText('暂无共享授权')).toBeVisible();
  // The newest entry comes first. One REVOKED above the GRANTED shows that the lost answer did not
  // lead to a second entry.
  expect(customer?.shareHistory.map(({ action }) => action)).toEqual(['REVOKED', 'GRANTED']);
});

test('a link to a customer that the user may not see leads away again', async () => {
  const onGone = vi.fn();
  // In useCollaboration, leaveIfUnreadable is what makes a failed first read count as gone;
  // 'missing' means that the record was never read.
  const { show } = await openPanel(staff.stranger, { leaveIfUnreadable: true, onGone });
  await show();
  // Comparing the whole list of calls also proves that onGone ran just once.
  await expect.poll(() => onGone.mock.calls).toEqual([['missing']]);
});
