/*
 * Drafts, renames and publishes approval workflows as the tenant's administrator, through the page
 * and, for the second window, straight in the gateway's workflow book. The first journey goes from
 * an empty editor to the applicant's choice of workflows; the second changes an existing draft and
 * then opens the list while its requests fail. Faults are set before the click or navigation whose
 * request they are to hit.
 */
import type { Page } from '@playwright/test';

import { workflowBook } from '../gateway/services/approvals/workflow-book';
import { expect, test } from './fixtures';
import { button, dialog, row } from './questions';

/**
 * Comboboxes with the same label are told apart by nth, counted from 0 in page order: 审批人 with 1
 * is the approver of the second node.
 */
async function choose(page: Page, label: string, nth: number, option: RegExp) {
  await page.getByRole('combobox', { name: label }).nth(nth).click();
  await page.getByRole('option', { name: option }).first().click();
}

test('a workflow is drafted, published by a second window, and offered to applicants', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('tenantAdmin');
  await page.goto('/#/office/definitions');
  await button(page, '新建流程').click();
  const editor = dialog(page, '新建流程草稿');
  await editor.getByLabel('流程编码').fill('HALL-POWER');
  await editor.getByLabel('流程名称').fill('展厅用电审批');
  await choose(page, '根部门', 0, /^澄海智能装备有限公司/);
  await editor.getByLabel('节点名称').fill('部门负责人审批');
  await choose(page, '审批人', 0, /^何静怡/);
  await button(page, '添加节点').click();
  await editor.getByLabel('节点名称').last().fill('信息管理部核对');
  await editor.getByLabel('查找活动成员').fill('周明哲');
  await editor.getByLabel('查找活动成员').press('Enter');
  await expect(editor.getByText('100 位活动成员')).toBeVisible();
  // Members come a hundred at a time here. Waiting for each count before the next click keeps the
  // clicks from running ahead of the loading; the final total is left open.
  for (const count of ['200 位活动成员', /^\d+ 位活动成员（已读完）$/]) {
    await button(page, '加载更多成员').click();
    await expect(editor.getByText(count)).toBeVisible();
  }
  await choose(page, '审批人', 1, /^周明哲/);
  await button(page, '取消').click();
  await expect(page.getByText('放弃尚未保存的流程？')).toBeVisible();
  // The question's own cancel button comes last on the page; it refuses the discarding, so the
  // editor keeps its text.
  await button(page, '取消').last().click();

  // Nobody knows whether the first try was stored; the last text is, and once.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /workflow-definitions$/ });
  await editor.getByRole('button', { name: '确认' }).click();
  await expect(editor.getByText(/^保存未完成。/)).toBeVisible();
  await editor.getByLabel('流程名称').fill('展厅临时用电审批');
  await editor.getByRole('button', { name: '确认' }).click();
  await expect(page.getByText('草稿已保存')).toBeVisible();
  await expect(row(page, 'HALL-POWER')).toHaveCount(1);

  const drawer = dialog(page, '流程详情');
  await expect(drawer.getByText('周明哲')).toBeVisible();
  const workflows = gateway.part(workflowBook);
  const [draft] = workflows
    .ofTenant('1001')
    .filter(({ definitionCode }) => definitionCode === 'HALL-POWER');
  if (!draft) throw new Error('The draft was not stored');
  expect(draft.name).toBe('展厅临时用电审批');
  // Activating in the book plays the second window: the page still takes the workflow for a draft,
  // so its own publishing is refused, and cancelling then brings the published state into view.
  workflows.run(draft, 'activate');
  await button(page, '发布流程').click();
  const question = dialog(page, '发布流程');
  await question.getByRole('button', { name: '确认' }).click();
  await expect(question.getByText(/^操作未完成，请取消并刷新流程详情。/)).toBeVisible();
  await question.getByRole('button', { name: '取消' }).click();
  await expect(drawer.getByText('已发布', { exact: true })).toBeVisible();
  await expect(button(page, '停用流程')).toBeVisible();

  await page.goto('/#/office/approvals');
  await button(page, '提交办公申请').click();
  await page.getByRole('combobox', { name: '审批流程' }).click();
  await expect(page.getByRole('option', { name: '展厅临时用电审批 · v1' })).toBeVisible();
});

test('a draft is renamed at once, whoever approves in it, and stays in view without a network', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('tenantAdmin');
  await page.goto('/#/office/definitions');
  await row(page, 'SALES-DISCOUNT').getByRole('button', { name: '查看流程' }).click();
  await button(page, '编辑草稿').click();
  const editor = dialog(page, '编辑流程草稿');
  await editor.getByLabel('流程名称').fill('特价审批');
  await editor.getByRole('button', { name: '确认' }).click();
  await expect(page.getByText('草稿已保存')).toBeVisible();
  await expect(row(page, 'SALES-DISCOUNT')).toContainText('特价审批');
  // The workflow itself tells what no answer said.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /activate$/ });
  await button(page, '发布流程').click();
  await dialog(page, '发布流程').getByRole('button', { name: '确认' }).click();
  await expect(page.getByText('流程已发布')).toBeVisible();

  await page.goto('/#/office/approvals');
  await expect(button(page, '提交办公申请')).toBeVisible();
  gateway.fail({ kind: 'drop-before', method: 'GET', path: /workflow-definitions$/, times: 9 });
  // The wait is set up before the navigation, since a failure that came earlier than the wait
  // would be missed.
  const unanswered = page.waitForEvent('requestfailed');
  await page.goto('/#/office/definitions');
  await unanswered;
  // An enabled refresh button shows that the failed load is over, so the row seen next is what was
  // read earlier.
  await expect(button(page, '刷新')).toBeEnabled();
  await expect(row(page, 'SALES-DISCOUNT')).toBeVisible();
});
