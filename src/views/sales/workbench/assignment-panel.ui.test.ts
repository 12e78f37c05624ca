/*
 * Runs the assignment panel in a browser against an in-page gateway and checks what is sent, what
 * the panel shows and which callbacks reach its parent. openPanel prepares a customer without an
 * owner and mounts the panel; assign then clicks through suggestion, choice, reason and
 * confirmation. Failures and changed facts are put on the gateway before the confirmation they are
 * meant to hit. sessionStorage is emptied after each test, so nothing stored by one test reaches
 * the next.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { h, nextTick, reactive, ref } from 'vue';

import { renderDesktop } from '@/components/desktop/render-desktop';
import { button } from '@/testing/questions';

import { staff } from '@gateway/core/people';
import { registerAssignments } from '@gateway/services/assignments';
import { registerCustomers } from '@gateway/services/customers';
import { customerBook } from '@gateway/services/customers/customer-book';
import AssignmentPanel from './AssignmentPanel.vue';

const path = /\/assign$/;

/** The panel on a customer that nobody owns, opened by an administrator. */
async function openPanel() {
  const user = staff.tenantAdmin;
  const { gateway, pinia, sentTo } = openGatewayInPage(
    [registerCustomers, registerAssignments],
    user,
  );
  const book = gateway.part(customerBook);
  // Takes a customer without pool history and removes the owner on the gateway's own record. Later
  // checks of customer.ownerUserId therefore see what the service wrote.
  const customer = book.ofTenant(user.tenantId).find(({ poolHistory }) => !poolHistory.length);
  if (!customer) throw new Error('No customer to assign');
  customer.ownerUserId = null;
  const onChanged = vi.fn();
  const onRefused = vi.fn();
  const shown = ref(true);
  // Reactive, so a test can replace row and the mounted panel receives the new value.
  const props = reactive({
    administrator: true,
    onChanged,
    onRefused,
    row: { entityId: customer.id, entityType: 'CUSTOMER', factVersion: '1', label: customer.name },
  });
  await renderDesktop({ render: () => (shown.value ? h(AssignmentPanel, props) : null) }, [pinia]);
  return {
    book,
    customer,
    gateway,
    onChanged,
    onRefused,
    props,
    /** As after a reload of the page. */
    async reopen() {
      // The wait makes sure the panel is really gone. Setting shown to false and true in one go
      // would be batched into a single render, and the same instance would stay mounted.
      shown.value = false;
      await expect.element(button('生成分配建议')).not.toBeInTheDocument();
      shown.value = true;
    },
    sent: () => sentTo(`/crm-api/v1/accounts/${customer.id}/assign`),
  };
}

/** Assigns to the least busy member. */
async function assign() {
  await button('生成分配建议').click();
  await button('选择').first().click();
  // Confirming stays locked until a reason is typed. The spaces around the reason are deliberate:
  // the first test expects them to be trimmed before sending.
  await expect.element(button('确认')).toBeDisabled();
  await page.getByLabelText('分配理由（必填）').fill(' 负载最低 ');
  await button('确认').click();
}

afterEach(() => sessionStorage.clear());

test('the chosen candidate becomes the owner, with the reason given', async () => {
  const { customer, onChanged, sent } = await openPanel();
  await assign();
  await expect.poll(() => onChanged).toHaveBeenCalledOnce();
  // The default {} keeps the destructuring from throwing when nothing was sent; the check of the
  // reason fails instead.
  const [{ ownerUserId, reason } = {}] = await sent();
  expect(reason).toBe('负载最低');
  expect(customer.ownerUserId).toBe(ownerUserId);
  // After a confirmed answer no stored key may name an assignment, or a later panel could still
  // find a request to check.
  expect(Object.keys(sessionStorage).join()).not.toContain('assignment');
});

test('an assignment whose answer was lost is found in the history, also after a reload', async () => {
  const { gateway, onChanged, reopen, sent } = await openPanel();
  // The service carries out the assignment and only its answer is lost, so the owner is already
  // set while the panel cannot know it.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path });
  await assign();
  await expect
    .element(page.getByText('分配结果未确认，请核对原请求；不会自动再次分配。'))
    .toBeVisible();
  await reopen();
  await expect.element(button('生成分配建议')).toBeDisabled();
  await button('核对上次分配').click();
  await expect.poll(() => onChanged).toHaveBeenCalledOnce();
  await expect.element(button('核对上次分配')).not.toBeInTheDocument();
  // Still one request: the outcome was found by looking it up, not by assigning a second time.
  expect(await sent()).toHaveLength(1);
});

test('one that never arrived is sent again as it was, or given up', async () => {
  const { customer, gateway, sent } = await openPanel();
  // Two requests are lost before the service acts: the first assignment and the first replay. The
  // second replay gets through, which is why giving up is offered in between and the assignment
  // takes effect only at the end.
  gateway.fail({ kind: 'drop-before', method: 'POST', path, times: 2 });
  await assign();
  await button('核对上次分配').click();
  const replay = async () => {
    await button('按原请求再核对一次').click();
    await expect.element(page.getByText('分配理由：负载最低')).toBeVisible();
    await button('按原请求再核对').click();
  };
  await replay();
  await expect.element(button('放弃这次请求')).toBeVisible();
  await replay();
  await expect
    .element(page.getByText('上次的分配此前没有生效，现已按原内容生效一次。'))
    .toBeVisible();
  const requests = await sent();
  // A single distinct requestId over all attempts shows that the replays repeat the first request
  // instead of making new ones.
  expect(new Set(requests.map(({ requestId }) => requestId)).size).toBe(1);
  expect(customer.ownerUserId).toBe(requests[0]?.ownerUserId);
});

test('suggestions stay while the to-do is the same, and go when its facts change', async () => {
  const { props } = await openPanel();
  await button('生成分配建议').click();
  await expect.element(button('选择').first()).toBeVisible();
  // A new object with equal fields, as a reread list would supply. nextTick lets it reach the
  // panel; without it the table check could pass before anything was rendered again.
  props.row = { ...props.row };
  await nextTick();
  await expect.element(page.getByRole('table')).toBeVisible();
  props.row = { ...props.row, factVersion: '2' };
  await expect.element(page.getByRole('table')).not.toBeInTheDocument();
});

test('a refused assignment keeps the reason and is confirmed on the new state', async () => {
  const { book, customer, onChanged, onRefused } = await openPanel();
  await button('生成分配建议').click();
  await expect.element(button('选择').first()).toBeVisible();
  // Changes the customer on the gateway after the suggestions were made, so the confirmation rests
  // on an outdated state and is refused.
  book.touch(customer);
  await button('选择').first().click();
  await page.getByLabelText('分配理由（必填）').fill('负载最低');
  await button('确认').click();
  await expect
    .element(page.getByText(/^资料、合法候选或权限已变化，请刷新后重新判断。/))
    .toBeVisible();
  expect(onChanged).not.toHaveBeenCalled();
  // The list behind it is read again.
  expect(onRefused).toHaveBeenCalledOnce();
  await expect.element(page.getByLabelText('分配理由（必填）')).toHaveValue('负载最低');
  // Neither the candidate nor the reason is entered again: the second confirmation uses what the
  // panel kept.
  await button('确认').click();
  await expect.poll(() => onChanged).toHaveBeenCalledOnce();
  expect(customer.ownerUserId).toBeTruthy();
});
