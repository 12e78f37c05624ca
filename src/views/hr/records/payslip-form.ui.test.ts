/*
 * Drives the payroll page in a browser against a simulated gateway, to see how the form deals with
 * a month and an employee that may have a payslip already. Both tests open the form and pick the
 * employee through the same helper before they fill in the month.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { h } from 'vue';

import { staff } from '@gateway/core/people';

import { openPage } from '@/testing/open-page';
import { button, field, row, text } from '@/testing/questions';

import HrRecords from './HrRecords.vue';

test('a month that has its payslip already is told before any amount is typed', async () => {
  const payslips = { render: () => h(HrRecords, { domain: 'payroll' }) };
  await openPage(payslips, { path: '/hr/payroll', user: staff.hrManager });
  await button('新增').click();
  await chooseEmployee('林若溪');
  const month = field('工资月份');
  // A locator searches anew at each expectation, so this one serves for the warning's coming and
  // for its going.
  const taken = text('该员工当月已有工资单。');
  await month.fill('2026-12');
  await expect.element(taken).toBeVisible();
  await month.fill('2026-10');
  await expect.element(taken).not.toBeInTheDocument();
});

// The title of a payslip holds the month alone, so a search by title can also find a colleague's
// for 2026-12. Only the comparison of the employee keeps that one from passing as the payslip that
// failed to save.
test('a payslip that was not saved is not taken for that of a colleague', async () => {
  const payslips = { render: () => h(HrRecords, { domain: 'payroll' }) };
  const { gateway } = await openPage(payslips, { path: '/hr/payroll', user: staff.hrManager });
  await button('新增').click();
  await chooseEmployee('王建国');
  await field('工资月份').fill('2026-12');
  for (const amount of page.getByPlaceholder('填写完整新值', { exact: true }).all()) {
    await amount.fill('100');
  }
  gateway.fail({ kind: 'drop-before', method: 'POST', path: /hr\/records$/ });
  await button('保存').click();
  await button('刷新核对').click();
  await expect.element(page.getByText(/^已核对：没有保存。/)).toBeVisible();
});

/**
 * Both `last()` calls take the last match in the document, since the page may hold another field
 * or button of the same name. The row is found by the title of the employee's record, which ends
 * in 人事档案.
 */
async function chooseEmployee(name: string): Promise<void> {
  await button('选择员工').click();
  await field('关键词').last().fill(name);
  await button('查询').last().click();
  await row(`${name} 人事档案`).getByRole('button').click();
}
