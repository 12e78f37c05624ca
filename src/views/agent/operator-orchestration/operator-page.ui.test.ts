import { staff } from '@gateway/core/people';
import { tradeBook } from '@gateway/services/trade/trade-book';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { openPage } from '@/testing/open-page';
import { button, dialog, field, text } from '@/testing/questions';

import VirtualOperatorOrchestrationPanel from './VirtualOperatorOrchestrationPanel.vue';

const path = '/agent/operator-orchestration';
const gate = (title: string) => page.getByRole('listitem').filter({ hasText: title }).first();

async function decide(title: string, command: string) {
  await gate(title).getByRole('button', { name: command }).click();
  await dialog(/^确认/).getByRole('button', { name: '确认' }).click();
}

test('an AI draft that takes its time leaves alone what was typed meanwhile', async () => {
  const { gateway } = await openPage(VirtualOperatorOrchestrationPanel, {
    path,
    user: staff.tenantAdmin,
  });
  const summary = field(/^售后解决摘要/);
  const ticket = gate('办结售后工单');
  const shown = () => (summary.element() as HTMLTextAreaElement).value;
  await expect.poll(shown).toMatch(/^已联系/);
  await ticket.getByRole('button', { name: 'AI深度研判草稿' }).click();
  await expect.poll(shown).toContain('建议先核对原始凭证');

  gateway.fail({ delay: 500, kind: 'delay', path: /\/ai-draft$/ });
  await ticket.getByRole('button', { name: 'AI深度研判草稿' }).click();
  await summary.fill('已更换传感器');
  await expect.element(text(/^已调用受控技能（crm-operator-specialist）/)).toBeVisible();
  await expect.element(summary).toHaveValue('已更换传感器');
});

test('a refused approval tells why and takes other content; what was rejected leaves the record', async () => {
  const { gateway } = await openPage(VirtualOperatorOrchestrationPanel, {
    path,
    user: staff.tenantAdmin,
  });
  const invoices = gateway.part(tradeBook).of('invoices');
  const taken = invoices.find(({ fields }) => fields.issuedInvoiceNumber)?.fields;
  await field('正式增值税发票号码').fill(taken?.issuedInvoiceNumber ?? '');
  await decide('核发增值税发票', '批准并执行');
  await expect.element(text('该票号已登记在另一份开票申请上。')).toBeVisible();
  await expect.element(field('正式增值税发票号码')).toBeEnabled();
  // Done, though the service says that it is busy: that alone would not tell where to look.
  gateway.fail({
    kind: 'status-after',
    method: 'POST',
    path: /operator-orchestration/,
    status: 503,
  });
  await decide('核发增值税发票', '驳回');
  await expect.element(text('门禁审批执行未完成，请刷新列表核对原记录状态。')).toBeVisible();
  await decide('核发增值税发票', '驳回');
  await expect.element(text(/^已驳回门禁事项：核发增值税发票/)).toBeVisible();
  await expect.element(button('前往发票管理查看')).not.toBeInTheDocument();
});
