/*
 * Tests snoozing a to-do on the desktop workbench when the first attempt does not succeed.
 * openTodo mounts the page and opens the first contact entry, and snooze fills in a padded reason
 * and confirms. One test edits the gateway's books after the page has loaded, so the page sends
 * outdated facts; the other drops requests before they arrive and follows the way from lookup to
 * giving up.
 */
import { todoBook } from '@gateway/services/todos/todo-book';
import { staff } from '@gateway/core/people';
import { followUpBook } from '@gateway/services/follow-ups';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { openPage } from '@/testing/open-page';
import { button, dialog, field, row, text } from '@/testing/questions';

import SalesWorkbench from './SalesWorkbench.vue';

const path = '/sales/workbench';
const marks = /todo-feedback$/;

async function openTodo() {
  const opened = await openPage(SalesWorkbench, { path });
  await row('联系').first().getByRole('button', { name: '查看' }).click();
  // Waits until the entry can be marked, so that snooze does not start on a locked button.
  await expect.element(button('暂缓处理')).toBeEnabled();
  return opened;
}

async function snooze() {
  await button('暂缓处理').click();
  await field('操作理由（必填）').fill(' 对方年底盘点 ');
  await button('确认').click();
}

test('a mark refused on changed facts keeps its reason and holds on the new ones', async () => {
  const { gateway, sentTo } = await openTodo();
  // Read from the gateway to learn which record the colleague's follow-up below has to belong to.
  const [first] = gateway.part(todoBook).todosOf(staff.sales, {
    horizonDays: 7,
    poolRiskDays: 7,
    scope: 'SELF',
  });
  const records = gateway.part(followUpBook).records;
  const [sample] = records.values();
  if (!first || !sample) throw new Error('Nothing to do');
  // A colleague agreed on another day meanwhile, which is still long ago.
  const subject = { subjectId: first.entityId, subjectType: first.entityType as 'CUSTOMER' };
  const nextContactAt = '2020-03-02T01:00:00Z';
  // Copies an existing follow-up for its remaining fields. occurredAt in 2099 places it after
  // entries of the present, and the contact day in 2020 keeps the to-do overdue while its facts
  // differ.
  records.set('new', { ...sample, ...subject, id: 'new', nextContactAt, occurredAt: '2099-01-01' });

  await snooze();
  await expect.element(text(/^待办或业务事实已变化，请刷新后重新判断。/)).toBeVisible();
  // The field keeps the text as typed, spaces included; only the sent reason is trimmed, as the
  // requests below show.
  await expect.element(field('操作理由（必填）')).toHaveValue(' 对方年底盘点 ');
  await expect.element(row('2020-03-02')).toBeInTheDocument();
  await button('确认').click();
  await expect.element(dialog('暂缓本人待办')).not.toBeInTheDocument();
  await expect.element(row('2020-03-02')).toHaveTextContent('本人暂缓');
  const sent = await sentTo('/crm-api/v1/workbench-notifications/todo-feedback');
  expect(sent.map(({ reason }) => reason)).toEqual(['对方年底盘点', '对方年底盘点']);
  // The same reason went out twice but with different fact versions, so the second confirmation
  // used the refreshed facts.
  expect(sent[0]?.factVersion).not.toBe(sent[1]?.factVersion);
});

test('a mark that never arrived is looked up, sent again as it was, or given up', async () => {
  const { gateway } = await openTodo();
  // The two drops hit the first mark and its replay. Neither takes effect, so after giving up no
  // snooze may show.
  gateway.fail({ kind: 'drop-before', path: marks, times: 2 });
  await snooze();
  await expect.element(text(/^标记未确认/)).toBeVisible();
  await expect.element(dialog('暂缓本人待办')).not.toBeInTheDocument();
  await button('核对上次标记').click();
  await button('按原请求再核对一次').click();
  await expect.element(text('操作理由：对方年底盘点')).toBeVisible();
  await button('按原请求再核对').click();
  await button('放弃这次请求').click();
  await dialog('放弃这次请求').getByRole('button', { name: '放弃这次请求' }).click();
  await expect.element(text(/^已放弃核对上次的标记/)).toBeVisible();
  await expect.element(button('暂缓处理')).toBeEnabled();
  // Giving up also has to remove the stored request, not just unlock the button.
  expect(Object.keys(sessionStorage).join()).not.toContain('feedback');
  await expect.element(page.getByText('本人暂缓')).not.toBeInTheDocument();
});
