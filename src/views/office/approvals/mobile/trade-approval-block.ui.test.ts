/*
 * Runs the approval block of a contract in a real browser against a simulated gateway, to see what
 * happens when starting an approval goes wrong. Each test opens the block, chooses a workflow,
 * disturbs the start in its own way and then checks the screen, the events the block emitted and
 * mostly also what the gateway has stored. The list of events matters as much as the texts: it
 * shows that the host is told exactly once.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { h, shallowRef } from 'vue';

import { staff } from '@gateway/core/people';
import { approvalBook } from '@gateway/services/approvals/approval-book';
import { subjectOf } from '@gateway/services/approvals/approval-subject';
import { workflowBook } from '@gateway/services/approvals/workflow-book';
import { tradeBook } from '@gateway/services/trade/trade-book';

import type { BusinessRecord } from '@/api/sales/trade-records';
import { openPage } from '@/testing/open-page';
import { button, text } from '@/testing/questions';

import { TradeApprovalBlock } from '.';

async function openBlock(status: 'DRAFT' | 'PENDING_APPROVAL') {
  // Empty until a contract is found, since the gateway exists only after the page has opened.
  // Until then the host renders nothing.
  const record = shallowRef<BusinessRecord>();
  const events: string[] = [];
  const note = (name: string) => () => events.push(name);
  const Host = {
    render: () =>
      record.value &&
      h(TradeApprovalBlock, {
        approvalsGranted: true,
        maintain: true,
        mode: 'contracts',
        onChanged: note('changed'),
        onRefused: note('refused'),
        record: record.value,
      }),
  };
  const { gateway } = await openPage(Host, { path: '/sales/commercial', phone: true });
  const trade = gateway.part(tradeBook);
  const contract = trade
    .of('contracts')
    .find((known) => known.ownerUserId === staff.sales.id && known.status === status);
  // Fails early with a clear message if the sample data has no contract of this owner in this
  // status.
  if (!contract) throw new Error('No contract to approve');
  record.value = trade.recordOf(contract, staff.sales);
  return { contract, events, gateway, trade };
}

test('a start whose answer got lost is looked up, and begins once', async () => {
  const { contract, events, gateway } = await openBlock('DRAFT');
  await page.getByRole('radio', { name: '合同审批（版本 3）' }).click();
  // The request arrives but its answer does not, so the start took effect without the page
  // knowing.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /approvals\/sales/ });
  await button('确认发起审批').click();
  await expect.element(text('合同可能已进入审批中，核对后可继续关联流程。')).toBeVisible();
  // Must stay disabled while the outcome is unknown, or a second click would send the start again.
  await expect.element(button('确认发起审批')).toBeDisabled();
  await button('刷新核对').click();
  await expect.element(page.getByText(/^部门负责人审批/)).toBeVisible();
  await expect.element(text('合同审批 · 版本 3')).toBeVisible();
  // Once, although the start was both sent and looked up.
  expect(events).toEqual(['changed']);
  expect(gateway.part(approvalBook).find(contract.id)?.status).toBe('PENDING');
});

test('a start that the browser repeated by itself counts as the one that it is', async () => {
  const { contract, events, gateway } = await openBlock('PENDING_APPROVAL');
  await page.getByRole('radio', { name: '合同审批（版本 3）' }).click();
  const workflow = gateway.part(workflowBook).published(contract.tenantId, 'CONTRACT-REVIEW');
  const subject = subjectOf(gateway, contract);
  if (!subject) throw new Error('Nothing to approve');
  // Starts the approval directly in the book, in place of the first request. The click below is
  // then the repeated one and must end as a success.
  gateway.part(approvalBook).start(workflow, subject);
  await button('确认发起审批').click();
  await expect.element(page.getByText(/^部门负责人审批/)).toBeVisible();
  expect(events).toEqual(['changed']);
});

test('a record that somebody else took over meanwhile is not sent', async () => {
  const { contract, events, gateway, trade } = await openBlock('PENDING_APPROVAL');
  await page.getByRole('radio', { name: '合同审批（版本 3）' }).click();
  // Changed after the block has its record and the workflow is chosen, so only the check at the
  // time of sending can notice it.
  contract.ownerUserId = staff.colleague.id;
  trade.touch(contract);
  await button('确认发起审批').click();
  await expect.element(page.getByText(/^记录资料或业务状态不满足当前操作条件/)).toBeVisible();
  expect(events).toEqual(['refused']);
  // Refused means that nothing was stored, not just that the page shows an error.
  expect(gateway.part(approvalBook).find(contract.id)).toBeUndefined();
});
