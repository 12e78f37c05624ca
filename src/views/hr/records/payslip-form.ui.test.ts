import { expect, test } from 'vitest';
import { h } from 'vue';

import { staff } from '@gateway/core/people';

import { openPage } from '@/testing/open-page';
import { button, field, row, text } from '@/testing/questions';

import HrRecords from './HrRecords.vue';

test('a month that has its payslip already is told before any amount is typed', async () => {
  const payslips = { render: () => h(HrRecords, { domain: 'payroll' }) };
  await openPage(payslips, { path: '/hr/payroll', user: staff.hrManager });
  await button('新增').click();
  await button('选择员工').click();
  await page.getByLabelText('关键词').last().fill('林若溪');
  await button('查询').last().click();
  await page
    .getByRole('row', { name: /林若溪 人事档案/ })
    .getByRole('button')
    .click();
  const month = page.getByLabelText('工资月份');
  await month.fill('2026-12');
  await expect.element(page.getByText('该员工当月已有工资单。')).toBeVisible();
  await month.fill('2026-10');
  await expect.element(page.getByText('该员工当月已有工资单。')).not.toBeInTheDocument();
});
