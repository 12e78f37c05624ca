/*
 * Runs the reports page in a browser against the test gateway, following a sales person's draft
 * through explanation and confirmation. `openDraft` also returns the gateway's own report object,
 * so a test can change it behind the page and read the outcome from it. Both tests turn on the
 * explanation's revision, which a write has to name as the page last read it.
 */
import { salesReportBook, salesReportSample } from '@gateway/services/sales-reports/report-book';
import { staff } from '@gateway/core/people';
import { expect, test, vi } from 'vitest';

import { openPage } from '@/testing/open-page';
import { button, dialog, field, row, text } from '@/testing/questions';

import AgentReports from './AgentReports.vue';

async function openDraft() {
  const opened = await openPage(AgentReports, { path: '/agent/reports' });
  const report = opened.gateway.part(salesReportBook).own(salesReportSample(1), staff.sales);
  await row('待确认草稿').getByRole('button', { name: '查看报告' }).click();
  // Waits until the report has loaded and can be edited; a change made earlier could already be
  // part of what the page reads.
  await expect.element(field('人工说明')).toBeEnabled();
  return { ...opened, report };
}

async function explain(notes: string) {
  await field('人工说明').fill(notes);
  await field('修改理由').fill('补充原因');
  await button('保存人工说明').click();
}

test('an explanation that was changed elsewhere meanwhile can still be saved', async () => {
  const { report } = await openDraft();
  // The page still holds the report without this explanation, so its first save names an outdated
  // revision.
  report.commentary = { notes: '另一窗口保存的说明', reason: '先记一笔', revision: 1 };
  await explain('客户月底盘点，签约顺延');
  await expect.element(text(/^资料版本或权限已变化，已重新读取报告。/)).toBeVisible();
  await expect.element(text('现已保存：人工说明“另一窗口保存的说明”。')).toBeVisible();
  await expect.element(field('人工说明')).toHaveValue('客户月底盘点，签约顺延');
  await button('保存人工说明').click();
  // The second save builds on revision 1, which the page has read by now, and makes it 2.
  await expect.element(text(/说明版本：2；/)).toBeVisible();
  expect(report.commentary.notes).toBe('客户月底盘点，签约顺延');
});

test('a confirmation that never arrived follows the explanation that was added since', async () => {
  const { gateway, report, sentTo } = await openDraft();
  await button('核对并确认报告').click();
  const question = dialog('确认报告');
  // Stands in for a full browser storage: the request cannot be noted, so it must not be sent.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError');
  });
  await question.getByRole('button', { name: '确认' }).click();
  await expect.element(question.getByText('无法保存请求核对信息，本次未发送。')).toBeVisible();
  full.mockRestore();

  // The request is lost on its way, so the check that follows finds the report still a draft.
  gateway.fail({ kind: 'drop-before', path: /\/confirm$/ });
  await question.getByRole('button', { name: '确认' }).click();
  await question.getByRole('button', { name: '刷新核对' }).click();
  await expect.element(question.getByText(/^已核对：没有保存。/)).toBeVisible();
  await question.getByRole('button', { name: '取消' }).click();
  await explain('补充后再确认');
  await expect.element(text('人工说明已保存。')).toBeVisible();
  await button('核对并确认报告').click();
  await question.getByRole('button', { name: '确认' }).click();
  await expect.element(button('载入员工日报/周报')).toBeVisible();
  expect(report.status).toBe('CONFIRMED');
  const sent = await sentTo(
    `/crm-agent/v1/agent-drafts/sales-reports/${salesReportSample(1)}/confirm`,
  );
  // The attempt with full storage was never sent and is missing here. The dropped one named
  // revision 0, and the last names 1 because the explanation was saved in between.
  expect(sent.map(({ expectedRevision }) => expectedRevision)).toEqual([0, 1]);
});
