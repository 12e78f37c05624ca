/*
 * Submits contract drafts for approval through the commercial page and checks both the texts the
 * user sees and the records the gateway holds. Each test starts from submitDraft, which leaves the
 * dialog with a workflow chosen but nothing confirmed. That gap lets a test change the gateway's
 * state, or make a call fail, before the click. The draft it returns is the gateway's own record,
 * so its status and history can be read again after each step.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import type { Gateway } from '@gateway/core/types';
import { approvalBook } from '@gateway/services/approvals/approval-book';
import { workflowBook } from '@gateway/services/approvals/workflow-book';
import { contractDocumentBook } from '@gateway/services/documents/contract-documents';
import type { StoredTrade } from '@gateway/services/trade/stored-trade';
import { tradeBook } from '@gateway/services/trade/trade-book';

import { openPage } from '@/testing/open-page';
import { act, button, choose, dialog, row, text } from '@/testing/questions';
import CommercialPage from '@/views/sales/trade/CommercialPage.vue';

/** The dialog that submits a draft of the user's, with its workflow chosen. */
async function submitDraft(prepare?: (draft: StoredTrade<'contracts'>, gateway: Gateway) => void) {
  const query = { tab: 'contracts' };
  const { gateway } = await openPage(CommercialPage, { path: '/sales/commercial', query });
  // The draft must belong to the sales user and still be in DRAFT; the tests rely on both.
  const draft = gateway
    .part(tradeBook)
    .of('contracts')
    .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'DRAFT');
  if (!draft) throw new Error('No draft to submit');
  // Runs before the dialog opens, so the submission already starts from the changed record.
  prepare?.(draft, gateway);
  await act(draft.fields.number, '提交审批');
  await choose('已发布审批流程', '合同审批（版本3）');
  return { draft, gateway };
}

test('a contract whose paper is behind is not sent; the reason stands there, and the choice stays', async () => {
  // The document is generated first and the amount changed afterwards, which leaves the paper
  // older than the contract. The other order would give a paper that is up to date.
  const { draft, gateway } = await submitDraft((one, { part }) => {
    part(contractDocumentBook).generate(one, staff.sales, {});
    one.amountText = '50544.00';
  });
  await button('确认发起审批').click();
  const reason =
    /^审批没有发起。原因：合同在生成购买合同文档后有修改，请重新生成文档后再提交审批。/;
  await expect.element(page.getByText(reason)).toBeVisible();
  expect(draft.status).toBe('DRAFT');

  gateway.part(contractDocumentBook).generate(draft, staff.sales, {});
  // No workflow is chosen again here: a second click is enough only if the dialog kept the choice.
  await button('确认发起审批').click();
  await expect.element(text('审批已发起，请等待审批人处理。')).toBeVisible();
  expect(draft.status).toBe('PENDING_APPROVAL');
});

test('a workflow that was retired meanwhile is offered no longer, and another one goes on', async () => {
  const { draft, gateway } = await submitDraft();
  const workflows = gateway.part(workflowBook);
  // Retired after it was chosen, so the dialog still holds a workflow that the gateway now
  // refuses.
  workflows.run(workflows.published(draft.tenantId, 'CONTRACT-REVIEW'), 'retire');
  await button('确认发起审批').click();
  await expect.element(page.getByText(/该流程已停用或不存在，请重新选择。/)).toBeVisible();
  await expect.element(button('确认发起审批')).toBeDisabled();
  await choose('已发布审批流程', '总经理审批（版本1）');
  await button('确认发起审批').click();
  await expect.element(text('审批已发起，请等待审批人处理。')).toBeVisible();
});

test('a draft that a colleague has voided meanwhile is not said to wait for its approval', async () => {
  const { draft, gateway } = await submitDraft();
  gateway.part(tradeBook).setStatus(draft, 'VOIDED', '客户取消');
  await button('确认发起审批').click();
  await expect.element(text('审批没有发起：业务记录已变化。')).toBeVisible();
});

test('a start that broke off after the submission goes on from there: one approval, submitted once', async () => {
  const { draft, gateway } = await submitDraft();

  // Only the POST for the approval gets the 503. The status checked below shows that the
  // submission itself went through, so the start stops halfway.
  gateway.fail({ kind: 'status', method: 'POST', path: /approvals\/sales/, status: 503 });
  await button('确认发起审批').click();
  await expect.element(page.getByText(/^发起结果未确认，请先刷新核对。/)).toBeVisible();
  await expect.element(button('确认发起审批')).toBeDisabled();
  expect(draft.status).toBe('PENDING_APPROVAL');

  await button('刷新审批').click();
  await button('确认发起审批').click();
  await expect.element(text('审批已发起，请等待审批人处理。')).toBeVisible();
  await expect.element(dialog('业务审批与审批人')).not.toBeInTheDocument();
  const approvals = gateway.part(approvalBook).ofTenant(draft.tenantId);
  expect(approvals.filter(({ businessId }) => businessId === draft.id)).toHaveLength(1);
  // The list has one approval and the history one change to PENDING_APPROVAL; a repeated
  // submission would add a second entry.
  expect(draft.history.filter(({ toStatus }) => toStatus === 'PENDING_APPROVAL')).toHaveLength(1);

  await act(draft.fields.number, '审批与审批人');
  await expect.element(text('部门负责人审批')).toBeVisible();
  await expect.element(text('流程版本：3')).toBeVisible();

  const approval = gateway.part(approvalBook).find(draft.id);
  // Each pass approves one step, and the loop ends when the approval itself leaves PENDING.
  while (approval?.status === 'PENDING') {
    gateway.part(approvalBook).conclude(approval, 'APPROVED', null);
  }
  await button('刷新审批').click();
  await expect.element(row(draft.fields.number).getByText('已通过')).toBeInTheDocument();
});
