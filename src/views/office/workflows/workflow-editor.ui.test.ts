/*
 * Drives the page through a save confirmed while the directory's members are still on their way,
 * and checks that it goes through once they arrive.
 */
import { expect, test } from 'vitest';

import { staff } from '@gateway/core/people';

import { openPage } from '@/testing/open-page';
import { button, dialog, field, row, text } from '@/testing/questions';

import WorkflowsPage from './WorkflowsPage.vue';

test('a draft is saved as soon as departments and members are there to check it', async () => {
  const { holdAnswer } = await openPage(WorkflowsPage, {
    path: '/office/definitions',
    user: staff.tenantAdmin,
  });
  await row('SALES-DISCOUNT').getByRole('button', { name: '查看流程' }).click();
  // Held back before the editor opens, so the confirmation is sure to come before the answer.
  const letThrough = holdAnswer(/directory\/members/);
  await button('编辑草稿').click();
  const editor = dialog('编辑流程草稿');
  await editor.getByLabelText('流程名称').fill('特价审批');
  await editor.getByRole('button', { name: '确认' }).click();
  // The locked field shows that the confirmation is waiting.
  await expect.element(field('流程名称')).toBeDisabled();
  await letThrough();
  await expect.element(text('草稿已保存')).toBeVisible();
  await expect.element(row('SALES-DISCOUNT')).toHaveTextContent('特价审批');
});
