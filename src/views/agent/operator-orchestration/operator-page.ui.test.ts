/*
 * Drives the rendered orchestration panel in a browser as a tenant administrator, and checks what
 * it shows against what the gateway's trade book holds. `gate` finds a queue entry by its title,
 * `open` unfolds it, and `decide` presses a command and agrees in the confirm dialog. The first
 * test takes a service ticket from a missing summary to a stored visit. The second sends one
 * invoice gate through a refusal, changed facts and two broken calls, so its steps build on one
 * another.
 */
import { staff } from '@gateway/core/people';
import { tradeBook } from '@gateway/services/trade/trade-book';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { openPage } from '@/testing/open-page';
import { button, dialog, field, text } from '@/testing/questions';

import VirtualOperatorOrchestrationPanel from './VirtualOperatorOrchestrationPanel.vue';

const path = '/agent/operator-orchestration';
/**
 * The locator is resolved anew at each use, so it still finds the gate after the queue was read
 * again.
 */
const gate = (title: string) => page.getByRole('listitem').filter({ hasText: title }).first();

/**
 * Matches a collapsed toggle, so it works just once per gate until that is closed again.
 */
const open = (title: string) => gate(title).getByRole('button', { expanded: false }).click();

async function decide(title: string, command: string) {
  await gate(title).getByRole('button', { name: command }).click();
  await dialog(/^确认/).getByRole('button', { name: '确认' }).click();
}

test('what came of a visit is for a person to say; an AI draft only stands beside it', async () => {
  const { gateway } = await openPage(VirtualOperatorOrchestrationPanel, {
    path,
    user: staff.tenantAdmin,
  });
  const ticket = gate('办结售后工单');
  await open('办结售后工单');
  const summary = field(/^售后解决摘要/);
  await ticket.getByRole('button', { name: 'AI深度研判草稿' }).click();
  await expect.element(ticket.getByText(/建议先核对原始凭证/)).toBeVisible();
  await expect.element(summary).toHaveValue('');
  // No dialog is answered here: the missing summary stops the approval before the question is
  // asked.
  await ticket.getByRole('button', { name: '批准并执行' }).click();
  const missing = text('办结售后工单前，请核对并填写解决摘要。');
  await expect.element(missing).toBeVisible();
  await expect.element(summary).toHaveFocus();
  await summary.fill('已更换传感器');
  await expect.element(missing).not.toBeInTheDocument();
  await expect.element(page.getByLabelText('未询问')).toBeChecked();
  await page.getByLabelText('不满意', { exact: true }).click();
  await decide('办结售后工单', '批准并执行');
  await expect.element(text(/^门禁审批已通过并执行：办结售后工单/)).toBeVisible();
  const visits = gateway.part(tradeBook).of('visits');
  expect(visits.find(({ fields }) => fields.result === '已更换传感器')?.fields).toMatchObject({
    satisfaction: 'DISSATISFIED',
  });
});

test('a refused approval tells why and takes other content; what is open is told as it stands', async () => {
  const { gateway } = await openPage(VirtualOperatorOrchestrationPanel, {
    path,
    user: staff.tenantAdmin,
  });
  const invoices = gateway.part(tradeBook).of('invoices');
  // A number that another application already bears, to provoke the refusal.
  const taken = invoices.find(({ fields }) => fields.issuedInvoiceNumber)?.fields;
  const deciding = { method: 'POST', path: /\/decide$/ };
  await open('核发增值税发票');
  await field('正式增值税发票号码').fill(taken?.issuedInvoiceNumber ?? '');
  await decide('核发增值税发票', '批准并执行');
  await expect.element(text('该票号已登记在另一份开票申请上。')).toBeVisible();
  await expect.element(field('正式增值税发票号码')).toBeEnabled();

  // What was typed stays when the record says something else by now.
  const waiting = invoices.find(({ fields }) => fields.issueStatus === 'NOT_ISSUED');
  await field('正式增值税发票号码').fill('26312000009999');
  // Changes the record behind the page, which still holds the fact version it read before.
  Object.assign(waiting ?? {}, { amountText: '100.00' });
  await decide('核发增值税发票', '批准并执行');
  await expect.element(text(/^该门禁事项的资料有变化/)).toBeVisible();
  await expect.element(gate('核发增值税发票').getByText(/金额 ¥100\.00/)).toBeVisible();
  await expect.element(field('正式增值税发票号码')).toHaveValue('26312000009999');

  // The decision never takes effect, so the next look at the queue still finds the gate there.
  gateway.fail({ ...deciding, kind: 'drop-before' });
  await decide('核发增值税发票', '驳回');
  await expect.element(text(/^已核对：“核发增值税发票：.+”仍待审批，没有执行。/)).toBeVisible();
  // Here the decision does take effect and just its answer is lost: the gate has left the queue,
  // and the ledger supplies the text.
  gateway.fail({ ...deciding, kind: 'lose-answer' });
  await decide('核发增值税发票', '驳回');
  await expect.element(text(/^已核对：已驳回：核发增值税发票/)).toBeVisible();
  // A rejection changes nothing worth visiting, so it is told without follow-up links.
  await expect.element(button('前往发票管理查看')).not.toBeInTheDocument();
});
