/*
 * Tests the consent and data request panel of one sample conversation in a browser, against a
 * gateway whose stored governance record is at hand. Each test sends a form that is incomplete,
 * outdated or answered wrongly, then checks the message, the text that stays and the stored state.
 * The locators for the consent dialog are shared, as they are resolved only on use.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { governanceBook } from '@gateway/services/configuration/governance-book';
import { conversationBook } from '@gateway/services/conversations/conversation-book';
import { conversationSample } from '@gateway/services/conversations/conversation-seed';

import { openPage } from '@/testing/open-page';
import { button, dialog, field, row, text } from '@/testing/questions';

import ConversationsPage from '../ConversationsPage.vue';

const customer = conversationSample(0);
const path = `/crm-channel/v1/conversations/${customer}/governance`;
const consent = dialog('登记客户同意');
const reason = consent.getByLabelText('操作理由（一段文字）');
const confirm = consent.getByRole('button', { exact: true, name: '确认' });

/**
 * Waits until consent can be registered, which shows that the panel is ready. Tests change the
 * returned record to act as somebody else.
 */
async function open() {
  const opened = await openPage(ConversationsPage, {
    path: '/channels/conversations',
    query: { conversationId: customer },
    user: staff.everything,
  });
  await expect.element(button('登记同意')).toBeEnabled();
  const stored = opened.gateway
    .part(conversationBook)
    .conversation(customer, staff.everything).governance;
  return { ...opened, stored };
}

test('a consent needs its evidence and a time that has been; one that changes nothing is told as such and stays open', async () => {
  const { sentTo, stored } = await open();
  await button('登记同意').click();
  await reason.fill('客户来电');
  await confirm.click();
  await expect.element(text(/^请填写理由、发生时间/)).toBeVisible();
  await consent.getByText('已撤回').click();
  // A date far ahead stays in the future whenever the test runs.
  await field('发生时间').fill('2999-01-01 08:00:00');
  await confirm.click();
  await expect.element(text('同意发生时间无效或在未来。')).toBeVisible();
  // Both faults were found in the page: no request has gone to the gateway so far.
  expect(await sentTo(path)).toEqual([]);

  // A valid time, but older than the recorded consent. The request is sent and changes nothing, so
  // the dialog stays open with its reason and the consent remains granted.
  await field('发生时间').fill('2020-01-01 08:00:00');
  await expect.element(text(/更早的意愿不会改变记录。$/)).toBeVisible();
  await confirm.click();
  await expect.element(text(/^本次请求没有产生变更/)).toBeVisible();
  await expect.element(reason).toHaveValue('客户来电');
  expect(stored.consents.get('SERVICE_COMMUNICATION')?.state).toBe('GRANTED');
});

test('a colleague was faster: the reason is told, the text stays, and the next try goes through', async () => {
  const { stored } = await open();
  await button('登记同意').click();
  await consent.getByText('已撤回').click();
  await reason.fill('客户来电');
  // Acts as a colleague's write after the dialog was opened, so the first confirmation is refused.
  // The second goes through without anything being typed again.
  stored.revision += 1;
  await confirm.click();
  await expect.element(text('资料已被他人修改，请刷新后重试。')).toBeVisible();
  await expect.element(reason).toHaveValue('客户来电');
  await expect.element(confirm).toBeEnabled();
  await confirm.click();
  await expect.element(row('服务沟通')).toHaveTextContent('已撤回');
});

test('the receipt of another request confirms nothing', async () => {
  const { gateway, stored } = await open();
  const requestId = crypto.randomUUID();
  // A well-formed receipt with status 200, but for a request id that the page never sent. Taken at
  // its word, it would say that nothing was applied.
  const body = { conversationId: customer, found: true, requestId, result: 'NOT_APPLIED' };
  gateway.fail({ body, kind: 'status-after', method: 'POST', path, status: 200 });
  await button('登记同意').click();
  await consent.getByText('已撤回').click();
  await reason.fill('客户来电');
  await confirm.click();
  await expect.element(text(/^操作结果未确认/)).toBeVisible();
  await expect.element(confirm).toBeDisabled();
  await consent.getByRole('button', { name: '取消' }).click();
  // Cancelling the dialog does not settle the open request: the panel's other command stays locked
  // until the original one is looked up.
  await expect.element(button('资料申请')).toBeDisabled();
  const panel = page.getByRole('region', { name: '客户同意与资料办理' });
  await panel.getByRole('button', { name: '核对原请求' }).click();
  await expect.element(row('服务沟通')).toHaveTextContent('已撤回');
  // The withdrawal had been carried out although the receipt said otherwise.
  expect(stored.consents.get('SERVICE_COMMUNICATION')?.state).toBe('WITHDRAWN');
});

test('an execution on outdated rules is refused: it wants another preview, not another reason', async () => {
  const { gateway, stored } = await open();
  const executing = dialog('执行资料申请');
  // Put straight into the record, so the panel has to be refreshed before the request can be seen
  // and executed.
  stored.requests.push({
    actorId: staff.manager.id,
    createdAt: gateway.clock.iso(),
    id: crypto.randomUUID(),
    kind: 'EXPORT',
    reason: '客户来函要求',
    state: 'ACCEPTED',
  });
  await page
    .getByRole('region', { name: '客户同意与资料办理' })
    .getByRole('button', { name: '刷新' })
    .click();
  await page.getByRole('tab', { name: '资料办理申请' }).click();
  await button('执行').click();
  await executing.getByLabelText('办理理由（一段文字）').fill('按申请办理');
  await button('预览范围').click();
  await expect.element(text('正文预算')).toBeVisible();
  const rules = gateway.part(governanceBook);
  const { tenantId } = staff.everything;
  // Publishes the same rules under another version between preview and execution. The version
  // alone makes the preview outdated.
  rules.publish({ ...rules.of(tenantId ?? ''), version: 2 });
  await button('确认执行').click();
  await expect.element(text(/^预览后消息或共享规则已变化/)).toBeVisible();
  // Execution stays locked until the range is previewed again, while the typed reason is kept for
  // it.
  await expect.element(button('确认执行')).toBeDisabled();
  await expect.element(executing.getByLabelText('办理理由（一段文字）')).toHaveValue('按申请办理');
  await button('预览范围').click();
  await button('确认执行').click();
  await expect.element(button('下载原导出')).toBeVisible();
});
